#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "platform/ui/Lists.h"
#include "ui/common/UICommonAttribItem.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIAvatarItem.h"

// The functions of UIAvatarItem that fill its rows of numbers.

namespace {

// One attribute of an avatar. Bonus is the part of Value that comes from equipment, items and so on.
struct AttribLine {
  const char* Key;  // finds the name of the attribute in the table of texts
  float Value = 0, Bonus = 0;
  const char* TextKey = nullptr;  // if set, this text is shown instead of a number
};

// Returns the attributes of an avatar with their values and bonuses, in the order in which its card lists them.
std::array<AttribLine, 12> AttribLinesOf(const AvatarInst& avatar, const AvatarData& row) {
  const char* warriors_in_reach = row.LongShot ? "FlyAndGrand" : "Grand";
  const bool attacks_warriors = row.CheckTargetAvatarTypes(AvatarType::Warrior);
  const char* targets = attacks_warriors ? warriors_in_reach : "Building";
  // The functions whose names end with EX return only the bonus, not the whole value.
  return {{
      {"MaxHP", avatar.CurHP(), avatar.CurHPEX()},
      {"DPS", Cards::DamagePerSecond(avatar.CurAttack(), avatar), Cards::DamagePerSecond(avatar.CurAttackEX(), avatar)},
      {"AttPhysx", avatar.CurAttPhysx(), avatar.CurAttPhysxEX()},
      {"AttMagic", avatar.CurAttMagic(), avatar.CurAttMagicEX()},
      {"DefPhysx", avatar.CurDefPhysx(), avatar.CurDefPhysxEX()},
      {"DefMagic", avatar.CurDefMagic(), avatar.CurDefMagicEX()},
      {"AttSpeed", avatar.CurAttSpeed(), avatar.CurAttSpeedEX()},
      {"MoveSpeed", avatar.CurMoveSpeed(), avatar.CurMoveSpeedEX()},
      {.Key = "TargetType", .TextKey = targets},
      // Avatars that only fight at close range have no number here, but the text "ShortDist".
      {.Key = "ShootDistance", .Value = row.ShootDistance, .TextKey = row.LongShot ? nullptr : "ShortDist"},
      {.Key = "SpawnCount", .Value = static_cast<float>(row.Space)},  // units per use of the card
      {"DeDef", avatar.CurDeDef(), avatar.CurDeDefEX()},
  }};
}

// Fills each row with one attribute. `number` says which number to show: &AttribLine::Value or &AttribLine::Bonus.
void ShowAttribLines(const std::vector<Ref<UICommonAttribItem>>& rows, std::span<const AttribLine> lines,
                     float AttribLine::*number) {
  FillWidgets(rows, lines, [&](UICommonAttribItem& row, const AttribLine& line) {
    if (line.TextKey) return row.Create(Texts::Get(line.Key), Texts::Get(line.TextKey));
    const bool is_first = &line == lines.data();  // the line with the hit points
    row.Create(Texts::Get(line.Key), is_first ? "HP" : "Attack", {.Cur = line.*number});
  });
}

void HideAttribRows(const std::vector<Ref<UICommonAttribItem>>& rows) {
  for (const Ref<UICommonAttribItem>& row : rows) SetShown(row, false);
}

}  // namespace

// Updates all rows of numbers on the card, and the battle points.
void UIAvatarItem::UpdateAttribes() {
  if (!MyInst || !MyData) {
    HideAttribRows(AttribMainList);
    HideAttribRows(AttribMainList2);
  } else if (!AttribMainList.empty() || !AttribMainList2.empty()) {
    const auto lines = AttribLinesOf(*MyInst, *MyData);
    ShowAttribLines(AttribMainList, lines, &AttribLine::Value);
    ShowAttribLines(AttribMainList2, lines, &AttribLine::Bonus);
  }
  ShowStarGains();
  ShowBasicAttribs();
  ShowHitPointsOfTiredBoss();
  ShowBattlePoint();
}

