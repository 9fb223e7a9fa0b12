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

// Adds a box to the collection, or deletes it if its task or building does not exist. Returns true only if the box is
// new.
bool BoxInfo::UpdateInst(BoxInst& inst) {
  BaseInst* task_or_building = inst.SecondParent();  // the first parent of a record is its tribe
  const BindTargetType belongs_to = inst.MyBindType();
  const bool has_parent_id = belongs_to == BindTargetType::TaskInstID || belongs_to == BindTargetType::BuildingInstID;
  if (has_parent_id && !task_or_building) {
    inst.DeleteFromDB();
    return false;
  }
  const bool is_new = BaseInfo::UpdateInst(inst);
  if (is_new) return true;
  // The box was already known, but it may have moved to a new task or building.
  if (task_or_building) task_or_building->UpdateObjectRelations(inst);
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

// Creates a box that belongs to the task or building `owner_id`. If the box stands for enemies, `target_id` is the
// table row of their tribe.
BoxInst* BoxInfo::GenerateBoxInst(int tribe_inst_id, BoxType btype, int target_id, BindTargetType owner_type,
                                  int owner_id, const ProductStacks& products, float discount, int currency_id) {
  BoxInst* box = CreateNew(/*proto_id=*/0, tribe_inst_id);
  box->Type = btype;
  box->BindTargetTypeValue = owner_type;
  box->BindInstID = owner_id;
  box->BindTargetID = target_id;
  SplitStacks(products, box->ProductIDs, box->ProductNums);
  box->CreateTimeOA = CommonManager::CurDateTimeOA();
  box->MoneyID = currency_id;
  box->Discount = discount;
  box->UpdateToDB();
  UpdateInst(*box);
  return box;
}

namespace {

// Picks a random row. The larger a row's weight, the more likely it is picked. Returns null if all weights are 0.
template <class Row>
const Row* PickByWeight(const std::vector<Row>& rows, int Row::*weight, std::int64_t seed) {
  int total_weight = 0;
  for (const Row& row : rows) total_weight = AddSaturating(total_weight, std::max(row.*weight, 0));
  // Imagine the rows side by side, each as long as its weight. Finds the row at a random point.
  int distance = Random(seed).Next(0, total_weight);
  for (const Row& row : rows) {
    if (distance < row.*weight) return &row;
    distance -= std::max(row.*weight, 0);
  }
  return nullptr;
}

}  // namespace

// Creates a box for one offer of a store. The table lists several goods for each offer; one of them is picked at
// random.
BoxInst* BoxInfo::GenerateBoxByStoreGroupData(int tribe_inst_id, BoxType box_type, BindTargetType bind_type,
                                              int bind_id, const StoreData& cur_data, std::int64_t seed) {
  const auto* group = DataBank().StoreGroupDB.Find(cur_data.StoreGroupID);
  const StoreGroupData* goods = group ? PickByWeight(*group, &StoreGroupData::ResourceRate, seed) : nullptr;
  if (!goods) return nullptr;
  return GenerateBoxInst(tribe_inst_id, box_type, 0, bind_type, bind_id, {{goods->ResourceID, goods->ResourceNum}},
                         cur_data.Discount, cur_data.MoneyID);
}

// Creates the offers of a store: first those that are always offered, then random ones, until there are `max_count`.
// The same seed gives the same offers.
std::vector<BoxInst*> BoxInfo::GenerateBoxesByStoreData(int tribe_inst_id, StoreTypeEnum store_type, BoxType box_type,
                                                        BindTargetType bind_type, int bind_id, int max_count,
                                                        std::int64_t seed) {
  std::vector<BoxInst*> boxes;
  const auto* offers = DataBank().StoreDB.Find(store_type);
  if (!offers) return boxes;
  const auto add_box = [&](const StoreData& offer, std::int64_t seed_of_goods) {
    BoxInst* box = GenerateBoxByStoreGroupData(tribe_inst_id, box_type, bind_type, bind_id, offer, seed_of_goods);
    if (box) boxes.push_back(box);
  };
  std::int64_t next_seed = seed;  // each box gets a seed of its own, so that the boxes can differ
  for (const StoreData& offer : *offers) {
    const bool is_always_offered = offer.GroupRate < 0;
    if (is_always_offered) add_box(offer, next_seed++);
  }
  for (int i = static_cast<int>(boxes.size()); i < max_count; ++i) {
    const std::int64_t seed_of_offer = seed + i;
    // Picks one offer at random. Those that are always offered were added above. They are never picked here, because
    // their weight (GroupRate) is negative.
    const StoreData* offer = PickByWeight(*offers, &StoreData::GroupRate, seed_of_offer);
    // The goods in the offer are picked at random, too, with a seed that depends on the offer's ID.
    if (offer) add_box(*offer, /*seed_of_goods=*/offer->ID + 2 * seed_of_offer);
  }
  return boxes;
}

// Gives a tribe the reward for a box, such as the money that a merchant pays for the goods in it, and removes the box.
// Only for boxes whose Prices are a reward, and not what the player has to pay.
ProductStacks BoxInfo::GetRewardByBoxInst(int tribe_inst_id, int inst_id) {
  BoxInst* box = GetInst(inst_id);
  TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  if (!box || !tribe) return {};
  // ConvertStorageListToDict merges stacks of the same product.
  const ProductStacks rewards = CommonManager::ConvertStorageListToDict(box->Prices().value_or(ProductStacks()));
  tribe->AddStorage(rewards, DiamondEventType::BoxReward);
  OnBoxGetRewards(*box, tribe_inst_id);
  RemoveInst(*box, /*delete_db=*/true);
  return rewards;
}
