#include "model/buildings/BuildingInst.h"

#include <algorithm>
#include <functional>

#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/SkillRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tasks/BoxInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

namespace {

// Buildings with this ProtoID gain additional attack and HP with each grade (see GrowthOf). The tables that come with
// the game contain no such building.
constexpr int GrowingProtoID = 1399;

// The table row with a building's basic values. If there is none, all values are 0.
const BuildingData& Base(const BuildingInst& building) {
  static const BuildingData none;
  const BuildingData* row = building.MyData();
  return row ? *row : none;
}
// The table row with what a building's grade adds to its basic values. If there is none, all values are 0.
const BuildingGradeGrowthData& Bonus(const BuildingInst& building) {
  static const BuildingGradeGrowthData none;
  const BuildingGradeGrowthData* row = building.GradeGrowthData();
  return row ? *row : none;
}

// The additional attack that only buildings with GrowingProtoID have, as a multiple of their basic attack.
float GrowthOf(const BuildingInst& building) {
  return building.ProtoID == GrowingProtoID ? static_cast<float>(building.Grade) : 0;
}

// Finds the table row of the highest grade below the building's own grade.
const BuildingGradeGrowthData* LastGrowthRow(const BuildingInst& building) {
  const BuildingGradeGrowthData* last_row = nullptr;
  for (const auto& [grade, row] : DataBank().GetBuildingGradeGrowthDataDB(Base(building).GradeGrowthID)) {
    if (grade >= 2 && grade < building.Grade) last_row = &row;  // the grades in the table are in ascending order
  }
  return last_row;
}

// Returns how much the building's grade adds to one of its fighting values. `value_of` says which value is meant: it is
// a field or a function of BuildingGradeGrowthData, such as &BuildingGradeGrowthData::HP.
float FightBonus(const BuildingInst& building, auto value_of) {
  const BuildingGradeGrowthData* row = building.GradeGrowthData();
  if (row) return std::invoke(value_of, *row);
  // An enemy's building may have a higher grade than the last row of the table. It gets the value of the last row,
  // increased in proportion to the number of upgrades.
  const BuildingGradeGrowthData* last_row = LastGrowthRow(building);
  if (!last_row) return 0;
  const auto upgrades = static_cast<float>(building.Grade - 1);
  const auto upgrades_of_last_row = static_cast<float>(last_row->CurGrade - 1);
  return std::invoke(value_of, *last_row) * upgrades / upgrades_of_last_row;
}

}  // namespace

const BuildingData* BuildingInst::MyData() const { return DataBank().GetBuildingData(ProtoID); }
BuildingType BuildingInst::MyType() const { return BuildingType(Type); }
std::vector<StorageInst*> BuildingInst::Products() const { return GetRelateObjList<StorageInst>(); }
std::vector<QueueInst*> BuildingInst::ProduceQueueList() const { return GetRelateObjList<QueueInst>(); }
std::vector<BoxInst*> BuildingInst::BoxInstList() const { return GetRelateObjList<BoxInst>(); }

const BuildingGradeGrowthData* BuildingInst::GetGradeGrowthData(int grade) const {
  const BuildingData* row = MyData();
  return row ? DataBank().GetBuildingGradeGrowthDataDB(row->GradeGrowthID).Find(grade) : nullptr;
}
const BuildingGradeGrowthData* BuildingInst::GradeGrowthData() const {
  return Grade < 2 ? nullptr : GetGradeGrowthData(Grade);
}
const BuildingGradeGrowthData* BuildingInst::NextGradeGrowthData() const {
  return GetGradeGrowthData(AddSaturating(Grade, 1));
}

float BuildingInst::UpgradeTime() const {
  const BuildingGradeGrowthData* next = NextGradeGrowthData();
  return next ? next->NeedTime : 0;
}

bool BuildingInst::CanProductInStorage() const { return State == BuildingInstState::Idle; }

int BuildingInst::CurProduceCount() const {
  return AddSaturating(ProduceCount == 0 ? Base(*this).ProduceCount : ProduceCount, Bonus(*this).ProduceCount);
}
float BuildingInst::CurProduceSpeedUp() const { return Base(*this).ProduceSpeedUp + Bonus(*this).ProduceSpeedUp; }
float BuildingInst::GetProduceTime(int product_id) const {
  const ProductData* product = ProductID > 0 ? DataBank().GetProductData(product_id) : nullptr;
  return product ? product->ProduceTime * (1 - CurProduceSpeedUp()) : 0;
}

