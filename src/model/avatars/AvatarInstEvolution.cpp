#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/SkillRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

// Stars and evolutions. The items for the evolution of a warrior have to be put into slots first. Other avatars need
// their items in the tribe's stock.

// The table row of the avatar's next star. After the last star, the avatar is reborn and starts again with the first.
const RoleStarGrowthData* AvatarInst::NextStarData() const {
  return GetStarGrowthData(Stars == MaxStars ? 1 : AddSaturating(Stars, 1));
}

bool AvatarInst::CanPlusStar() const {
  const TribeInst* tribe = MyTribeInst();
  const RoleStarGrowthData* next = NextStarData();
  return tribe && next && tribe->ValidStorage(next->NeedResources());
}

// Gives the avatar its next star, and the skills that come with this star. With `skip`, the tribe pays nothing.
bool AvatarInst::PlusStars(bool skip) {
  const RoleStarGrowthData* next = NextStarData();
  if (!next) return false;
  TribeInst* tribe = MyTribeInst();
  const bool has_price = !skip && (tribe || Permanent);  // avatars of previews, which have no tribe, pay nothing
  if (has_price) {
    constexpr DiamondEventType Reason = DiamondEventType::AvatarPlusStars;
    if (!tribe || !tribe->UseStorage(next->NeedResources(), Reason)) return false;
  }
  Stars = next->Stars;
  if (const AvatarData* row = MyData()) {
    // Skills that extend another skill (ParentID) are not learnt in this way.
    for (const int id : row->SkillIDs()) {
      const SkillData* skill = DataBank().GetSkillData(id);
      if (skill && skill->ParentID <= 0 && skill->NeedStars <= Stars)
        AddSkill(id, {.Equips = true, .IgnoresGrade = true});
    }
  }
  UpdateToDB();
  AvatarInfo::OnAvatarInstPlusStar(*this);
  return true;
}

const RoleEvolutionData* AvatarInst::NextEvolutionData() const {
  const AvatarData* row = MyData();
  return row ? DataBank().GetRoleEvolutionData(row->EvolutionID, AddSaturating(Level, 1)) : nullptr;
}

// Takes an item from the tribe's stock and puts it into a slot, if the slot is empty and the avatar's grade is high
// enough for the item.
bool AvatarInst::PlaceItem(const ProductStack& item, int& slot) {
  const ProductData* product = item.MyData();
  TribeInst* tribe = MyTribeInst();
  if (slot > 0 || !product || Grade < product->AvatarGrade || !tribe) return false;
  if (!tribe->UseStorage(item, DiamondEventType::AvatarUseProduct)) return false;
  slot = item.ProtoID;
  return true;
}

// Puts items from the tribe's stock into the slots that a warrior has to fill before an evolution: into one slot, or
// with AllSlots into as many as possible. Returns how many slots were filled.
int AvatarInst::UseProductInSlot(int slot, int product_id) {
  if (ProductIDs.size() < SlotCount) ProductIDs.resize(SlotCount);
  const RoleEvolutionData* next = NextEvolutionData();
  if (Type != AvatarType::Warrior || !next) return 0;

  const ProductStacks& items = next->NeedResources();
  const std::size_t count = std::min(items.size(), ProductIDs.size());
  int placed = 0;
  if (slot >= 0 && product_id > 0) {
    const auto index = static_cast<std::size_t>(slot);
    placed = index < count && PlaceItem(items[index], ProductIDs[index]);
  } else if (slot == AllSlots && product_id == 0) {
    for (std::size_t i = 0; i < count; ++i) placed += PlaceItem(items[i], ProductIDs[i]);
  }
  if (placed == 0) return 0;

  Convert1stTo2ndAttribs();
  UpdateToDB();
  AvatarInfo::OnAvatarUseProductInSlot(*this, slot, product_id);
  return placed;
}

