#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

// Grades and experience. An avatar's grade is limited by the grade of its tribe.

namespace {

// How many items it takes to gain the experience `exp`. Each item gives `point` experience.
int ItemsFor(std::int64_t exp, int point) { return CeilToInt(static_cast<float>(exp) / static_cast<float>(point)); }

}  // namespace

const RoleGradeExpData* AvatarInst::CurGradeExpData() const {
  return NextGradeExpDataByGrade(AddSaturating(Grade, -1));
}
const RoleGradeExpData* AvatarInst::NextGradeExpData() const { return NextGradeExpDataByGrade(Grade); }
const RoleGradeExpData* AvatarInst::NextGradeExpDataByGrade(int level) const {
  const AvatarData* row = MyData();
  return row ? DataBank().GetRoleGradeExp(row->GradeExpID, AddSaturating(level, 1)) : nullptr;
}

void AvatarInst::Upgrade(bool convert_attrs) {
  ++Grade;
  if (convert_attrs) DoAfterUpgrade();
  UpdateToDB();
  const TribeInst* tribe = MyTribeInst();
  if (Permanent && tribe && !tribe->IsFakeTribe()) AvatarInfo::OnAvatarInstUpgrade(*this);
}

void AvatarInst::RaiseTo(int grade) {
  // Each upgrade raises an event, so only the last MaxUpgrades are done one by one. Otherwise an absurdly high grade
  // from a server would block the game.
  constexpr int MaxUpgrades = 100;
  Grade = std::max(Grade, AddSaturating(grade, -MaxUpgrades));
  while (Grade < grade) Upgrade(/*convert_attrs=*/false);
}

bool AvatarInst::CanAddExp(const RoleGradeExpData& next) const {
  const TribeInst* tribe = MyTribeInst();
  return !tribe || Grade < tribe->MaxWarriorGrade() || Exp < next.NeedExp;
}

// Adds experience, and upgrades the avatar as far as its experience and the tribe's grade allow.
bool AvatarInst::AddExp(int nums) {
  if (nums <= 0) return false;
  const RoleGradeExpData* next = NextGradeExpData();
  if (next && !CanAddExp(*next)) return false;  // the avatar has all the experience that the tribe's grade allows
  Exp = AddSaturating(Exp, nums);
  TryUpgradeByExp();
  const RoleGradeExpData* next_after_upgrades = NextGradeExpData();
  if (next_after_upgrades) Exp = std::min(Exp, next_after_upgrades->NeedExp);
  UpdateToDB();
  AvatarInfo::OnAvatarInstAddExp(*this, nums);
  return true;
}

// Upgrades the avatar as often as its experience and the tribe's grade allow. Returns false if no upgrade was possible.
bool AvatarInst::TryUpgradeByExp() {
  const TribeInst* tribe = MyTribeInst();
  if (!tribe) return false;
  const int old_grade = Grade;
  while (const RoleGradeExpData* next = NextGradeExpData()) {
    if (Grade >= tribe->MaxWarriorGrade() || Exp < next->NeedExp) break;
    Exp -= next->NeedExp;
    Upgrade(/*convert_attrs=*/false);
  }
  if (Grade == old_grade) return false;
  DoAfterUpgrade();  // updates the avatar's fighting values for its new grade
  return true;
}

// Sets the avatar's experience, and raises its grade to `grade`, but never lowers it. The chief gets the experience and
// the grade of the tribe in this way.
void AvatarInst::SyncExpAndGrade(int exp, int grade) {
  Exp = exp;
  if (Grade >= grade) {
    UpdateToDB();
    return;
  }
  RaiseTo(grade);
  Convert1stTo2ndAttribs();
}

// Uses `count` items to give the avatar experience, but stops at its highest possible grade. Returns how many items
// were used.
int AvatarInst::UseExpWater(int product_id, int count) {
  TribeInst* tribe = MyTribeInst();
  const ProductData* item = DataBank().GetProductData(product_id);
  if (Type == AvatarType::Hero) return 0;  // heroes get no experience from items
  if (!tribe || !item || item->Point <= 0 || count <= 0) return 0;

  const int exp_of_item = item->Point;
  const std::int64_t usable_exp = UsableExp(std::int64_t{count} * exp_of_item, tribe->MaxWarriorGrade());
  if (usable_exp <= 0) return 0;
  const int used = ItemsFor(usable_exp, exp_of_item);
  if (!tribe->UseStorage(product_id, used, DiamondEventType::AvatarUseExpWater)) return 0;
  AddExp(MultiplySaturating(used, exp_of_item));
  return used;
}

