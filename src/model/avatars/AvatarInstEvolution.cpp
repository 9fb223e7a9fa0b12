#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/SkillRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

// Stars and evolutions. A warrior can only evolve if he has certain items in his slots. For other avatars, the items
// have to be in the tribe's stock.

// The table row of the avatar's next star. After the last star, the avatar is reborn and starts again with the first.
const RoleStarGrowthData* AvatarInst::NextStarData() const {
  return GetStarGrowthData(Stars == MaxStars ? 1 : AddSaturating(Stars, 1));
}

bool AvatarInst::CanPlusStar() const {
  const TribeInst* tribe = MyTribeInst();
  const RoleStarGrowthData* next = NextStarData();
  return tribe && next && tribe->ValidStorage(next->NeedResources());
}

// Gives the avatar its next star, and the skills that come with this star. The tribe pays for that, unless `skip` is
// set or the avatar is a preview.
bool AvatarInst::PlusStars(bool skip) {
  const RoleStarGrowthData* next = NextStarData();
  if (!next) return false;
  TribeInst* tribe = MyTribeInst();
  const bool is_preview = !tribe && !Permanent;
  if (!skip && !is_preview) {
    constexpr DiamondEventType Reason = DiamondEventType::AvatarPlusStars;
    const bool is_paid = tribe && tribe->UseStorage(next->NeedResources(), Reason);
    if (!is_paid) return false;
  }
  Stars = next->Stars;
  LearnSkillsOfStars();
  UpdateToDB();
  AvatarInfo::OnAvatarInstPlusStar(*this);
  return true;
}

// Learns the skills in the avatar's table row for which it has enough stars now.
void AvatarInst::LearnSkillsOfStars() {
  const AvatarData* row = MyData();
  if (!row) return;
  for (const int id : row->SkillIDs()) {
    const SkillData* skill = DataBank().GetSkillData(id);
    const bool extends_other_skill = skill && skill->ParentID > 0;  // stars do not unlock such skills
    if (!skill || extends_other_skill || skill->NeedStars > Stars) continue;
    AddSkill(id, {.PutsIntoSlot = true, .IgnoresHomeGrade = true});  // only the stars matter, no grades
  }
}

const RoleEvolutionData* AvatarInst::NextEvolutionData() const {
  const AvatarData* row = MyData();
  return row ? DataBank().GetRoleEvolutionData(row->EvolutionID, AddSaturating(Level, 1)) : nullptr;
}

// Moves an item from the tribe's stock into a slot. `items` says which item each slot needs.
bool AvatarInst::FillSlot(std::size_t slot, const ProductStacks& items) {
  if (slot >= std::min(items.size(), ProductIDs.size())) return false;
  const ProductStack& item = items[slot];
  const ProductData* product = item.MyData();
  TribeInst* tribe = MyTribeInst();
  const bool is_filled = ProductIDs[slot] > 0;
  if (is_filled || !product || Grade < product->AvatarGrade || !tribe) return false;
  if (!tribe->UseStorage(item, DiamondEventType::AvatarUseProduct)) return false;
  ProductIDs[slot] = item.ProtoID;
  return true;
}

// Puts `items`, which the warrior needs for his next evolution, into his slots. Returns how many slots were filled.
int AvatarInst::FillAllSlots(const ProductStacks& items) {
  int filled = 0;
  for (std::size_t slot = 0; slot < items.size(); ++slot) {
    if (FillSlot(slot, items)) ++filled;
  }
  return filled;
}

// Puts the items that the warrior needs for his next evolution into one slot, or into all slots (AllSlots). Returns how
// many slots were filled.
int AvatarInst::UseProductInSlot(int slot, int product_id) {
  if (ProductIDs.size() < SlotCount) ProductIDs.resize(SlotCount);
  const RoleEvolutionData* next = NextEvolutionData();
  if (Type != AvatarType::Warrior || !next) return 0;

  int filled = 0;
  if (slot == AllSlots && product_id == 0) {
    filled = FillAllSlots(next->NeedResources());
  } else if (slot >= 0 && product_id > 0) {
    filled = FillSlot(static_cast<std::size_t>(slot), next->NeedResources()) ? 1 : 0;
  }
  if (filled == 0) return 0;

  Convert1stTo2ndAttribs();  // updates the warrior's fighting values, which the items in his slots raise
  UpdateToDB();
  AvatarInfo::OnAvatarUseProductInSlot(*this, slot, product_id);
  return filled;
}

