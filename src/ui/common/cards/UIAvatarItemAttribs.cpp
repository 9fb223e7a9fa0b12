#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "platform/ui/Lists.h"
#include "ui/common/UICommonAttribItem.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIAvatarItem.h"

// The functions of UIAvatarItem that fill its rows of numbers.

namespace {

// One attribute. The card has two lists of them: AttribMainList shows Value, and AttribMainList2 shows Bonus.
struct AttribLine {
  const char* Key;
  float Value = 0, Bonus = 0;
  const char* TextKey = nullptr;  // the key of a text that is shown instead of a number
};

// Returns the attributes of an avatar in the order in which its card lists them.
std::array<AttribLine, 12> AttribLinesOf(const AvatarInst& avatar, const AvatarData& row) {
  const char* targets = row.LongShot ? "FlyAndGrand" : "Grand";
  if (!row.CheckTargetAvatarTypes(AvatarType::Warrior)) targets = "Building";
  return {{
      {"MaxHP", avatar.CurHP(), avatar.CurHPEX()},
      {"DPS", Cards::DamagePerSecond(avatar.CurAttack(), avatar), Cards::DamagePerSecond(avatar.CurAttackEX(), avatar)},
      {"AttPhysx", avatar.CurAttPhysx(), avatar.CurAttPhysxEX()},
      {"AttMagic", avatar.CurAttMagic(), avatar.CurAttMagicEX()},
      {"DefPhysx", avatar.CurDefPhysx(), avatar.CurDefPhysxEX()},
      {"DefMagic", avatar.CurDefMagic(), avatar.CurDefMagicEX()},
      {"AttSpeed", avatar.CurAttSpeed(), avatar.CurAttSpeedEX()},
      {"MoveSpeed", avatar.CurMoveSpeed(), avatar.CurMoveSpeedEX()},
      {"TargetType", 0, 0, targets},
      {"ShootDistance", row.ShootDistance, 0, row.LongShot ? nullptr : "ShortDist"},
      {"SpawnCount", static_cast<float>(row.Space)},
      {"DeDef", avatar.CurDeDef(), avatar.CurDeDefEX()},
  }};
}

// Fills the rows. `number` selects which of the two numbers of each line is shown.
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

// Fills all lists of numbers that the template has.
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
  ShowFirstAttribs();
  if (MyInst && MyInst->Type == AvatarType::Boss && MyInst->CurPower() < MyInst->MaxPower()) {
    FillWidgets(AttribPowerDownList, std::array{FloorToInt(MyInst->CurHP())},
                [](UICommonAttribItem& row, int hp) { row.Create(Texts::Get("MaxHP"), std::to_string(hp)); });
  } else {
    HideAttribRows(AttribPowerDownList);
  }
  ShowBattlePoint();
}

// Shows how much the next star would add to each attribute.
void UIAvatarItem::ShowStarGains() {
  const RoleStarGrowthData* star = !AttribUpStarList.empty() && IsRecruited() ? MyInst->NextStarData() : nullptr;
  if (!star || !MyInst->GradeGrowthData() || !DataBank().RoleGradeGrowthDB.Find(star->NextGradeGrowthID)) {
    return HideAttribRows(AttribUpStarList);
  }
  // The avatar is reborn after its last star. The next star then belongs to the next age.
  const int age = AddSaturating(MyInst->Age, MyInst->Stars == AvatarInst::MaxStars);
  const SecondaryAttribs next = MyInst->GetAttribsDataByGrade(MyInst->Grade, star->NextGradeGrowthID, age);
  FillWidgets(AttribUpStarList, Cards::FightingAttribs, [&](UICommonAttribItem& row, AttribType attrib) {
    const float value = MyInst->CurGradeAttribsData().GetAttribValueByType(attrib);
    const int gain = CeilToInt(next.GetAttribValueByType(attrib) - value);
    row.Create(Texts::Get(attrib.Name()), FormatText("+{0}", gain));
    // Hides gains of 0. Stars raise the growth with each further grade, and zeros would make them seem useless.
    row.Object().Show(gain > 0);
  });
}

// Shows the four basic attributes of a recruited avatar, which also raise some of the others.
void UIAvatarItem::ShowFirstAttribs() {
  constexpr AttribType First[] = {AttribType::Physx, AttribType::Stength, AttribType::Intel, AttribType::Agile};
  if (!IsRecruited()) return HideAttribRows(AttribFirstList);
  FillWidgets(AttribFirstList, First, [this](UICommonAttribItem& row, AttribType attrib) {
    const std::string name(attrib.Name());
    row.Create(Texts::Get(name), "Property" + name, {.Up = MyInst->GetAttribValueByType(attrib), .ShowUp = true});
  });
}

// Shows the battle points of the avatar. The label counts up to a higher value within BattlePointRefleshTime. A lower
// value appears without counting.
void UIAvatarItem::ShowBattlePoint() {
  constexpr float StepSeconds = 0.1f;
  if (!UILabelPoint) return;
  m_counting.Cancel();
  UILabelPoint->Object().Show(MyInst != nullptr);
  if (!MyInst) return;
  const int target = MyInst->TotalBattlePoint();
  const std::optional<int> shown = ParseInt(UILabelPoint->Text());
  const bool can_count_up = m_knows_battle_point && shown;
  m_knows_battle_point = true;
  if (!can_count_up) return UILabelPoint->SetText(target);
  if (*shown == target) return;

  const double steps = std::max(std::round(BattlePointRefleshTime / StepSeconds), 1.0f);
  const int step = CeilToInt((static_cast<double>(target) - *shown) / steps);
  m_counting = Every(StepSeconds, [this, target, step, point = *shown]() mutable {
    point = std::min(AddSaturating(point, step), target);
    SetText(UILabelPoint, point);
    if (point == target) m_counting.Cancel();
  });
}
