#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Number.h"

namespace {

// Diamonds, stars, friendship, power and experience are fields of the tribe. Money, wood and goods are stacks in the
// store building, and only servers change the amount of money.

constexpr int LastGradeOfRefunds = 9;  // up to this grade of the tribe, some spent diamonds can be claimed back later

// Unlocks the buildings that become available at the tribe's current grade.
void UnlockBuildings(const TribeInst& tribe) {
  for (BuildingInst* building : tribe.BuildingInstList()) {
    const BuildingData* row = building->MyData();
    if (building->State == BuildingInstState::Locked && row && row->HomeGrade == tribe.Grade) {
      building->ChangeState(BuildingInstState::Idle);
    }
  }
}

// Adds power for each new grade of a tribe, up to the maximum.
void RefillPower(TribeInst& tribe, int new_grades) {
  if (tribe.Power >= tribe.MaxPower()) return;
  const int gained = MultiplySaturating(new_grades, CommonManager::MyCommonData().UpgradePower);
  tribe.Power = std::min(AddSaturating(tribe.Power, gained), tribe.MaxPower());
}

bool HasContent(const ProductStack& stack) { return stack.ProtoID > 0 && stack.Count > 0; }

// Removes empty stacks and merges those of the same product.
ProductStacks MergeStacks(ProductStacks stacks) {
  std::erase_if(stacks, [](const ProductStack& stack) { return !HasContent(stack); });
  return CommonManager::ConvertStorageListToDict(stacks);
}

// Whether the product table has all products of a price. If not, the price cannot be paid. Ignores empty stacks.
bool AreKnownProducts(const ProductStacks& stacks) {
  return std::all_of(stacks.begin(), stacks.end(),
                     [](const ProductStack& stack) { return !HasContent(stack) || stack.MyData(); });
}

}  // namespace

BuildingInst* TribeInst::MyStoreBuilding() const {
  if (!m_store_building) m_store_building = GetRelateObjByProtoID<BuildingInst>(CommonManager::StoreProtoID);
  return m_store_building;
}

// Returns the goods that the store has gained since the last call. Missions count them.
ProductStacks TribeInst::TakeGains() {
  const BuildingInst* store = MyStoreBuilding();
  if (!store) return {};
  ProductStacks gains;
  for (StorageInst* stack : store->GetRelateObjList<StorageInst>()) {
    // ChangeByServers can be negative, but missions do not count losses.
    const int gain_by_servers = std::max(stack->ChangeByServers, 0);
    const int gain = AddSaturating(stack->UnreportedGain, gain_by_servers);
    stack->UnreportedGain = 0;
    stack->ChangeByServers = 0;
    stack->IsChangedLocally = false;
    if (gain > 0) gains.push_back({stack->ProtoID, gain});
  }
  return gains;
}

int TribeInst::CountInStore(int product_id) const {
  const BuildingInst* store = MyStoreBuilding();
  return store ? store->GetStorageByProductID(product_id) : 0;
}
int TribeInst::Money() const { return CountInStore(CommonManager::MoneyProductID); }
int TribeInst::Woods() const { return CountInStore(CommonManager::WoodsProductID); }

int TribeInst::MaxPower() const {
  const TribeGradeExpData* row = CurGradeExpData();
  return row ? row->MaxPower : 0;
}

bool TribeInst::ValidMoney(int nums) const { return Money() >= nums; }
bool TribeInst::ValidWoods(int nums) const { return Woods() >= nums; }

bool TribeInst::UseMoney(int nums, DiamondEventType event_type) {
  return UseFromStore(CommonManager::MoneyProductID, TribeInfo::OnTribeMoneyChange, nums, event_type);
}
bool TribeInst::UseWoods(int nums, DiamondEventType event_type) {
  return UseFromStore(CommonManager::WoodsProductID, TribeInfo::OnTribeWoodsChange, nums, event_type);
}
int TribeInst::AddMoney(int nums, DiamondEventType event_type) {
  return AddToStore(CommonManager::MoneyProductID, TribeInfo::OnTribeMoneyChange, nums, event_type);
}
int TribeInst::AddWoods(int nums, DiamondEventType event_type) {
  return AddToStore(CommonManager::WoodsProductID, TribeInfo::OnTribeWoodsChange, nums, event_type);
}