float BuildingInst::CurHP() const {
  const float base = Base(*this).HP;
  return base + FightBonus(*this, &BuildingGradeGrowthData::HP) + base * GrowthOf(*this) * 0.5f;
}
float BuildingInst::CurAttPhysx() const {
  const float base = Base(*this).AttPhysx;
  return base + FightBonus(*this, &BuildingGradeGrowthData::AttPhysx) + base * GrowthOf(*this);
}
float BuildingInst::CurAttMagic() const {
  const float base = Base(*this).AttMagic;
  return base + FightBonus(*this, &BuildingGradeGrowthData::AttMagic) + base * GrowthOf(*this);
}
float BuildingInst::CurAttack() const {
  const BuildingData& row = Base(*this);
  const float base = row.AttPhysx > 0 ? row.AttPhysx : row.AttMagic;
  return base + FightBonus(*this, &BuildingGradeGrowthData::CurAttack) + base * GrowthOf(*this);
}

namespace {

bool TrainsAvatars(const BuildingInst& building) {
  return building.ProtoID == CommonManager::TechnologyProtoID || building.ProtoID == CommonManager::GodHallProtoID;
}

// The start and the duration of the work that is going on at a building: its construction, its upgrade or, in a
// factory, the making of the current product.
struct Timer {
  // The field with the start of the work, such as StartUpgradeTimeOA. Null if no timer is running.
  double BuildingInst::*StartField = nullptr;
  float Seconds = 0;  // how long the work takes from beginning to end
};

// Returns the timer of a construction, an upgrade or a factory's current product.
Timer TimerOf(const BuildingInst& building) {
  switch (building.MyState()) {
    case BuildingInstState::PreBuild:
    case BuildingInstState::InBuild: {
      // The time that construction takes is in the table of products, in the row with the building's id.
      const ProductData* construction = DataBank().GetProductData(building.ProtoID);
      return construction ? Timer{&BuildingInst::CreateTimeOA, construction->ProduceTime} : Timer{};
    }
    case BuildingInstState::Idle: {  // neither under construction nor being upgraded
      const bool makes_product =
          building.ProductID > 0 && building.Type == BuildingType::Factory && !TrainsAvatars(building);
      if (!makes_product) return {};
      return {&BuildingInst::StartWorkTimeOA, building.GetProduceTime(building.ProductID)};
    }
    case BuildingInstState::Upgrade:
      return {&BuildingInst::StartUpgradeTimeOA, building.UpgradeTime()};
    default:
      return {};
  }
}

}  // namespace

// Returns the seconds until the building has finished its construction, its upgrade, its current product or the
// training of an avatar.
float BuildingInst::RemainTime() const {
  if (State == BuildingInstState::Idle && TrainsAvatars(*this)) {
    const AvatarInst* trainee = AvatarInfo::GetInst(ProductID);  // here, ProductID is the id of the avatar in training
    return trainee ? trainee->RemainTime() : 0;
  }
  const Timer timer = TimerOf(*this);
  const bool is_anything_going_on = timer.StartField != nullptr;  // a construction, an upgrade or a factory's product
  if (!is_anything_going_on) return 0;
  const DateTime start = ToDate(this->*timer.StartField);  // the value of a field such as StartUpgradeTimeOA
  auto seconds_passed = static_cast<float>(CommonManager::CurDateTime().SecondsSince(start));
  if (State != BuildingInstState::Upgrade) seconds_passed = std::max(seconds_passed, 0.f);
  return std::max(timer.Seconds - seconds_passed, 0.f);
}

void BuildingInst::SetRemainTime(float seconds) {
  const Timer timer = TimerOf(*this);
  if (seconds >= 0 && timer.StartField)
    this->*timer.StartField = CommonManager::SecondsFromNow(seconds - timer.Seconds);
}

// Changes the state and notes when construction or work has begun. Raises OnBuildingChangeState.
bool BuildingInst::ChangeState(BuildingInstState state) {
  if (State == state) return false;
  if (state == BuildingInstState::InBuild) CreateTimeOA = CommonManager::CurDateTimeOA();
  if (state == BuildingInstState::Idle && IsSite()) StartWorkTimeOA = CommonManager::CurDateTimeOA();
  State = state;
  BuildingInfo::OnBuildingChangeState(*this);
  return true;
}

bool BuildingInst::FinishBuild(bool skip) {
  if (!IsSite() || (!skip && RemainTime() > 0)) return false;
  return ChangeState(BuildingInstState::Idle);
}

bool BuildingInst::CanFinishBuildImmediately() const {
  if (!IsSite()) return false;
  const TribeInst* tribe = MyTribeInst();
  return tribe && tribe->Diamond >= CommonManager::ConvertTimeToDiamond(RemainTime());
}

bool BuildingInst::CanUpgradeByHomeGrade() const {
  const TribeInst* tribe = MyTribeInst();
  const BuildingGradeGrowthData* next = NextGradeGrowthData();
  return tribe && next && tribe->Grade >= next->HomeGrade;
}

