#include <algorithm>
#include <cmath>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/EquipRows.h"
#include "data/rows/ProductData.h"
#include "model/avatars/AvatarInst.h"
#include "model/avatars/Boss.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"
#include "platform/base/Text.h"

// --- power ---

float AvatarInst::RemainRecoverPowerTime() const {
  return CommonManager::TimeLeft(CurFoodRecover() * MissingShareOfPower(Power), LastUpdatePowerTime());
}

// Sets the date at which the recovery began (LastUpdatePowerTimeOA). `seconds` is the time left until full power.
void AvatarInst::SetRemainRecoverPowerTime(float seconds) {
  constexpr double SecondsPerDay = 86400;
  if (MaxPower() <= 0) return;
  const float recovery_time = TotalRecoverPowerTime() * MissingShareOfPower(Power);
  const double start = CommonManager::CurDateTimeOA() + (seconds - std::max(recovery_time, 0.f)) / SecondsPerDay;
  const bool is_valid_date = DateTime::FromOA(start).has_value();
  if (is_valid_date) {
    LastUpdatePowerTimeOA = start;
    return;
  }
  const AvatarData* row = MyData();
  CommonManager::DebugLog(
      FormatText("Error RemainRecoverPowerTime, total_time = {0}, name = {1}", recovery_time, row ? row->Name : ""));
}

// How much power has recovered since LastUpdatePowerTime.
int AvatarInst::GetPlusPowerByTime() const {
  const float total = CurFoodRecover();
  if (!(total > 0)) return 0;
  const float passed = CommonManager::CompareDateTime(LastUpdatePowerTime());
  return passed >= total ? MaxPower() : FloorToInt(passed * static_cast<float>(MaxPower()) / total);
}

int AvatarInst::CurPower() const {
  return std::max(Power, std::min(AddSaturating(Power, GetPlusPowerByTime()), MaxPower()));
}

// The price for refilling the avatar's power at once, or nullopt if the avatar has full power.
std::optional<ProductStack> AvatarInst::GetPowerRecoverResources() const {
  const int power = CurPower();
  if (power >= MaxPower()) return std::nullopt;
  const int product = Type == AvatarType::Boss ? CommonManager::DiamondProductID : CommonManager::MoneyProductID;
  return ProductStack{product, CeilToInt(MaxFood() * MissingShareOfPower(power))};
}

// Refills the avatar's power at once. The tribe pays diamonds for that if the avatar is a boss, and otherwise money.
bool AvatarInst::AddPower(PayWith pay_with) {
  const std::optional<ProductStack> price = GetPowerRecoverResources();
  TribeInst* owner = GetOwnerTribeInst();
  if (!price || price->Count <= 0 || !owner) return false;
  if (!owner->Pay({*price}, pay_with, DiamondEventType::TribePowerAdd)) return false;
  DoAddPower();
  return true;
}

// Gives the avatar full power, without a payment.
void AvatarInst::DoAddPower() {
  const int plus = SubtractSaturating(MaxPower(), Power);
  Power = MaxPower();
  LastUpdatePowerTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  OnAvatarInstPowerUpdate(*this, plus);
}

void AvatarInst::UsePower(int nums) {
  if (nums <= 0 || Power <= 0) return;
  Power = AmountLeft(Power, nums);
  LastUpdatePowerTimeOA = CommonManager::CurDateTimeOA();
  OnAvatarInstPowerUpdate(*this, -nums);
  UpdateToDB();
}

// Feeds a boss from the tribe's stock, but only until he has full power. Returns how many stacks he has eaten.
int AvatarInst::FeedAvatarByProduct(const ProductStacks& products) {
  TribeInst* tribe = MyTribeInst();
  const int max_power = MaxPower();
  if (!tribe || products.empty() || CurPower() >= max_power) return 0;
  Boss::AddRecoveredPower(*this);  // updates Power, because some power may have recovered since it was last set
  int eaten = 0;
  for (const ProductStack& food : products) {
    const ProductData* product = food.MyData();
    if (!product || food.Count < 1) continue;
    const bool is_taken = tribe->UseStorage(food, DiamondEventType::AvatarUseProduct);
    if (!is_taken) continue;  // the tribe has too little of this food
    ++eaten;
    const int power_of_food = MultiplySaturating(food.Count, product->Point);
    Power = std::min(AddSaturating(Power, power_of_food), max_power);
    if (Power == max_power) break;
  }
  UpdateToDB();
  return eaten;
}

// --- horse, name, house and others ---

// Gives the avatar another horse, which the tribe has to own already.
bool AvatarInst::ChangeHorse(int horse_id) {
  const TribeInst* tribe = MyTribeInst();
  if (horse_id == HorseInstID || !tribe || !tribe->ExistsHorse(horse_id)) return false;
  HorseInstID = horse_id;
  AvatarInfo::OnAvatarInstChangeHorse(*this);
  UpdateToDB();
  return true;
}

bool AvatarInst::ChangeName(const std::string& name) {
  if (name == Name || Utf16Length(name) < 2) return false;
  Name = CommonManager::CheckStringValidate(name, 10);
  return true;
}

void AvatarInst::SetHouse(int inst_id) {
  if (HouseInstID == inst_id) return;
  HouseInstID = inst_id;
  UpdateToDB();
}

void AvatarInst::SetCurBuilding(int inst_id) {
  if (CurBuildingInstID == inst_id) return;
  CurBuildingInstID = inst_id;
  UpdateToDB();
}

void AvatarInst::AddFriendship(float nums) {
  Friendship += std::trunc(nums);
  UpdateToDB();
}

void AvatarInst::ChangePosition(int pos) {
  ProducedCount = pos;
  UpdateToDB();
}

// Replaces one of the avatar's pieces of equipment by another of the same type.
bool AvatarInst::ChangeEquipByProto(int proto_id) {
  const EquipData* wanted = DataBank().GetEquipData(proto_id);
  if (!wanted) return false;
  EquipInst* piece = FindChild<EquipInst>([&](const EquipInst& each) {
    const EquipData* row = each.MyData();
    return row && row->Type == wanted->Type;
  });
  if (!piece) return false;
  piece->ProtoID = proto_id;
  Convert1stTo2ndAttribs();  // updates the avatar's fighting values, which depend on its equipment
  piece->UpdateToDB();
  return true;
}

void AvatarInst::AddAttribGrowthPoint(AttribType atype, int point) {
  if (point <= 0 || atype < AttribType::Physx || atype > AttribType::Agile) return;
  AttribGrowthPoint[static_cast<std::size_t>(atype)] += static_cast<float>(point);
  Convert1stTo2ndAttribs();
  UpdateToDB();
}

// How many points it costs to raise an attribute once more. Returns 0 if the attribute cannot be raised further.
int AvatarInst::GetNeedPointByAttrib(AttribType atype) const {
  const auto* steps = DataBank().RoleAttribPointDB.Find(atype);
  const RoleAttribPointData* next = steps ? steps->Find(ToInt(GetPointGrowthValue(atype)) + 1) : nullptr;
  return next ? next->NeedPoint : 0;
}
