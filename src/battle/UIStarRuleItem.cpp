#include "battle/UIStarRuleItem.h"

#include "app/widgets/Looks.h"
#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "scene/avatars/Avatar.h"
#include "world/buildings/Building.h"

COMPONENT(UIStarRuleItem)

// Shows an objective of the level. If `target` is not 0, the objective is about avatars with this ProtoID.
void UIStarRuleItem::Create(int rule, int target, int value) {
  MyStarRule = StarRule(rule);
  m_target_id = target;
  m_target_value = rule == StarRule::DestoryHome && value == 0 ? 1 : value;  // 0 also means one home
  const int first_value = rule == StarRule::HomeHPMoreThan ? 100 : 0;        // 100 % of the home's hit points
  SetValue(first_value);
  Step(0);  // if the objective is about time, replaces first_value by the time, which the title contains
  SetText(UILabelTitle, StarRuleTitle());
  SetText(UILabelTarget, TextOf("Short", std::to_string(m_target_value)));
  ListenToBattle();
}

// Subscribes to the events of the battle that count towards this objective, such as kills. Objectives about time need
// no events, because Step updates them.
void UIStarRuleItem::ListenToBattle() {
  const auto is_home = [](const Building& each, int team) {
    return each.MyType == BuildingType::Home && each.Team == team;
  };
  switch (MyStarRule) {
    case StarRule::DestoryHome:
      return Listen(Building::OnBuidDestroied, [=, this](const Building& building) {
        if (is_home(building, DefendingTeam)) SetValue(m_cur_value + 1);
      });
    case StarRule::HomeHPMoreThan:
      return Listen(Building::OnBuildingTakeDamage, [=, this](const Building& building) {
        if (is_home(building, AttackingTeam)) SetValue(FloorToInt(building.CurHP() * 100 / building.MaxHP));
      });
    case StarRule::WarriorSpawn:
      return Listen(Avatar::OnAvatarSpawn, &UIStarRuleItem::OnAvatarSpawn);
    case StarRule::KillTarget:
    case StarRule::WarriorKills:
    case StarRule::FighterDeathLessThan:
      return Listen(Avatar::OnAvatarTakeDamage, &UIStarRuleItem::OnAvatarTakeDamage);  // counts only deadly hits
    default:
      return;
  }
}

// Counts the player's new units that the objective is about.
void UIStarRuleItem::OnAvatarSpawn(Avatar& unit) {
  const bool is_warrior = !unit.IsHero() && !unit.OnlyForDisp;
  const bool counts = m_target_id == 0 ? is_warrior : unit.ProtoID == m_target_id;
  if (unit.Team == AttackingTeam && counts) SetValue(m_cur_value + 1);
}

// Counts killed enemies or lost units, as the rule says.
void UIStarRuleItem::OnAvatarTakeDamage(Avatar& avatar, float, GameBehaviour* attacker) {
  const bool is_killed = avatar.CurHP() <= 0 && !avatar.IsDead();  // at the deadly hit, it is not marked as dead yet
  const int team = MyStarRule == StarRule::FighterDeathLessThan ? AttackingTeam : DefendingTeam;
  if (!is_killed || avatar.Team != team) return;
  const GameBehaviour* counted = MyStarRule == StarRule::WarriorKills ? attacker : &avatar;
  if (IsTarget(counted)) SetValue(m_cur_value + 1);
}

bool UIStarRuleItem::IsTarget(const GameBehaviour* unit) const {
  return m_target_id == 0 || (unit && unit->ProtoID == m_target_id);
}

void UIStarRuleItem::Step(float) {
  const BattleManager* battle = BattleManager::Instance.Get();
  const bool is_about_time = MyStarRule == StarRule::RemainTime || MyStarRule == StarRule::SurviveTime;
  if (!battle || !is_about_time) return;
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

// Returns the progress of the objective, such as "2/5".
std::string UIStarRuleItem::CountText() const {
  const bool is_limit_on_losses = MyStarRule == StarRule::FighterDeathLessThan;
  return is_limit_on_losses ? FormatText("{0}/{1}", m_cur_value, m_target_value)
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
