#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/social/ShareInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"
#include "platform/base/Random.h"
#include "platform/base/Text.h"

// The functions in this file are about the tribe's name, its horses, breaking eggs with bombs, fishing, work points,
// the prices and the sale of goods, and random products.

// Renames the tribe and its chief. Sets `name` to the stored name, which has no forbidden words.
bool TribeInst::ChangeName(std::string& name, bool force) {
  constexpr int MinNameLength = 2;
  constexpr int MaxNameLength = 8;
  if (!force && ChangeNameCount >= MaxNameChanges) return false;
  if (Utf16Length(name) < MinNameLength || name == Name) return false;
  name = CommonManager::CheckStringValidate(name, MaxNameLength);
  Name = name;
  ++ChangeNameCount;
  UpdateToDB();
  AvatarInst* chief = MasterAvatarInst();
  if (chief && chief->Name != Name) chief->ChangeName(Name);
  OnTribeNameChange(*this);
  return true;
}

bool TribeInst::ExistsHorse(int horse_id) const { return std::ranges::find(HorseIDs, horse_id) != HorseIDs.end(); }

bool TribeInst::BuyHorse(int horse_id, PayWith pay_with) {
  const ProductData* row = ExistsHorse(horse_id) ? nullptr : DataBank().GetProductData(horse_id);
  if (!row || !Pay(row->StorageInstList(), pay_with, DiamondEventType::BuyHorse)) return false;
  AddHorse(horse_id);
  ShareInfo::ShareAchievement(TribeInstID, ShareType::NewHorse, horse_id);
  return true;
}

// How many free small bombs the tribe has used today. The first call on a new day resets the counter.
int TribeInst::GetFreeSmallBombCountToday() {
  if (!CommonManager::IsToday(LastFreeSmallBombTime())) {
    FreeBombCountToday = 0;
    // The wait for the first free bomb of a day begins at midnight.
    LastFreeSmallBombTimeOA = CommonManager::CurDateTime().Midnight().ToOA();
    UpdateToDB();
  }
  return FreeBombCountToday;
}

int TribeInst::GetRemainFreeSmallBombCountToday() {
  return AmountLeft(CommonManager::MyCommonData().FreeSmallBombCountDaily, GetFreeSmallBombCountToday());
}

void TribeInst::AddFreeSmallBombCount() {
  GetFreeSmallBombCountToday();  // resets the counter on a new day
  ++FreeBombCountToday;
  UpdateToDB();
}

namespace {

// Returns how many seconds the tribe still has to wait for a free bomb of this kind, if the wait began at `start`.
float RemainTimeOfBomb(int bomb_id, DateTime start) {
  const ProductData* bomb = DataBank().GetProductData(bomb_id);
  return bomb ? CommonManager::TimeLeft(bomb->ProduceTime, start) : 0;
}

void SetRemainTimeOfBomb(int bomb_id, double& start_oa, float seconds) {
  const ProductData* bomb = DataBank().GetProductData(bomb_id);
  if (bomb) start_oa = CommonManager::SecondsFromNow(seconds - bomb->ProduceTime);
}

}  // namespace

float TribeInst::RemainFreeSmallBombTime() const {
  return RemainTimeOfBomb(CommonManager::SmallBombProtoID, LastFreeSmallBombTime());
}
void TribeInst::SetRemainFreeSmallBombTime(float seconds) {
  SetRemainTimeOfBomb(CommonManager::SmallBombProtoID, LastFreeSmallBombTimeOA, seconds);
}
float TribeInst::RemainFreeBigBombTime() const {
  return RemainTimeOfBomb(CommonManager::BigBombProtoID, LastFreeBigBombTime());
}
void TribeInst::SetRemainFreeBigBombTime(float seconds) {
  SetRemainTimeOfBomb(CommonManager::BigBombProtoID, LastFreeBigBombTimeOA, seconds);
}

// Returns how many seconds the tribe still has to wait for a free bomb. Does not check the daily limit for small bombs.
float TribeInst::GetRemainFreeBombTime(int bomb_id) const {
  constexpr float Never = 1e8f;
  switch (bomb_id) {
    case CommonManager::SmallBombProtoID:
      return RemainFreeSmallBombTime();
    case CommonManager::BigBombProtoID:
      return RemainFreeBigBombTime();
    default:
      return Never;
  }
}

// Returns the price for breaking eggs:
// - with a small bomb: money for one egg or, with `group`, for ten eggs
// - with a big bomb: diamonds for one egg or, with `group`, for `num` groups of ten eggs
// - with a huge bomb: diamonds for `num` groups of ten eggs
std::optional<ProductStack> TribeInst::GetBombPrice(int bomb_id, bool group, int num) const {
  constexpr int PaidEggsOfGroup = 9;  // the tenth egg is free
  const ProductData* bomb = DataBank().GetProductData(bomb_id);
  if (!bomb) return std::nullopt;
  const bool is_huge = bomb_id == CommonManager::HugeBombProtoID;
  const bool is_big = bomb_id == CommonManager::BigBombProtoID;
  if (is_huge || (is_big && group)) {
    const int diamonds_per_group = CommonManager::MyCommonData().HugeBombDiamonds;
    return ProductStack{CommonManager::DiamondProductID, MultiplySaturating(diamonds_per_group, num)};
  }
  if (is_big) return ProductStack{CommonManager::DiamondProductID, CommonManager::ConvertMoneyToDiamond(bomb->Money)};
  const int paid_eggs = group ? PaidEggsOfGroup : 1;
  return ProductStack{CommonManager::MoneyProductID, MultiplySaturating(bomb->Money, paid_eggs)};
}