void UIAvatarItem::ShowHitPointsOfTiredBoss() {
  const bool is_tired_boss = MyInst && MyInst->Type == AvatarType::Boss && MyInst->CurPower() < MyInst->MaxPower();
  if (!is_tired_boss) return HideAttribRows(AttribPowerDownList);
  FillWidgets(AttribPowerDownList, std::array{FloorToInt(MyInst->CurHP())},
              [](UICommonAttribItem& row, int hp) { row.Create(Texts::Get("MaxHP"), std::to_string(hp)); });
}

// Shows in the rows of AttribUpStarList how much the next star would add to the fighting attributes. Hides the rows if
// the avatar cannot gain another star.
void UIAvatarItem::ShowStarGains() {
  if (AttribUpStarList.empty()) return;
  const RoleStarGrowthData* star = IsRecruited() ? MyInst->NextStarData() : nullptr;
  const bool is_growth_known =
      star && MyInst->GradeGrowthData() && DataBank().RoleGradeGrowthDB.Find(star->NextGradeGrowthID);
  if (!is_growth_known) return HideAttribRows(AttribUpStarList);
  // An avatar that has all stars is reborn when it gets the next one. Its Age counts these rebirths.
  const bool will_be_reborn = MyInst->Stars == AvatarInst::MaxStars;
  const int age = will_be_reborn ? AddSaturating(MyInst->Age, 1) : MyInst->Age;
  const SecondaryAttribs next = MyInst->GetAttribsDataByGrade(MyInst->Grade, star->NextGradeGrowthID, age);
  FillWidgets(AttribUpStarList, Cards::FightingAttribs, [&](UICommonAttribItem& row, AttribType attrib) {
    const float value = MyInst->CurGradeAttribsData().GetAttribValueByType(attrib);
    const int gain = CeilToInt(next.GetAttribValueByType(attrib) - value);
    row.Create(Texts::Get(attrib.Name()), FormatText("+{0}", gain));
    row.Object().Show(gain > 0);
  });
}

// Shows the four basic attributes of an avatar, such as its strength. Hides them if the avatar is not recruited.
void UIAvatarItem::ShowBasicAttribs() {
  constexpr AttribType First[] = {AttribType::Physx, AttribType::Stength, AttribType::Intel, AttribType::Agile};
  if (!IsRecruited()) return HideAttribRows(AttribFirstList);
  FillWidgets(AttribFirstList, First, [this](UICommonAttribItem& row, AttribType attrib) {
    const std::string name(attrib.Name());
    row.Create(Texts::Get(name), "Property" + name, {.Up = MyInst->GetAttribValueByType(attrib), .ShowUp = true});
  });
}

// Shows the battle points of the avatar. If the label shows an older value of the same avatar, it counts up to the new
// one.
void UIAvatarItem::ShowBattlePoint() {
  if (!UILabelPoint) return;
  m_counting.Cancel();
  UILabelPoint->Object().Show(MyInst != nullptr);
  if (!MyInst) return;
  const int target = MyInst->TotalBattlePoint();
  const std::optional<int> shown = ParseInt(UILabelPoint->Text());
  const bool can_count_up = m_point_label_shows_this_avatar && shown;
  m_point_label_shows_this_avatar = true;
  if (!can_count_up) {
    UILabelPoint->SetText(target);
  } else if (*shown != target) {
    CountUpBattlePoint(*shown, target);
  }
}

// Lets the label count up from `from` to `to` within BattlePointRefleshTime. If `to` is lower than `from`, the label
// does not count down, but shows `to` at the first step.
void UIAvatarItem::CountUpBattlePoint(int from, int to) {
  constexpr float StepSeconds = 0.1f;
  const double steps = std::max(std::round(BattlePointRefleshTime / StepSeconds), 1.0f);
  const int points_per_step = CeilToInt((static_cast<double>(to) - from) / steps);
  m_counting = Every(StepSeconds, [this, to, points_per_step, shown = from]() mutable {
    shown = std::min(AddSaturating(shown, points_per_step), to);
    SetText(UILabelPoint, shown);
    if (shown == to) m_counting.Cancel();
  });
}
