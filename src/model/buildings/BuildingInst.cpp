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

constexpr int GrowingProtoID = 1399;  // the one building whose own values grow with each grade

// The building's row, and what its grade adds. Without a row all of its values are 0.
const BuildingData& Base(const BuildingInst& building) {
  static const BuildingData none;
  const BuildingData* row = building.MyData();
  return row ? *row : none;
}
const BuildingGradeGrowthData& Bonus(const BuildingInst& building) {
  static const BuildingGradeGrowthData none;
  const BuildingGradeGrowthData* row = building.GradeGrowthData();
  return row ? *row : none;
}

float GrowthOf(const BuildingInst& building) {
  return building.ProtoID == GrowingProtoID ? static_cast<float>(building.Grade) : 0;
}

// What its grade adds in a fight. Enemies may stand above the last row, and grow on from there as they did before.
template <class Value>
float FightBonus(const BuildingInst& building, Value value) {
  const BuildingGradeGrowthData* row = building.GradeGrowthData();
  if (row) return std::invoke(value, *row);
  for (const auto& [grade, each] : DataBank().GetBuildingGradeGrowthDataDB(Base(building).GradeGrowthID)) {
    if (grade >= 2 && grade < building.Grade) row = &each;
  }
  return row ? std::invoke(value, *row) * static_cast<float>(building.Grade - 1) / static_cast<float>(row->CurGrade - 1)
             : 0;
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

// What the building waits for in its state: the field that keeps the start, null for nothing, and the whole time.
struct Timer {
  double BuildingInst::*StartOA = nullptr;
  float Seconds = 0;
};

Timer TimerOf(const BuildingInst& building) {
  switch (building.MyState()) {
    case BuildingInstState::PreBuild:
    case BuildingInstState::InBuild: {
      // How long a building takes stands among the products, under its own id.
      const ProductData* construction = DataBank().GetProductData(building.ProtoID);
      return construction ? Timer{&BuildingInst::CreateTimeOA, construction->ProduceTime} : Timer{};
    }
    case BuildingInstState::Idle: {
      const bool produces =
          building.ProductID > 0 && building.Type == BuildingType::Factory && !TrainsAvatars(building);
      return produces ? Timer{&BuildingInst::StartWorkTimeOA, building.GetProduceTime(building.ProductID)} : Timer{};
    }
    case BuildingInstState::Upgrade:
      return {&BuildingInst::StartUpgradeTimeOA, building.UpgradeTime()};
    default:
      return {};
  }
}

}  // namespace

float BuildingInst::RemainTime() const {
  if (State == BuildingInstState::Idle && TrainsAvatars(*this)) {
    const AvatarInst* trainee = AvatarInfo::GetInst(ProductID);
    return trainee ? trainee->RemainTime() : 0;
  }
  const Timer timer = TimerOf(*this);
  if (!timer.StartOA) return 0;
  const DateTime start = ToDate(this->*timer.StartOA);
  // An upgrade that starts later waits for its start, too.
  const float passed = State == BuildingInstState::Upgrade
                           ? static_cast<float>(CommonManager::CurDateTime().SecondsSince(start))
                           : CommonManager::CompareDateTime(start);
  return std::max(timer.Seconds - passed, 0.f);
}

void BuildingInst::SetRemainTime(float seconds) {
  const Timer timer = TimerOf(*this);
  if (seconds >= 0 && timer.StartOA) this->*timer.StartOA = CommonManager::SecondsFromNow(seconds - timer.Seconds);
}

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

bool BuildingInst::StartUpgrade(PayWith pay_with) {
  if (!CanUpgradeByHomeGrade()) return false;
  return MyTribeInst()->Pay(NextGradeGrowthData()->NeedResources(), pay_with, DiamondEventType::BuildingStartUpgrade,
                            ProtoID, Grade);
}

int BuildingInst::GetFastUpgradeDiamonds() const {
  constexpr int Unaffordable = 1000000;
  if (!CanUpgradeByHomeGrade()) return Unaffordable;
  const BuildingGradeGrowthData& next = *NextGradeGrowthData();
  int diamonds = CommonManager::ConvertTimeToDiamond(next.NeedTime);
  for (const ProductStack& each : next.NeedResources()) {
    diamonds = AddSaturating(diamonds, CommonManager::ConvertResourcesToDiamond(each.ProtoID, each.Count));
  }
  return diamonds;
}

namespace {

// A better home teaches the chief what is known at its grade.
void TeachChief(const BuildingInst& home) {
  const TribeInst* tribe = home.MyTribeInst();
  AvatarInst* chief = tribe ? tribe->MasterAvatarInst() : nullptr;
  const auto* skills = DataBank().GetSkillListByAvatar(CommonManager::ChiefProtoID);
  if (!chief || !skills) return;
  for (const SkillData* skill : *skills) {
    if (skill->ParentID == 0 && skill->NeedGrade <= home.Grade) chief->AddSkill(skill->ID, false, false);
  }
}

}  // namespace

bool BuildingInst::Upgrade(bool skip_proc) {
  if (!skip_proc && State != BuildingInstState::Upgrade) return false;
  IsUpgrading = false;
  Grade = AddSaturating(Grade, 1);
  ChangeState(BuildingInstState::Idle);
  if (ProtoID == CommonManager::AnimalFactoryProtoID && ProductID > 0 && StartUpgradeTimeOA > 0) {
    // Its production stood still meanwhile.
    StartWorkTimeOA = StartWorkTime().AddSeconds(CommonManager::CompareDateTime(StartUpgradeTime())).ToOA();
  }
  if (!Permanent) return true;
  UpdateToDB();
  BuildingInfo::OnBuildingUpgrade(*this);
  if (Type == BuildingType::Home) TeachChief(*this);
  return true;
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

int BuildingInst::GetNextBuildingInstID(bool to_left) const {
  constexpr int Beyond = 10000;  // no building stands on that side
  int nearest = to_left ? -Beyond : Beyond;
  const TribeInst* tribe = MyTribeInst();
  if (!tribe) return nearest;
  tribe->ForEachChild<BuildingInst>([&](const BuildingInst& each) {
    if (to_left && each.Position < Position) nearest = std::max(nearest, each.Position);
    if (!to_left && each.Position > Position) nearest = std::min(nearest, each.Position);
  });
  return nearest;
}