// Pays money or wood from the store. Returns false if the store has too little. `on_change` is the event for this
// product: OnTribeMoneyChange or OnTribeWoodsChange.
bool TribeInst::UseFromStore(int product_id, const ChangeEvent& on_change, int nums, DiamondEventType event_type) {
  BuildingInst* store = MyStoreBuilding();
  if (nums < 0 || !store || store->GetStorageByProductID(product_id) < nums) return false;
  // UseStorage does not subtract money, because the server sends the new amount later.
  if (!store->UseStorage(product_id, nums, event_type)) return false;
  on_change(ID, nums, /*is_add=*/false);
  TribeInfo::OnTribeProductsUse(*this, product_id, nums);
  UpdateToDB();
  return true;
}

// Adds money or wood to the store, as much as there is room for, and returns how much that is. `on_change` is the event
// for this product: OnTribeMoneyChange or OnTribeWoodsChange.
int TribeInst::AddToStore(int product_id, const ChangeEvent& on_change, int nums, DiamondEventType event_type) {
  BuildingInst* store = MyStoreBuilding();
  static_assert(MaxMoney == MaxWoods);  // so one limit is enough below
  const int free_space = AmountLeft(MaxMoney, CountInStore(product_id));
  const int amount = std::min(free_space, nums);
  if (!store || amount <= 0) return 0;
  // AddStorage does not add money to the stock, because the server sends the new amount later.
  const int added = store->AddStorage(product_id, amount, event_type);
  if (added <= 0) return added;
  on_change(ID, added, /*is_add=*/true);
  TribeInfo::OnTribeProductsAdd(*this, product_id, added);
  UpdateToDB();
  return added;
}

// Pays diamonds. Returns false if the tribe has too few, or if `nums` is below 1.
bool TribeInst::UseDiamond(int nums, DiamondEventType event_type) {
  if (nums < 1 || Diamond < nums) return false;
  Diamond -= nums;
  const bool skips_wait = event_type == DiamondEventType::AvatarFinishUpgrade ||
                          event_type == DiamondEventType::BuildingFinishUpgrade ||
                          event_type == DiamondEventType::BuildingFinishBuild;
  const bool can_be_claimed_back = skips_wait && Grade <= LastGradeOfRefunds;
  if (can_be_claimed_back) ReturnDiamonds = AddSaturating(ReturnDiamonds, nums);
  TribeInfo::OnTribeDiamondUse(ID, nums);
  TribeInfo::OnTribeProductsUse(*this, CommonManager::DiamondProductID, nums);
  UpdateToDB();
  return true;
}

// Adds diamonds, and returns `nums`. Purchased diamonds count for the VIP level.
int TribeInst::AddDiamond(int nums, DiamondEventType event_type) {
  if (nums < 1) return nums;
  const bool is_purchase =
      event_type == DiamondEventType::PurchaseGoods || event_type == DiamondEventType::PurchaseGoodsDebug;
  const bool counts_for_vip_level = is_purchase || event_type == DiamondEventType::PurchaseReturn;
  if (counts_for_vip_level) AddToTotalPurchaseDiamond(nums);
  if (is_purchase) AddPaymentCount();
  Diamond = AddSaturating(Diamond, nums);
  TribeInfo::OnTribeDiamondAdd(ID, nums);
  TribeInfo::OnTribeProductsAdd(*this, CommonManager::DiamondProductID, nums);
  TribeInfo::OnTribeGain(*this, CommonManager::DiamondProductID, nums);  // missions count what the tribe gains
  UpdateToDB();
  return nums;
}

void TribeInst::UpdateClientDiamonds(int diamonds) {
  if (diamonds < 0) return;
  const int change = SubtractSaturating(diamonds, Diamond);
  Diamond = diamonds;
  if (change > 0) TribeInfo::OnTribeDiamondAdd(ID, change);
  if (change < 0) TribeInfo::OnTribeDiamondUse(ID, -change);
}

