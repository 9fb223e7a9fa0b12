#include "battle/UIStarRuleItem.h"

#include "app/widgets/Looks.h"
#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "scene/avatars/Avatar.h"
#include "world/buildings/Building.h"

COMPONENT(UIStarRuleItem)

void UIStarRuleItem::Create(int rule, int target, int value) {
  MyStarRule = StarRule(rule);
  m_target_id = target;
  m_target_value = rule == StarRule::DestoryHome && value == 0 ? 1 : value;
  SetValue(rule == StarRule::HomeHPMoreThan ? 100 : 0);
  Step(0);  // who leaves before the fight has no frame of it
  SetText(UILabelTitle, StarRuleTitle());
  SetText(UILabelTarget, TextOf("Short", std::to_string(m_target_value)));
  ListenToBattle();
}

void UIStarRuleItem::ListenToBattle() {
  const auto is_home = [](const Building& each, int team) {
    return each.MyType == BuildingType::Home && each.Team == team;
  };
  switch (MyStarRule) {
    case StarRule::DestoryHome:
      return Listen(Building::OnBuidDestroied, [=, this](const Building& building) {
        if (is_home(building, 1)) SetValue(m_cur_value + 1);
      });
    case StarRule::HomeHPMoreThan:
      return Listen(Building::OnBuildingTakeDamage, [=, this](const Building& building) {
        if (is_home(building, 0)) SetValue(FloorToInt(building.CurHP() * 100 / building.MaxHP));
      });
    case StarRule::WarriorSpawn:
      return Listen(Avatar::OnAvatarSpawn, [this](const Avatar& unit) {
        const bool counts = m_target_id == 0 ? !unit.IsHero() && !unit.OnlyForDisp : unit.ProtoID == m_target_id;
        if (unit.Team == AttackingTeam && counts) SetValue(m_cur_value + 1);
      });
    case StarRule::KillTarget:
    case StarRule::WarriorKills:
    case StarRule::FighterDeathLessThan:
      return Listen(Avatar::OnAvatarTakeDamage, &UIStarRuleItem::OnAvatarTakeDamage);
    default:
      return;
  }
}

// The blow that kills is told before the death; those at a body count for nothing.
void UIStarRuleItem::OnAvatarTakeDamage(Avatar& avatar, float, GameBehaviour* attacker) {
  const int team = MyStarRule == StarRule::FighterDeathLessThan ? 0 : 1;
  if (avatar.CurHP() > 0 || avatar.IsDead() || avatar.Team != team) return;
  if (IsMeant(MyStarRule == StarRule::WarriorKills ? attacker : &avatar)) SetValue(m_cur_value + 1);
}

bool UIStarRuleItem::IsMeant(const GameBehaviour* who) const {
  return m_target_id == 0 || (who && who->ProtoID == m_target_id);
}

void UIStarRuleItem::Step(float) {
  const BattleManager* battle = BattleManager::Instance.Get();
  if (!battle || (MyStarRule != StarRule::RemainTime && MyStarRule != StarRule::SurviveTime)) return;
  const float time = battle->CurBattleTime();
  const int value = CeilToInt(MyStarRule == StarRule::SurviveTime ? time : battle->SuperTime - time);
  if (value != m_cur_value) SetValue(value);
}

bool UIStarRuleItem::Finished() const {
  return MyStarRule == StarRule::FighterDeathLessThan ? m_cur_value <= m_target_value : m_cur_value >= m_target_value;
}

void UIStarRuleItem::SetValue(int value) {
  m_cur_value = value;
  if (UISpriteStar) UISpriteStar->SetColor(Finished() ? Palette::White : Palette::Night);
  if (MyStarRule == StarRule::HomeHPMoreThan) return SetText(UILabelValue, "{0}%", m_target_value);
  SetText(UILabelValue, MyStarRule == StarRule::DestoryHome ? "" : CountText());
}

// Losses that have not happened are not missing.
std::string UIStarRuleItem::CountText() const {
  return MyStarRule == StarRule::FighterDeathLessThan ? FormatText("{0}/{1}", m_cur_value, m_target_value)
                                                      : Common::GetNeedNumStringLine(m_target_value, m_cur_value);
}

std::string UIStarRuleItem::StarRuleTitle() const {
  return TextOf("Rule", MyStarRule == StarRule::HomeHPMoreThan ? std::to_string(m_target_value) : CountText());
}

std::string UIStarRuleItem::TextOf(std::string_view key_prefix, const std::string& amount) const {
  const AvatarData* row = DataBank().AvatarDB.Find(m_target_id);
  const std::string& target =
      row ? row->Name : Texts::Get(MyStarRule == StarRule::DestoryHome ? "RuleDestoryHome" : "Enermy");
  return FormatText(Texts::Get(std::string(key_prefix) + std::string(MyStarRule.Name())), amount, target);
}
