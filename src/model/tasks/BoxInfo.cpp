#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/StoreRows.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Number.h"
#include "platform/base/Random.h"

// Adds a box to the collection. Refuses and deletes a box that belongs to a task or building that does not exist.
bool BoxInfo::UpdateInst(BoxInst& inst) {
  BaseInst* parent = inst.SecondParent();
  const BindTargetType bound_to = inst.MyBindType();
  const bool is_bound = bound_to == BindTargetType::TaskInstID || bound_to == BindTargetType::BuildingInstID;
  if (is_bound && !parent) {
    inst.DeleteFromDB();
    return false;
  }
  if (BaseInfo::UpdateInst(inst)) return true;
  // The box is already in the collection, but it may belong to another task or building now.
  if (parent) parent->UpdateObjectRelations(inst);
  return false;
}

// Removes a box, and the request for help with this box.
bool BoxInfo::RemoveInst(BoxInst& inst, bool delete_db) {
  if (inst.MyType() == BoxType::PortCarrier) {
    if (ShareInst* share = ShareInfo::GetInst(inst.BindTargetID)) ShareInfo::RemoveInst(*share, delete_db);
  }
  if (BaseInst* parent = inst.SecondParent()) parent->RemoveObjectRelations(inst, delete_db);
  OnBoxInstRemove(inst);
  return BaseInfo::RemoveInst(inst, delete_db);
}

// Creates a box that belongs to a task or a building (`bind_inst_id`).
BoxInst* BoxInfo::GenerateBoxInst(int tribe_inst_id, BoxType btype, int target_id, BindTargetType bindtype,
                                  int bind_inst_id, const ProductStacks& products, float discount, int moneyid) {
  BoxInst* box = CreateNew(0, tribe_inst_id);
  box->Type = btype;
  box->BindTargetTypeValue = bindtype;
  box->BindTargetID = target_id;
  box->BindInstID = bind_inst_id;
  SplitStacks(products, box->ProductIDs, box->ProductNums);
  box->CreateTimeOA = CommonManager::CurDateTimeOA();
  box->MoneyID = moneyid;
  box->Discount = discount;
  box->UpdateToDB();
  UpdateInst(*box);
  return box;
}

namespace {

// Draws a random row. The larger a row's weight, the more likely it is drawn. Returns null if all weights are 0.
template <class Row>
const Row* Draw(const std::vector<Row>& rows, int Row::*weight, std::int64_t seed) {
  int total = 0;
  for (const Row& row : rows) total = AddSaturating(total, std::max(row.*weight, 0));
  int drawn = Random(seed).Next(0, total);
  for (const Row& row : rows) {
    if (drawn < row.*weight) return &row;
    drawn -= std::max(row.*weight, 0);
  }
  return nullptr;
}

}  // namespace

// Creates a box for one offer of a store. The table lists several goods for each offer; one of them is drawn.
BoxInst* BoxInfo::GenerateBoxByStoreGroupData(int tribe_inst_id, BoxType box_type, BindTargetType bind_type,
                                              int bind_id, const StoreData& cur_data, std::int64_t seed) {
  const auto* group = DataBank().StoreGroupDB.Find(cur_data.StoreGroupID);
  const StoreGroupData* goods = group ? Draw(*group, &StoreGroupData::ResourceRate, seed) : nullptr;
  if (!goods) return nullptr;
  return GenerateBoxInst(tribe_inst_id, box_type, 0, bind_type, bind_id, {{goods->ResourceID, goods->ResourceNum}},
                         cur_data.Discount, cur_data.MoneyID);
}

// Creates the offers of a store: first those that are always offered (GroupRate below 0), then random ones up to
// `max_count`. The same seed gives the same offers.
std::vector<BoxInst*> BoxInfo::GenerateBoxesByStoreData(int tribe_inst_id, StoreTypeEnum store_type, BoxType box_type,
                                                        BindTargetType bind_type, int bind_id, int max_count,
                                                        std::int64_t seed) {
  std::vector<BoxInst*> boxes;
  const auto* offers = DataBank().StoreDB.Find(store_type);
  if (!offers) return boxes;
  const auto add = [&](const StoreData& offer, std::int64_t seed_of_goods) {
    BoxInst* box = GenerateBoxByStoreGroupData(tribe_inst_id, box_type, bind_type, bind_id, offer, seed_of_goods);
    if (box) boxes.push_back(box);
  };
  // Each draw below has a seed of its own, so that the boxes differ.
  std::int64_t always_offered = 0;
  for (const StoreData& offer : *offers) {
    if (offer.GroupRate < 0) add(offer, seed + always_offered++);
  }
  for (int i = static_cast<int>(boxes.size()); i < max_count; ++i) {
    const StoreData* offer = Draw(*offers, &StoreData::GroupRate, seed + i);
    if (offer) add(*offer, offer->ID + 2 * (seed + i));
  }
  return boxes;
}

// Pays a tribe the price of a box, as a merchant does, and removes the box.
ProductStacks BoxInfo::GetRewardByBoxInst(int tribe_inst_id, int inst_id) {
  BoxInst* box = GetInst(inst_id);
  TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  if (!box || !tribe) return {};
  const ProductStacks rewards = CommonManager::ConvertStorageListToDict(box->Prices().value_or(ProductStacks()));
  tribe->AddStorage(rewards, DiamondEventType::BoxReward);
  OnBoxGetRewards(*box, tribe_inst_id);
  RemoveInst(*box, /*delete_db=*/true);
  return rewards;
}