void TribeInst::UpdateClientReturnDiamonds(int diamonds) {
  if (diamonds >= 0) ReturnDiamonds = diamonds;
}

bool TribeInst::AddStar(int nums) {
  if (nums < 1) return false;
  Star = AddSaturating(Star, nums);
  TribeInfo::OnTribeProductsAdd(*this, CommonManager::StarProductID, nums);
  TribeInfo::OnTribeGain(*this, CommonManager::StarProductID, nums);
  TribeInfo::OnTribeStarChange(*this, nums, true);
  UpdateToDB();
  return true;
}

bool TribeInst::UseStar(int nums) {
  if (nums < 1 || Star < nums) return false;
  Star -= nums;
  TribeInfo::OnTribeProductsUse(*this, CommonManager::StarProductID, nums);
  UpdateToDB();
  return true;
}

// Adds power. With `limited`, the power does not rise above the maximum of the tribe's grade.
int TribeInst::AddPower(int nums, bool limited) {
  const TribeGradeExpData* grade_row = CurGradeExpData();
  if (!grade_row) return 0;
  const int increased = AddSaturating(Power, nums);
  if (!limited) {
    Power = increased;
  } else if (Power < grade_row->MaxPower) {
    Power = std::min(increased, grade_row->MaxPower);
  }
  UpdateToDB();
  return nums;
}

// Adds experience, and upgrades the tribe as often as its experience allows. For each new grade, unlocks buildings and
// gives the tribe some power, up to its maximum.
bool TribeInst::DoAddExp(int nums) {
  if (nums < 1) return false;
  Exp = AddSaturating(Exp, nums);
  const int old_grade = Grade;
  while (const TribeGradeExpData* next = NextGradeExpData()) {
    if (next->NeedExp < 1 || Exp < next->NeedExp) break;
    Exp -= next->NeedExp;
    ++Grade;
    UnlockBuildings(*this);
  }
  if (Grade > old_grade) {
    RefillPower(*this, /*new_grades=*/Grade - old_grade);
    OnTribeInstUpgrade(*this, old_grade, Grade);
    // The tribe's new grade may allow its avatars higher grades, too.
    for (AvatarInst* avatar : AvatarInstList()) {
      if (avatar->Permanent) avatar->TryUpgradeByExp();
    }
  }
  OnTribeInstAddExp(*this, nums);
  UpdateToDB();
  if (AvatarInst* chief = MasterAvatarInst()) chief->SyncExpAndGrade(Exp, Grade);  // the chief shares the tribe's grade
  return true;
}

// Raises the tribe to the grade and the experience that a server has sent. Uses DoAddExp, so that all events of an
// upgrade are raised.
bool TribeInst::UpdateClientExp(int cur_grade, int cur_exp) {
  int total = cur_exp;
  for (int grade = Grade; grade < cur_grade; ++grade) {
    const TribeGradeExpData* next = NextGradeExpDataByGrade(grade);
    if (!next) break;
    total = AddSaturating(total, next->NeedExp);
  }
  return DoAddExp(SubtractSaturating(total, Exp));
}

void TribeInst::AddHorse(int horse_id) {
  if (ExistsHorse(horse_id)) return;
  HorseIDs.push_back(horse_id);
  UpdateToDB();
  OnTribeInstAddHorse(*this, horse_id);
}

// Whether the tribe can pay this amount of a product.
bool TribeInst::ValidStorage(int product_id, int nums) const {
  switch (product_id) {
    case CommonManager::DiamondProductID:
      return Diamond >= nums;
    case CommonManager::MoneyProductID:
      return Money() >= nums;
    case CommonManager::WoodsProductID:
      return Woods() >= nums;
    case CommonManager::StarProductID:
      return Star >= nums;
    default: {
      const BuildingInst* store = MyStoreBuilding();
      return store && store->ValidStorage(product_id, nums);
    }
  }
}

bool TribeInst::ValidStorage(const ProductStack& stack) const { return ValidStorage(stack.ProtoID, stack.Count); }