// Whether the tribe has an item for one of the warrior's empty slots.
bool AvatarInst::CanUseItem() const {
  const TribeInst* tribe = MyTribeInst();
  const RoleEvolutionData* next = NextEvolutionData();
  if (Type != AvatarType::Warrior || !tribe || !next) return false;
  const ProductStacks& items = next->NeedResources();
  for (std::size_t i = 0; i < items.size(); ++i) {
    if (GetProductCountByIndex(static_cast<int>(i)) <= 0 && tribe->ValidStorage(items[i])) return true;
  }
  return false;
}

int AvatarInst::GetProductCountByIndex(int idx) const {
  return idx >= 0 && static_cast<std::size_t>(idx) < ProductIDs.size() ? ProductIDs[static_cast<std::size_t>(idx)] : 0;
}

int AvatarInst::GetProductHasCount() const {
  return static_cast<int>(std::ranges::count_if(ProductIDs, [](int id) { return id > 0; }));
}

// Whether the avatar can evolve. With `check_items`, a warrior needs the right items in its slots, and the tribe of any
// other avatar needs the items in its stock. With `check_money`, the tribe needs the money, too.
bool AvatarInst::CanEvolution(bool check_items, bool check_money) const {
  const RoleEvolutionData* next = NextEvolutionData();
  if (!next) return false;
  const TribeInst* tribe = MyTribeInst();
  if (check_money && next->Money > 0 && !(tribe && tribe->ValidMoney(next->Money))) return false;
  if (!check_items) return true;
  const ProductStacks& items = next->NeedResources();
  if (Type != AvatarType::Warrior) return tribe && tribe->ValidStorage(items);
  return items.size() <= ProductIDs.size() &&
         std::equal(items.begin(), items.end(), ProductIDs.begin(),
                    [](const ProductStack& item, int placed) { return item.ProtoID == placed; });
}

// Pays the money that an evolution costs, and starts the evolution. If the evolution takes no time, also completes it.
bool AvatarInst::StartEvolution(PayWith pay_with) {
  const RoleEvolutionData* next = NextEvolutionData();
  if (!next || IsEvoluting || !CanEvolution(/*check_items=*/true, /*check_money=*/pay_with == PayWith::Goods))
    return false;
  // Refuses before the payment if the table has no row for the kind into which the avatar would turn.
  if (next->NextRoleID > 0 && !DataBank().AvatarDB.Find(next->NextRoleID)) return false;
  TribeInst* tribe = MyTribeInst();
  if (Permanent && tribe && next->Money > 0) {
    const ProductStack price{CommonManager::MoneyProductID, next->Money};
    if (!tribe->Pay({price}, pay_with, DiamondEventType::AvatarEvolution)) return false;
  }
  if (!(next->NeedTime > 0)) return Evolution();
  IsEvoluting = true;
  StartEvoTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  AvatarInfo::OnAvatarInstStartEvolution(*this);
  return true;
}

// Completes the evolution. This may turn the avatar into another kind of avatar, with a higher grade.
bool AvatarInst::Evolution() {
  const RoleEvolutionData* next = NextEvolutionData();
  if (!next) return false;
  if (Type == AvatarType::Warrior) ProductIDs.assign(SlotCount, 0);
  const int old_proto_id = ProtoID;
  const AvatarData* new_kind = next->NextRoleID > 0 ? DataBank().AvatarDB.Find(next->NextRoleID) : nullptr;
  if (new_kind) {
    ProtoID = next->NextRoleID;
    Grade = std::max(Grade, new_kind->Grade);
  }
  RaiseTo(next->AutoGrade);
  Level = std::max(Level, next->Level);
  Convert1stTo2ndAttribs();
  if (Permanent) AvatarInfo::OnAvatarInstEvolution(*this, old_proto_id, ProtoID);
  UpdateToDB();
  return true;
}

bool AvatarInst::FinishEvolution() {
  const bool has_evolved = Evolution();
  IsEvoluting = false;
  return has_evolved;
}

bool AvatarInst::CancelEvoluting() {
  if (!IsEvoluting) return true;
  IsEvoluting = false;
  UpdateToDB();
  return true;
}
