#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "missions/MissionBase.h"
#include "missions/MissionManager.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/TribeInst.h"
#include "ui/common/UIPromotionBtn.h"
#include "world/OrderManager.h"

// The functions of UIPromotionBtn that return the numbers for badges. MyTribe() is never null here, as UpdateTotalNums
// checks that.

namespace {

// Adds up what `count_of` returns for each item. With only_one, returns 1 as soon as the sum is above 0.
template <class Items, class Counter>
int CountHits(const Items& items, bool only_one, const Counter& count_of) {
  int count = 0;
  for (const auto& item : items) {
    count += count_of(item);
    if (only_one && count > 0) return 1;
  }
  return count;
}

// Counts the avatar's empty item slots for which the tribe has the item that the next evolution needs. With only_one,
// stops at the first one.
int CountFillableSlots(const TribeInst& tribe, const AvatarInst& avatar, bool only_one) {
  const RoleEvolutionData* next = avatar.NextEvolutionData();
  if (!next) return 0;
  const ProductStacks& items = next->NeedResources();
  int count = 0;
  for (int slot = 0; slot < std::ssize(items); ++slot) {
    const bool is_empty = avatar.GetProductCountByIndex(slot) == 0;
    const bool can_fill = is_empty && tribe.ValidStorage(items[static_cast<std::size_t>(slot)]);
    if (can_fill) ++count;
    if (can_fill && only_one) break;
  }
  return count;
}

// Counts the kinds of food in stock that the avatar eats. With only_one, stops at the first one.
int CountFoods(const TribeInst& tribe, const AvatarInst& avatar, bool only_one) {
  // The row of the avatar in the table of products lists the types of food that the avatar eats.
  const ProductData* diet = DataBank().GetProductData(avatar.ProtoID);
  if (!diet) return 0;
  int count = 0;
  for (const int food_type : diet->ResourceIDs()) {
    for (const ProductData* food : DataBank().GetProductsByType(ProductType(food_type))) {
      const bool is_in_stock = food->ID > 0 && tribe.GetRemainProductStorage(food->ID) > 0;
      if (is_in_stock) ++count;
      if (is_in_stock && only_one) return 1;
    }
  }
  return count;
}

bool HasSkills(const AvatarInst* chief) { return chief && chief->Grade >= DataBank().MyCommonData().UnlockSkillGrade; }

}  // namespace

// --- the chief ---

int UIPromotionBtn::GetEquipEvolutionNums(bool only_one) const {
  const PromotionData* tab = DataBank().GetPromotionDataByTypeAndName(PromotionType::Hero, "PrefabUIHeroEquipEvo");
  if (!MyAvatarInst() || (tab && MyTribe()->Grade < tab->TribeGrade)) return 0;
  return CountHits(MyAvatarInst()->EquipInstList(), only_one,
                   [](EquipInst* each) { return each->CanEvolution(PayWith::Goods); });
}

int UIPromotionBtn::GetEquipUpgradeNums(bool only_one) const {
  if (!MyAvatarInst()) return 0;
  return CountHits(MyAvatarInst()->EquipInstList(), only_one,
                   [](EquipInst* each) { return each->CanUpgrade(PayWith::Goods); });
}

int UIPromotionBtn::GetSkillUpgradeNums(bool only_one) const {
  const AvatarInst* chief = MyAvatarInst();
  if (!HasSkills(chief)) return 0;
  return CountHits(chief->CurSkillIDs, only_one,
                   [chief](int id) { return id > 0 && chief->CheckSkillUpgradeValidate(id, PayWith::Goods); });
}

int UIPromotionBtn::GetSkillEvolutionNums(bool only_one) const {
  const AvatarInst* chief = MyAvatarInst();
  if (!HasSkills(chief)) return 0;
  return CountHits(chief->CurSkillIDs, only_one,
                   [chief](int id) { return id > 0 && chief->CheckSkillEvolutionValidate(id, PayWith::Goods); });
}

// Returns 1 if the chief is able to use skills, and has a free skill slot and a skill for it.
int UIPromotionBtn::GetCanAddSkill() const {
  constexpr int SkillSlots = 3;
  const AvatarInst* chief = MyAvatarInst();
  if (!HasSkills(chief) || CountHits(chief->CurSkillIDs, false, [](int id) { return id > 0; }) >= SkillSlots) return 0;
  return CountHits(chief->MySkillIDs, true, [chief](int id) { return id > 0 && !chief->CheckSkillInUse(id); });
}