// Whether the tribe can pay a whole list of products.
bool TribeInst::ValidStorage(const ProductStacks& stacks) const {
  if (std::ranges::any_of(stacks, [](const ProductStack& each) { return each.ProtoID <= 0 && each.Count > 0; })) {
    return false;
  }
  // Merged first, because the list may name a product twice.
  const ProductStacks sums = MergeStacks(stacks);
  return std::all_of(sums.begin(), sums.end(), [this](const ProductStack& sum) { return ValidStorage(sum); });
}

// Pays an amount of one product. Returns false if the tribe has too little.
bool TribeInst::UseStorage(int product_id, int nums, DiamondEventType event_type) {
  if (nums < 0 || !DataBank().GetProductData(product_id)) return false;
  switch (product_id) {
    case CommonManager::DiamondProductID:
      return UseDiamond(nums, event_type);
    case CommonManager::MoneyProductID:
      return UseMoney(nums, event_type);
    case CommonManager::WoodsProductID:
      return UseWoods(nums, event_type);
    case CommonManager::StarProductID:
      return UseStar(nums);
    default:
      break;
  }
  BuildingInst* store = MyStoreBuilding();
  if (!store || !store->UseStorage(product_id, nums, event_type)) return false;
  TribeInfo::OnTribeProductsUse(*this, product_id, nums);
  return true;
}

bool TribeInst::UseStorage(const ProductStack& stack, DiamondEventType event_type) {
  return !HasContent(stack) || UseStorage(stack.ProtoID, stack.Count, event_type);
}

bool TribeInst::UseStorage(const ProductStacks& stacks, DiamondEventType event_type) {
  if (!AreKnownProducts(stacks) || !ValidStorage(stacks)) return false;
  for (const ProductStack& stack : stacks) UseStorage(stack, event_type);
  return true;
}

// Gives the tribe an amount of one product, and returns how much was added. For a horse, returns 0 although the tribe
// gets it.
int TribeInst::AddStorage(int product_id, int nums, DiamondEventType event_type) {
  const ProductData* product = DataBank().GetProductData(product_id);
  if (!product || nums <= 0) return 0;
  switch (product_id) {
    case CommonManager::DiamondProductID:
      return AddDiamond(nums, event_type);
    case CommonManager::MoneyProductID:
      return AddMoney(nums, event_type);
    case CommonManager::WoodsProductID:
      return AddWoods(nums, event_type);
    case CommonManager::TribeExpProductID:
    case CommonManager::HeroExpProductID:
      return 0;  // DoAddExp adds experience
    case CommonManager::StarProductID:
      return AddStar(nums) ? nums : 0;
    case CommonManager::FriendshipProductID:
      AddFriendship(nums);
      return nums;
    default:
      break;
  }
  switch (product->MyType()) {
    case ProductType::Warrior:
    case ProductType::Makeup:
      return 0;
    case ProductType::Horse:
      AddHorse(product_id);
      return 0;
    case ProductType::Power:
      return AddPower(nums, /*limited=*/false);  // may exceed MaxPower
    default:
      break;
  }
  BuildingInst* store = MyStoreBuilding();
  const int added = store ? store->AddStorage(product_id, nums, event_type) : 0;
  if (added > 0) TribeInfo::OnTribeProductsAdd(*this, product_id, added);
  return added;
}

// Gives the tribe a list of products, except experience, avatars and decorations. Returns what was added, but without
// horses.
ProductStacks TribeInst::AddStorage(const ProductStacks& stacks, DiamondEventType event_type) {
  ProductStacks added;
  for (const ProductStack& stack : stacks) {
    if (!HasContent(stack)) continue;
    const int count = AddStorage(stack.ProtoID, stack.Count, event_type);
    if (count > 0) added.push_back({stack.ProtoID, count});
  }
  return added;
}

// How much of a product the tribe has.
int TribeInst::GetRemainProductStorage(int product_id) const {
  if (!DataBank().GetProductData(product_id)) return 0;
  switch (product_id) {
    case CommonManager::DiamondProductID:
      return Diamond;
    case CommonManager::TribeExpProductID:
      return Exp;
    case CommonManager::StarProductID:
      return Star;
    case CommonManager::FriendshipProductID:
      return Friendship;
    case CommonManager::PowerProductID:
      return Power;
    default:
      return CountInStore(product_id);
  }
}