// Whether the tribe has an item for one of the warrior's empty slots.
bool AvatarInst::CanUseItem() const {
  const TribeInst* tribe = MyTribeInst();
  const RoleEvolutionData* next = NextEvolutionData();
  if (Type != AvatarType::Warrior || !tribe || !next) return false;
  const ProductStacks& items = next->NeedResources();  // the item that each slot needs
  for (std::size_t slot = 0; slot < items.size(); ++slot) {
    const bool is_empty = GetProductCountByIndex(static_cast<int>(slot)) <= 0;
    if (is_empty && tribe->ValidStorage(items[slot])) return true;
  }
  return false;
}

int AvatarInst::GetProductCountByIndex(int idx) const {
  return idx >= 0 && static_cast<std::size_t>(idx) < ProductIDs.size() ? ProductIDs[static_cast<std::size_t>(idx)] : 0;
}

int AvatarInst::GetProductHasCount() const {
  return static_cast<int>(std::ranges::count_if(ProductIDs, [](int id) { return id > 0; }));
}

// Whether the avatar can evolve. A warrior needs certain items in his slots. Other avatars need them in the tribe's
// stock.
bool AvatarInst::CanEvolution(bool check_items, bool check_money) const {
  const RoleEvolutionData* next = NextEvolutionData();
  if (!next) return false;
  const TribeInst* tribe = MyTribeInst();
  if (check_money && next->Money > 0) {
    const bool has_money = tribe && tribe->ValidMoney(next->Money);
    if (!has_money) return false;
  }
  if (!check_items) return true;
  if (Type == AvatarType::Warrior) return AreSlotsFilled(next->NeedResources());
  return tribe && tribe->ValidStorage(next->NeedResources());
}

// Whether each slot contains the item that belongs there.
bool AvatarInst::AreSlotsFilled(const ProductStacks& items) const {
  if (items.size() > ProductIDs.size()) return false;
  for (std::size_t slot = 0; slot < items.size(); ++slot) {
    if (ProductIDs[slot] != items[slot].ProtoID) return false;
  }
  return true;
}

// Pays the money for an evolution and starts it. If the evolution takes no time, also completes it. The items in a
// warrior's slots are used up at the end, by Evolution().
bool AvatarInst::StartEvolution(PayWith pay_with) {
  const RoleEvolutionData* next = NextEvolutionData();
  if (!next || IsEvoluting) return false;
  const bool must_have_all_money = pay_with == PayWith::Goods;  // otherwise the tribe pays diamonds for missing money
  if (!CanEvolution(/*check_items=*/true, /*check_money=*/must_have_all_money)) return false;
  // Fails before the payment if the table has no row for the kind of avatar that this one would become.
  if (next->NextRoleID > 0 && !DataBank().AvatarDB.Find(next->NextRoleID)) return false;
  TribeInst* tribe = MyTribeInst();
  // An avatar that exists only for a preview or a battle (Permanent is false) pays nothing.
  if (Permanent && tribe && next->Money > 0) {
    const ProductStack price{CommonManager::MoneyProductID, next->Money};
    if (!tribe->Pay({price}, pay_with, DiamondEventType::AvatarEvolution)) return false;
  }
  const bool takes_time = next->NeedTime > 0;
  if (!takes_time) return Evolution();
  IsEvoluting = true;
  StartEvoTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  AvatarInfo::OnAvatarInstStartEvolution(*this);
  return true;
}

// Completes the evolution. This may turn the avatar into another kind of avatar, and may raise its grade.
bool AvatarInst::Evolution() {
  const RoleEvolutionData* next = NextEvolutionData();
  if (!next) return false;
  if (Type == AvatarType::Warrior) ProductIDs.assign(SlotCount, 0);  // the items in the slots are used up
  const int old_proto_id = ProtoID;
  const AvatarData* new_kind = next->NextRoleID > 0 ? DataBank().AvatarDB.Find(next->NextRoleID) : nullptr;
  if (new_kind) {
    ProtoID = next->NextRoleID;
    Grade = std::max(Grade, new_kind->Grade);
  }
  RaiseTo(next->AutoGrade);  // the lowest grade that the avatar can have after this evolution
  Level = next->Level;       // how often the avatar has evolved
  Convert1stTo2ndAttribs();  // updates the avatar's fighting values
  if (Permanent) AvatarInfo::OnAvatarInstEvolution(*this, old_proto_id, ProtoID);  // no event for previews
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