int UIPromotionBtn::GetHorseBuyNums(bool only_one) const {
  const TribeInst& tribe = *MyTribe();
  return CountHits(DataBank().GetProductsByType(ProductType::Horse), only_one, [&tribe](const ProductData* horse) {
    return horse->ResourceNum1 > 0 && !tribe.ExistsHorse(horse->ID) && tribe.ValidStorage(horse->StorageInstList());
  });
}

// --- warriors and bosses ---

int UIPromotionBtn::GetAvatarUpgradeNums(AvatarType type, bool only_one) const {
  return CountHits(MyTribe()->RecruitedAvatars(type), only_one,
                   [](AvatarInst* each) { return each->CanUpgrade(PayWith::Goods); });
}

// Counts the avatars' empty item slots for which the tribe has the item. With only_one, counts at most one slot for
// each avatar.
int UIPromotionBtn::GetAvatarItemSlotValidNums(AvatarType type, bool only_one) const {
  const TribeInst& tribe = *MyTribe();
  int count = 0;
  for (const AvatarInst* avatar : tribe.RecruitedAvatars(type)) count += CountFillableSlots(tribe, *avatar, only_one);
  return count;
}

int UIPromotionBtn::GetAvatarEvolutionNums(AvatarType type, bool only_one) const {
  return CountHits(MyTribe()->RecruitedAvatars(type), only_one,
                   [](AvatarInst* each) { return each->CanEvolution(/*check_items=*/true, /*check_money=*/true); });
}

int UIPromotionBtn::GetAvatarUpStarNums(AvatarType type, bool only_one) const {
  return CountHits(MyTribe()->RecruitedAvatars(type), only_one, [](AvatarInst* each) { return each->CanPlusStar(); });
}

int UIPromotionBtn::GetAvatarFeedNums(AvatarType type, bool only_one) const {
  const TribeInst& tribe = *MyTribe();
  return CountHits(tribe.RecruitedAvatars(type), only_one, [&](const AvatarInst* avatar) {
    const bool is_tired = avatar->CurPower() < avatar->MaxPower();
    return is_tired ? CountFoods(tribe, *avatar, only_one) : 0;
  });
}

// Counts the avatars of that type that the tribe can recruit and pay for. With only_one, stops at the first.
int UIPromotionBtn::GetAvatarRecuitNums(AvatarType type, bool only_one) const {
  const TribeInst& tribe = *MyTribe();
  return CountHits(DataBank().AvatarDB, only_one, [&tribe, type](const auto& entry) {
    const auto& [id, kind] = entry;
    if (!kind.CanLord || kind.MyType() != type || tribe.FindAvatarInstByProtoID(id)) return false;
    const ProductData* price = DataBank().GetProductData(id);
    return price && tribe.ValidStorage(price->ResourceID1, price->ResourceNum1);
  });
}

int UIPromotionBtn::GetAvatarChores(AvatarType type) const {
  if (GetAvatarRecuitNums(type) || GetAvatarUpgradeNums(type)) return 1;
  const int items = type == AvatarType::Warrior ? GetAvatarItemSlotValidNums(type) : 0;  // only warriors have items
  if (items > 0) return items;
  return GetAvatarEvolutionNums(type) || GetAvatarUpStarNums(type);
}

// --- missions and orders ---

int UIPromotionBtn::GetMissionAchievedNums(MissionType type, bool only_one) const {
  return CountHits(MyTribe()->MissionInstList(), only_one, [type](const MissionInst* each) {
    return each->MyStep() == MissionStep::Achieve && each->MyData() && each->MyData()->MyType() == type;
  });
}

int UIPromotionBtn::GetMissionCanActionNums(MissionType type, bool only_one) const {
  if (!MissionManager::Instance) return 0;
  return CountHits(MissionManager::Instance->CurMissionList, only_one, [type](const Ref<MissionBase>& each) {
    return each->MyType() == type && each->IsOpen() && each->CanAction;
  });
}

int UIPromotionBtn::GetOrderAvailableNums(bool only_one) const {
  TribeInst* own = AccountInfo::MyTribe();
  if (!own || !OrderManager::Instance || own->GetRemainOrderCount() < 1) return 0;
  return CountHits(OrderManager::Instance->CurOrderList(), only_one, [own](const RecordPtr<OrderInst>& order) {
    return order->MyStatus() == OrderState::None && own->ValidStorage(order->Products());
  });
}