// Returns the tribe's stock of each of these products. Products that the tribe does not have are left out.
ProductStacks TribeInst::GetRemainProductStorage(std::span<const int> product_ids) const {
  ProductStacks held;
  for (const int id : product_ids) {
    const int count = GetRemainProductStorage(id);
    if (count > 0 && std::ranges::find(held, id, &ProductStack::ProtoID) == held.end()) held.push_back({id, count});
  }
  return held;
}

// Returns how many units of a product are missing if the tribe needs `nums` of them.
int TribeInst::ShortOfStorage(int product_id, int nums) const {
  const ProductData* product = DataBank().GetProductData(product_id);
  if (!product) return nums;
  int held = GetRemainProductStorage(product_id);
  if (product_id == CommonManager::HeroExpProductID) held = Exp;
  if (product->MyType() == ProductType::Power) held = Power;
  return AmountLeft(nums, held);
}

// Returns which products of a list the tribe has too few of, with the missing amounts.
ProductStacks TribeInst::ShortOfStorage(const ProductStacks& stacks) const {
  ProductStacks missing;
  for (const ProductStack& stack : MergeStacks(stacks)) {
    const int count = ShortOfStorage(stack.ProtoID, stack.Count);
    if (count > 0) missing.push_back({stack.ProtoID, count});
  }
  return missing;
}

bool TribeInst::UseStorageWithDiamond(const ProductStack& stack, DiamondEventType event_type) {
  return UseStorageWithDiamond(ProductStacks{stack}, event_type);
}

// Pays a price from the stock, and pays diamonds for what is missing there. Returns false, and pays nothing, if the
// tribe has too few diamonds.
bool TribeInst::UseStorageWithDiamond(const ProductStacks& price, DiamondEventType event_type) {
  if (!AreKnownProducts(price)) return false;
  int diamonds = 0;
  ProductStacks from_stock;
  for (const ProductStack& stack : MergeStacks(price)) {
    if (stack.ProtoID == CommonManager::DiamondProductID) {
      diamonds = AddSaturating(diamonds, stack.Count);
      continue;
    }
    const int missing = ShortOfStorage(stack.ProtoID, stack.Count);
    diamonds = AddSaturating(diamonds, CommonManager::ConvertResourcesToDiamond(stack.ProtoID, missing));
    if (stack.Count > missing) from_stock.push_back({stack.ProtoID, stack.Count - missing});
  }
  if (diamonds != 0 && !UseDiamond(diamonds, event_type)) return false;
  for (const ProductStack& stack : from_stock) UseStorage(stack, event_type);
  return true;
}

bool TribeInst::SkipWait(float seconds, DiamondEventType event_type) {
  return UseDiamond(CommonManager::ConvertTimeToDiamond(seconds), event_type);
}

// Turns ingredients from the tribe's stock into one unit of a product.
bool TribeInst::MakeNewProduct(int product_id) {
  const ProductData* product = DataBank().GetProductData(product_id);
  if (!product || product->StorageInstList().empty() ||
      !UseStorage(product->StorageInstList(), DiamondEventType::MakeProduct)) {
    return false;
  }
  AddStorage(product_id, 1, DiamondEventType::MakeProduct);
  return true;
}

bool TribeInst::CheckCanRecruitAvatar(int proto_id) const {
  const ProductData* price = DataBank().GetProductData(proto_id);
  return price && DataBank().AvatarDB.Find(proto_id) && ValidStorage(price->ResourceID1, price->ResourceNum1);
}

// Pays for a new avatar, which the server sends. If the tribe already has the avatar, only returns it.
AvatarInst* TribeInst::RecruitAvatarInst(int proto_id, PayWith pay_with) {
  if (!DataBank().AvatarDB.Find(proto_id)) return nullptr;
  if (AvatarInst* avatar = FindAvatarInstByProtoID(proto_id)) return avatar;
  if (const ProductData* product = DataBank().GetProductData(proto_id)) {
    Pay({{product->ResourceID1, product->ResourceNum1}}, pay_with, DiamondEventType::BossRecruit);
  }
  return nullptr;  // the server sends the new avatar
}