// Returns how much of the offered experience the avatar can use to reach `max_grade`. The result is below 0 if the
// avatar already has more than it needs.
std::int64_t AvatarInst::UsableExp(std::int64_t offered, int max_grade) const {
  // Simulates that the avatar spends its experience on one grade after the other. If the rest is not enough for a
  // grade, the avatar keeps it as progress.
  std::int64_t unspent_exp = Exp + offered;
  int last_grade = Grade;  // the last grade on which experience was spent
  while (last_grade < max_grade && unspent_exp > 0) {
    const RoleGradeExpData* next = NextGradeExpDataByGrade(last_grade);
    if (!next) break;  // the table has no higher grade
    unspent_exp = std::max<std::int64_t>(unspent_exp - next->NeedExp, 0);
    ++last_grade;
  }
  const bool has_found_higher_grade = last_grade > Grade;
  // If any experience is left, the avatar has reached its highest possible grade and cannot use it.
  return has_found_higher_grade ? offered - unspent_exp : 0;
}

int AvatarInst::UseExpWater(const ProductStacks& products) {
  int used = 0;
  for (const ProductStack& stack : products) used += UseExpWater(stack.ProtoID, stack.Count);
  return used;
}

// Maps each grade that the avatar can now reach with `items` to those that it needs. If a single item brings several
// grades, the result contains only the highest of them.
std::map<int, ProductStacks> AvatarInst::TryGetTargetLevelAndCostDic(std::vector<const ProductData*> items) const {
  std::map<int, ProductStacks> costs;
  const TribeInst* tribe = MyTribeInst();
  if (Type == AvatarType::Hero || !tribe) return costs;  // heroes get no experience from items
  std::ranges::stable_sort(items, {}, &ProductData::Point);

  const int max_grade = tribe->MaxWarriorGrade();
  int grade = Grade;
  int exp = Exp;
  ProductStacks spent;
  for (const ProductData* item : items) {
    int in_stock = item->Point > 0 ? tribe->GetRemainProductStorage(item->ID) : 0;
    if (in_stock > 0) spent.push_back({item->ID});
    while (in_stock > 0) {  // each pass buys the next grade, if enough items are left
      const RoleGradeExpData* next = NextGradeExpDataByGrade(grade);
      if (!next || grade >= max_grade) return costs;  // there is no higher grade, or the tribe does not allow it
      if (exp >= next->NeedExp) return costs;         // the avatar needs no items to reach its next grade
      const int count = std::min(in_stock, ItemsFor(next->NeedExp - exp, item->Point));
      in_stock -= count;
      spent.back().Count += count;
      exp = AddSaturating(exp, MultiplySaturating(count, item->Point));
      if (exp < next->NeedExp) continue;  // these items are used up, but the next grade needs more
      while (next && grade < max_grade && exp >= next->NeedExp) {  // one item can be enough for several grades
        exp -= next->NeedExp;
        ++grade;
        next = NextGradeExpDataByGrade(grade);
      }
      costs[grade] = spent;
    }
  }
  return costs;
}

// Adds up the amounts of one product in all entries of `costs`.
int AvatarInst::GetTotalNeedCountByProductIDInDic(const std::map<int, ProductStacks>& costs, int product_id) {
  int total = 0;
  for (const auto& [grade, stacks] : costs) {
    const auto stack = std::ranges::find(stacks, product_id, &ProductStack::ProtoID);
    if (stack != stacks.end()) total = AddSaturating(total, stack->Count);
  }
  return total;
}

// Whether the avatar can get its next grade. With PayWith::Goods, the tribe must have enough souls (ExpWaterProductID).
bool AvatarInst::CanUpgrade(PayWith pay_with) const {
  const TribeInst* tribe = MyTribeInst();
  const RoleGradeExpData* next = NextGradeExpData();
  if (!tribe || !next) return false;
  const int max_grade = Type == AvatarType::Hero ? tribe->Grade : tribe->MaxWarriorGrade();
  if (Grade >= max_grade) return false;
  if (pay_with == PayWith::GoodsAndDiamonds) return true;  // diamonds can replace missing souls
  const ProductData* soul = DataBank().GetProductData(CommonManager::ExpWaterProductID);
  const int souls = tribe->GetRemainProductStorage(CommonManager::ExpWaterProductID);
  return soul && souls > 0 && MultiplySaturating(souls, soul->Point) >= next->NeedExp;
}

