#include "ui/home/DevelopStep.h"

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/SkillRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "platform/base/Number.h"
#include "platform/base/Text.h"
#include "platform/base/Texts.h"

namespace {

// --- finding a step ---

// Looks for a higher grade that the warrior can reach with the tribe's souls.
std::optional<DevelopStep> FindLevelUp(const TribeInst& tribe, AvatarInst& warrior) {
  if (warrior.Grade >= tribe.MaxWarriorGrade() || !warrior.CanUpgrade(PayWith::Goods)) return std::nullopt;
  const std::map<int, ProductStacks> souls_by_grade =
      warrior.TryGetTargetLevelAndCostDic(DataBank().GetProductsByType(ProductType::Soul));
  if (souls_by_grade.empty()) return std::nullopt;
  const auto& [highest_grade, souls] = *souls_by_grade.rbegin();
  if (souls.empty()) return std::nullopt;
  return DevelopStep{DevelopStep::Kind::Level, &warrior, highest_grade, souls};
}

// Returns the items for the warrior's next evolution that the tribe can give him now.
ProductStacks UsableItems(const TribeInst& tribe, const AvatarInst& warrior) {
  const RoleEvolutionData* next = warrior.NextEvolutionData();
  const ProductStacks needs = next ? next->NeedResources() : ProductStacks();
  ProductStacks usable;
  for (int slot = 0; slot < std::min<int>(AvatarInst::SlotCount, std::ssize(needs)); ++slot) {
    const ProductStack& need = needs[static_cast<std::size_t>(slot)];
    const ProductData* item = need.MyData();
    const bool is_slot_empty = warrior.GetProductCountByIndex(slot) == 0;
    const bool can_use_item = item && warrior.Grade >= item->AvatarGrade;
    if (is_slot_empty && can_use_item && tribe.ValidStorage(need)) usable.push_back(need);
  }
  return usable;
}

// Returns the ID of a skill that can be upgraded, or 0. Prefers skills that the warrior casts in battle (type
// External).
int FindSkillToUpgrade(const AvatarInst& warrior) {
  int found = 0;
  for (const int id : warrior.MyData()->SkillIDs()) {
    const SkillData* row = id > 0 ? DataBank().GetSkillData(id) : nullptr;
    if (!row || row->ParentID > 0) continue;  // with a parent, it is only a part of another skill
    if (row->MyType() == SkillType::NormalAttack) continue;
    if (!warrior.CheckSkillStudied(id) || !warrior.CheckSkillUpgradeValidate(id, PayWith::Goods)) continue;
    if (row->MyType() == SkillType::External) return id;
    if (found == 0) found = id;
  }
  return found;
}

// Returns the first possible improvement of the warrior, in the order of DevelopStep::Kind.
std::optional<DevelopStep> FindStepOf(const TribeInst& tribe, AvatarInst& warrior) {
  using Kind = DevelopStep::Kind;
  // CanLord: players can have avatars of this kind.
  const bool is_players_own = warrior.Permanent && warrior.MyData() && warrior.MyData()->CanLord;
  if (!is_players_own) return std::nullopt;
  if (warrior.CanPlusStar()) return DevelopStep{Kind::Star, &warrior};
  if (warrior.CanEvolution(/*check_items=*/true, /*check_money=*/true)) return DevelopStep{Kind::Evolution, &warrior};
  if (auto level_up = FindLevelUp(tribe, warrior)) return level_up;
  if (ProductStacks items = UsableItems(tribe, warrior); !items.empty()) {
    return DevelopStep{.What = Kind::Items, .Warrior = &warrior, .Products = std::move(items)};
  }
  if (const int id = FindSkillToUpgrade(warrior)) {
    return DevelopStep{.What = Kind::Skill, .Warrior = &warrior, .SkillID = id};
  }
  return std::nullopt;
}

// --- tips ---

// An attribute of warriors that is mentioned in tips, such as HP.
struct ReportedAttribute {
  const char* Key;                     // the key of the attribute's name in the texts
  float SecondaryAttribs::*OfWarrior;  // the field with the warrior's own value
  float ProductData::*OfItem;          // the field with the value that an item adds
};
constexpr ReportedAttribute ReportedAttributes[] = {{"HP", &SecondaryAttribs::HP, &ProductData::HP},
                                                    {"AttPhysx", &SecondaryAttribs::AttPhysx, &ProductData::AttPhysx},
                                                    {"AttMagic", &SecondaryAttribs::AttMagic, &ProductData::AttMagic},
                                                    {"DefPhysx", &SecondaryAttribs::DefPhysx, &ProductData::DefPhysx},
                                                    {"DefMagic", &SecondaryAttribs::DefMagic, &ProductData::DefMagic}};

// Writes the tips: short texts that tell the player about one improvement of a warrior. The first tip says what the
// warrior has achieved.
class DevelopReport {
 public:
  DevelopReport(const AvatarInst& warrior, std::string_view success) : m_warrior(warrior) {
    m_tips.push_back(FormatText("{0} {1};{2};NEW", Name(), success, warrior.ProtoID));
  }