// Pays for the next upgrade, but does not start it: the server sends the new state of the building.
bool BuildingInst::StartUpgrade(PayWith pay_with) {
  if (!CanUpgradeByHomeGrade()) return false;
  return MyTribeInst()->Pay(NextGradeGrowthData()->NeedResources(), pay_with, DiamondEventType::BuildingStartUpgrade);
}

// The price of an upgrade if the player pays for everything with diamonds: the resources and the waiting time.
int BuildingInst::GetFastUpgradeDiamonds() const {
  constexpr int PriceIfNotAllowed = 1000000;  // meant to be too high for any tribe
  const bool is_allowed = CanUpgradeByHomeGrade();
  if (!is_allowed) return PriceIfNotAllowed;
  const BuildingGradeGrowthData& next = *NextGradeGrowthData();  // CanUpgradeByHomeGrade has checked that it exists
  int diamonds = CommonManager::ConvertTimeToDiamond(next.NeedTime);
  for (const ProductStack& resource : next.NeedResources()) {
    const int price = CommonManager::ConvertResourcesToDiamond(resource.ProtoID, resource.Count);
    diamonds = AddSaturating(diamonds, price);
  }
  return diamonds;
}

namespace {

// The chief learns new skills when the home is upgraded.
void TeachChief(const BuildingInst& home) {
  const TribeInst* tribe = home.MyTribeInst();
  AvatarInst* chief = tribe ? tribe->MasterAvatarInst() : nullptr;
  const auto* skills = DataBank().GetSkillListByAvatar(CommonManager::ChiefProtoID);
  if (!chief || !skills) return;
  for (const SkillData* skill : *skills) {
    if (skill->ParentID == 0 && skill->NeedGrade <= home.Grade) chief->AddSkill(skill->ID, {});
  }
}

}  // namespace

// Completes an upgrade: raises the building's grade by 1. If no upgrade was started, does nothing and returns false.
// With `skip_proc`, raises the grade even then.
bool BuildingInst::Upgrade(bool skip_proc) {
  if (!skip_proc && State != BuildingInstState::Upgrade) return false;
  IsUpgrading = false;
  Grade = AddSaturating(Grade, 1);
  ChangeState(BuildingInstState::Idle);
  // The time of the upgrade does not count as production time in the animal factory. In all other factories it does.
  if (ProtoID == CommonManager::AnimalFactoryProtoID) DelayProductionByUpgrade();
  // The steps below are only for permanent buildings, not for those that exist only for a preview or one battle.
  if (!Permanent) return true;
  UpdateToDB();
  BuildingInfo::OnBuildingUpgrade(*this);
  if (Type == BuildingType::Home) TeachChief(*this);  // the chief learns the skills that the new grade allows
  return true;
}

// Adds the duration of an upgrade to the start time of the production, so that it does not count as production time.
void BuildingInst::DelayProductionByUpgrade() {
  if (ProductID <= 0 || StartUpgradeTimeOA <= 0) return;
  const float pause = CommonManager::CompareDateTime(StartUpgradeTime());
  StartWorkTimeOA = StartWorkTime().AddSeconds(pause).ToOA();
}

bool BuildingInst::CanFinishUpgradingImmediately() const {
  if (!IsUpgrading) return false;
  const float left = RemainTime();
  const TribeInst* tribe = MyTribeInst();
  return left <= 0 || (tribe && tribe->Diamond >= CommonManager::ConvertTimeToDiamond(left));
}

bool BuildingInst::ChangeProductID(int product_id) {
  if (ProductID == product_id) return false;
  ProductID = product_id;
  UpdateToDB();
  return true;
}

bool BuildingInst::ChangeBindFighterID(int avatar_inst_id) {
  if (BindFighterInstID == avatar_inst_id) return false;
  BindFighterInstID = avatar_inst_id;
  OnBuldingInstChangeBindFighter(*this, avatar_inst_id);
  UpdateToDB();
  return true;
}

bool BuildingInst::ChangePosition(int position) {
  Position = position;
  UpdateToDB();
  return false;
}

// Despite its name, returns the Position of the next building to the left or right, or +-10000 if there is none.
int BuildingInst::GetNextBuildingInstID(bool to_left) const {
  constexpr int NoNeighbour = 10000;
  int nearest = to_left ? -NoNeighbour : NoNeighbour;
  const TribeInst* tribe = MyTribeInst();
  if (!tribe) return nearest;
  tribe->ForEachChild<BuildingInst>([&](const BuildingInst& each) {
    if (to_left && each.Position < Position) nearest = std::max(nearest, each.Position);
    if (!to_left && each.Position > Position) nearest = std::min(nearest, each.Position);
  });
  return nearest;
}