// How long the avatar's current upgrade or evolution takes, in seconds.
float AvatarInst::TotalTime() const {
  if (IsUpgrading) {
    const RoleGradeExpData* next = NextGradeExpData();
    return next ? next->NeedTime : 0;
  }
  const RoleEvolutionData* next = IsEvoluting ? NextEvolutionData() : nullptr;
  return next ? next->NeedTime : 0;
}

float AvatarInst::RemainTime() const {
  if (!IsUpgrading && !IsEvoluting) return 0;
  const DateTime start = IsUpgrading ? StartUpgradeTime() : StartEvoTime();
  return CommonManager::TimeLeft(TotalTime(), start);
}

void AvatarInst::SetRemainTime(float seconds) {
  if (!(seconds >= 0) || (!IsUpgrading && !IsEvoluting)) return;
  (IsUpgrading ? StartUpgradeTimeOA : StartEvoTimeOA) = CommonManager::SecondsFromNow(seconds - TotalTime());
}

// Pays for an upgrade and starts it. If the upgrade takes no time, also completes it.
bool AvatarInst::StartUpgradingByTime(PayWith pay_with) {
  const RoleGradeExpData* next = NextGradeExpData();
  if (!next || IsUpgrading) return false;
  if (Permanent) {  // the upgrade of a temporary avatar is free
    constexpr DiamondEventType Reason = DiamondEventType::AvatarStartUpgrade;
    TribeInst* tribe = MyTribeInst();
    if (!tribe || !tribe->Pay(next->NeedResources(), pay_with, Reason)) return false;
  }
  IsUpgrading = true;
  StartUpgradeTimeOA = CommonManager::CurDateTimeOA();
  const bool takes_time = next->NeedTime > 0;
  if (!takes_time) return FinishUpgrading();
  BeginTraining();  // a building is busy with the avatar until the upgrade ends
  UpdateToDB();
  return true;
}

// The building in which avatars of this type are trained, or null if the tribe has none.
BuildingInst* AvatarInst::TrainingBuilding() const {
  const TribeInst* tribe = MyTribeInst();
  return tribe ? tribe->GetAvatarBindBuildingInst(MyType()) : nullptr;
}

// While a building trains an avatar, the building's field ProductID contains the avatar's id.
void AvatarInst::BeginTraining() {
  if (BuildingInst* building = TrainingBuilding()) building->ChangeProductID(ID);
}
void AvatarInst::EndTraining() {
  if (BuildingInst* building = TrainingBuilding()) building->ChangeProductID(0);
}

bool AvatarInst::CanFinishUpgradingImmediately() const {
  const TribeInst* tribe = MyTribeInst();
  return IsUpgrading && tribe && tribe->Diamond >= CommonManager::ConvertTimeToDiamond(RemainTime());
}

bool AvatarInst::FinishUpgradingImmediately() {
  TribeInst* tribe = MyTribeInst();
  if (!IsUpgrading || !tribe || !tribe->SkipWait(RemainTime(), DiamondEventType::AvatarFinishUpgrade)) return false;
  return FinishUpgrading();
}

bool AvatarInst::FinishUpgrading() {
  if (!IsUpgrading) return false;
  IsUpgrading = false;
  EndTraining();
  Upgrade(/*convert_attrs=*/true);
  return true;
}

// Stops the avatar's upgrade. The tribe gets back the price of the upgrade. If the avatar is not being upgraded, does
// nothing. Returns true in any case.
bool AvatarInst::CancelUpgrading() {
  if (!IsUpgrading) return true;
  TribeInst* owner = GetOwnerTribeInst();
  const RoleGradeExpData* next = NextGradeExpData();
  if (owner && next) {
    owner->AddStorage(next->NeedResources(), DiamondEventType::AvatarCancelUpgrade);
  }
  IsUpgrading = false;
  EndTraining();  // frees the building that has trained the avatar, if there is one
  UpdateToDB();
  return true;
}