  std::string Name() const { return m_warrior.MyData() ? m_warrior.MyData()->Name : ""; }
  template <class... Arguments>
  void Add(std::string_view pattern, const Arguments&... arguments) {
    m_tips.push_back(FormatText("{0};{1}", FormatText(pattern, arguments...), m_warrior.ProtoID));
  }
  void AddUsed(const ProductStacks& products) {
    for (const ProductStack& each : products) {
      if (each.MyData()) Add("{0}-{1}", each.MyData()->Name, each.Count);
    }
  }
  void AddValues() {
    for (const ReportedAttribute& each : ReportedAttributes) {
      Add("{0}{1}{2}", Name(), Texts::Get(each.Key), CeilToInt(m_warrior.CurGradeAttribsData().*each.OfWarrior));
    }
  }
  const DevelopTips& Tips() const { return m_tips; }

 private:
  const AvatarInst& m_warrior;
  DevelopTips m_tips;
};

// Says which souls the warrior has used, and which grade he has reached.
DevelopTips TipsOfLevel(const DevelopStep& step) {
  DevelopReport report(*step.Warrior, "升级成功");  // "was upgraded"
  report.AddUsed(step.Products);
  report.Add("{0}等级{1}", report.Name(), step.TargetGrade);
  return report.Tips();
}

// Says which items were given to the warrior, and how much they add to each attribute.
DevelopTips TipsOfItems(const DevelopStep& step) {
  DevelopReport report(*step.Warrior, "一键装备成功");  // "was equipped"
  report.AddUsed(step.Products);
  for (const ReportedAttribute& attribute : ReportedAttributes) {
    float gain = 0;  // what the items add; an item that lowers the attribute is left out
    for (const ProductStack& item : step.Products) gain += std::max(item.MyData()->*attribute.OfItem, 0.0f);
    if (CeilToInt(gain) > 0) report.Add("{0}+{1}", Texts::Get(attribute.Key), CeilToInt(gain));
  }
  return report.Tips();
}

// Says what the upgrade of the skill has cost, and which grade the skill has now.
DevelopTips TipsOfSkill(const DevelopStep& step) {
  DevelopReport report(*step.Warrior, "技能升级成功");  // "has upgraded a skill"
  const int grade = step.Warrior->GetSkillGrade(step.SkillID);
  if (const SkillGradeExpData* cost = DataBank().GetSkillGradeExpData(step.SkillID, grade)) {
    report.AddUsed({{cost->ResourceID1, cost->ResourceNum1}});
  }
  report.Add("技能：{0}等级{1}", DataBank().GetSkillData(step.SkillID)->Name, grade);
  return report.Tips();
}

}  // namespace

// Returns an improvement for the first warrior of the formation who can be improved. formation_proto_ids gets the row
// IDs of all warriors in the formation.
std::optional<DevelopStep> DevelopStep::Find(TribeInst& tribe, std::vector<int>& formation_proto_ids) {
  formation_proto_ids.clear();
  std::optional<DevelopStep> step;
  for (const PositionInst* seat : tribe.GetGroupPositions(tribe.CurFormationID, AvatarType::Warrior)) {
    AvatarInst* warrior = seat->MyAvatarInst();
    if (!warrior || std::ranges::count(formation_proto_ids, warrior->ProtoID) > 0) continue;  // one of each kind
    formation_proto_ids.push_back(warrior->ProtoID);
    if (!step) step = FindStepOf(tribe, *warrior);
  }
  return step;
}

// Improves the warrior, informs the server, and writes `tips` about it. New stars and evolutions are only requested
// from the server, and get their tips after its reply.
PendingRequest DevelopStep::Take(DevelopTips& tips) const {
  switch (What) {
    case Kind::Star:
      return AvatarMessages::SubmitAvatarInstPlusStar(Warrior->ID);
    case Kind::Evolution:
      return AvatarMessages::SubmitAvatarInstStartEvolution(Warrior->ID, PayWith::Goods);
    case Kind::Level:
      Warrior->UseExpWater(Products);  // the products are souls: they give experience, which raises the warrior's grade
      tips = TipsOfLevel(*this);
      return AvatarMessages::SubmitAvatarUseExpWater(Warrior->ID, Products);
    case Kind::Items:
      // Fills all slots at once. Product 0: each slot takes the item that it needs.
      if (Warrior->UseProductInSlot(AvatarInst::AllSlots, /*product_id=*/0) == 0) break;  // no item was used
      tips = TipsOfItems(*this);
      return AvatarMessages::SubmitUseWarriorItem(Warrior->ID, AvatarInst::AllSlots, /*remove=*/false,
                                                  /*product_id=*/0);
    case Kind::Skill:
      if (!Warrior->UpgradeSkill(SkillID, PayWith::Goods)) break;
      tips = TipsOfSkill(*this);
      return AvatarMessages::SubmitUpAvatarInstUpgradeSkill(Warrior->ID, SkillID, PayWith::Goods);
  }
  return {};  // nothing was improved
}

DevelopTips DevelopStep::TipsOfStar(const AvatarInst& warrior) {
  DevelopReport report(warrior, "升星成功");  // "has gained a star"
  if (const RoleStarGrowthData* star = warrior.GetStarGrowthData(warrior.Stars)) report.AddUsed(star->NeedResources());
  report.AddValues();
  return report.Tips();
}

DevelopTips DevelopStep::TipsOfEvolution(const AvatarInst& warrior) {
  DevelopReport report(warrior, "进阶成功");  // "has evolved"
  report.AddValues();
  return report.Tips();
}