// Despite its name, only pays for breaking eggs: with a free bomb, a bomb from the stock (`use_bomb`), money or
// diamonds.
void TribeInst::DoBreakEgg(int bomb_id, bool use_bomb, bool group_mode, int num) {
  if (bomb_id <= 0) return;
  const bool is_small = bomb_id == CommonManager::SmallBombProtoID;
  bool is_free = !group_mode && GetRemainFreeBombTime(bomb_id) <= 0;
  if (is_free && is_small) is_free = GetRemainFreeSmallBombCountToday() > 0;  // only a few small bombs a day are free
  if (is_free && is_small) {
    LastFreeSmallBombTimeOA = CommonManager::CurDateTimeOA();
    ++FreeBombCountToday;
  } else if (is_free) {
    LastFreeBigBombTimeOA = CommonManager::CurDateTimeOA();
  } else if (use_bomb) {
    UseStorage(bomb_id, 1, DiamondEventType::BuyHammer);  // one bomb is enough for any number of eggs
  } else if (const auto price = GetBombPrice(bomb_id, group_mode, num)) {
    UseStorageWithDiamond(*price, DiamondEventType::BuyHammer);
  }
  UpdateToDB();
}

ProductStack TribeInst::GetProductSellPrice(int product_id, int count) const {
  constexpr int LossOfValue = 30;  // selling brings a thirtieth of what a product is worth
  const ProductData* product = DataBank().GetProductData(product_id);
  const int price = product ? std::max(product->Money / LossOfValue, 1) : 0;
  return {CommonManager::MoneyProductID, MultiplySaturating(price, count)};
}

// Sells goods or a warrior: removes them from the tribe. If `is_buy` is set, buys goods instead: pays diamonds for
// them. The server adds what the tribe gets in return.
bool TribeInst::SellProduct(int product_id, int count, bool is_buy) {
  const ProductData* product = DataBank().GetProductData(product_id);
  if (!product) return false;
  if (is_buy) {
    return count > 0 && UseDiamond(CommonManager::ConvertResourcesToDiamond(product_id, count),
                                   DiamondEventType::StoragePurchaseProducts);
  }
  if (product->MyType() == ProductType::Warrior) {
    AvatarInst* warrior = FindAvatarInstByProtoID(product_id);  // a tribe has only one of each kind
    return warrior && AvatarInfo::RemoveInst(*warrior, /*delete_db=*/true);
  }
  return UseStorage(product_id, count, DiamondEventType::SellProduct);
}

std::optional<ProductStack> TribeInst::GetAvatarRecycleProduct(const AvatarInst& avatar_inst) const {
  const ProductData* row = DataBank().GetProductData(avatar_inst.ProtoID);
  if (!row) return std::nullopt;
  return ProductStack{row->ResourceID1, row->ResourceNum1};
}

bool TribeInst::CheckProductCanMake(int product_id) const {
  const ProductData* product = DataBank().GetProductData(product_id);
  return product && !product->StorageInstList().empty() && ValidStorage(product->StorageInstList());
}

bool TribeInst::StartFishing(int float_id, PayWith pay_with) {
  const ProductData* row = DataBank().GetProductData(float_id);
  if (!row || !Pay({{float_id, 1}}, pay_with, DiamondEventType::StartFishing)) return false;
  FishPoint = AddSaturating(FishPoint, row->Point);
  UpdateToDB();
  return true;
}

void TribeInst::AddWorkPoint(int nums) {
  WorkPoint = AddSaturating(WorkPoint, nums);
  UpdateToDB();
}

bool TribeInst::UseWorkPoint(int nums) {
  if (WorkPoint < nums) return false;
  if (nums > 0) AddWorkPoint(-nums);
  return true;
}

namespace {

// Adds up to `count` random candidates to `products`, and subtracts their points from `budget`. If `budget` is 0 at the
// start, there is no limit.
void AddRandomProducts(ProductStacks& products, int count, LocalData::Rows<ProductData> candidates, int& budget) {
  const bool has_budget = budget > 0;
  int missing = count;
  while (missing > 0 && !candidates.empty()) {
    const auto drawn = candidates.begin() + Random::Shared().Next(0, static_cast<int>(candidates.size()));
    const ProductData& product = **drawn;
    candidates.erase(drawn);
    const bool is_listed = std::ranges::find(products, product.ID, &ProductStack::ProtoID) != products.end();
    const bool is_too_expensive = has_budget && product.Point > budget;
    if (is_listed || is_too_expensive) continue;
    products.push_back({product.ID, 1});
    if (has_budget) budget -= product.Point;
    --missing;
  }
}

}  // namespace

// Adds random products. `point` is a budget from which each product takes its points; 0 means no limit.
void TribeInst::GetProductsByBuildingGradeAndPoint(ProductStacks& products, int nums, ProductType ptype, int min_bgrade,
                                                   int max_bgrade, int& point) const {
  AddRandomProducts(products, nums, DataBank().GetProductListByBuildingGrade(ptype, false, min_bgrade, max_bgrade),
                    point);
}

// Adds random warriors or, for ProductType::Spirit, the spirits of warriors. `point` is a budget from which each of
// them takes its points; 0 means no limit.
void TribeInst::GetAvatarProducts(ProductStacks& products, int nums, ProductType ptype, int min_bgrade, int max_bgrade,
                                  int& point) const {
  LocalData::Rows<ProductData> candidates;
  for (const AvatarData* warrior : DataBank().WarriorDataList()) {
    const ProductData* product = DataBank().GetProductData(warrior->ID);
    if (product && ptype == ProductType::Spirit) {
      product = DataBank().GetProductData(product->ResourceID1);  // the warrior's spirit
    }
    if (product && product->BuildingGrade >= min_bgrade && product->BuildingGrade <= max_bgrade) {
      candidates.push_back(product);
    }
  }
  AddRandomProducts(products, nums, std::move(candidates), point);
}
