#include "model/tasks/BoxInst.h"

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Number.h"

TaskInst* BoxInst::MyTaskInst() const {
  return MyBindType() == BindTargetType::TaskInstID ? TaskInfo::GetInst(BindInstID) : nullptr;
}
BuildingInst* BoxInst::MyBuildingInst() const {
  return MyBindType() == BindTargetType::BuildingInstID ? BuildingInfo::GetInst(BindInstID) : nullptr;
}
BaseInst* BoxInst::SecondParent() const {
  if (TaskInst* task = MyTaskInst()) return task;
  return MyBuildingInst();
}
TribeInst* BoxInst::FinishTribeInst() const { return TribeInfo::GetInst(FinishTribeInstID); }
ProductStacks BoxInst::Products() const { return MakeStacks(ProductIDs, ProductNums); }

namespace {

int ValueOf(const ProductStack& stack) {
  const ProductData* row = stack.MyData();
  return row ? MultiplySaturating(row->Money, stack.Count) : 0;
}

int ValueOf(const ProductStacks& stacks) {
  int value = 0;
  for (const ProductStack& stack : stacks) value = AddSaturating(value, ValueOf(stack));
  return value;
}

int MultiplyRoundingUp(int value, float rate) { return CeilToInt(static_cast<float>(value) * rate); }

// The value of one unit of a product, in money.
int WorthOf(int product_id) {
  const ProductData* row = DataBank().GetProductData(product_id);
  return row ? row->Money : 0;
}

// The market of a port sells valuable spirits and items for stars, other spirits for obsidian, and everything else for
// diamonds.
ProductStack PriceInPort(const ProductStack& goods) {
  const ProductData* row = goods.MyData();
  const bool is_spirit = row && row->Type == ProductType::Spirit;
  const bool is_valuable = row && row->BuildingGrade > 9 && (is_spirit || row->Type == ProductType::Item);
  if (!is_valuable && !is_spirit) {
    return {CommonManager::DiamondProductID, CommonManager::ConvertResourcesToDiamond(goods.ProtoID, goods.Count)};
  }
  const int currency = is_valuable ? CommonManager::StarProductID : CommonManager::ObsidianProductID;
  const int worth = WorthOf(currency);
  return {currency, worth > 0 ? std::max(ValueOf(goods) / worth, 1) : 1};
}

// The price of a box in a market of the village: the value of its goods in money, less the discount, converted into the
// currency of the box.
ProductStack PriceInMarket(const BoxInst& box) {
  int value = 0;
  for (const ProductStack& goods : box.Products()) {
    value = AddSaturating(value, box.Discount > 0 ? MultiplyRoundingUp(ValueOf(goods), box.Discount) : ValueOf(goods));
  }
  const bool is_other_currency = box.MoneyID != CommonManager::MoneyProductID && DataBank().GetProductData(box.MoneyID);
  if (is_other_currency) value = CeilToInt(static_cast<float>(value) / static_cast<float>(WorthOf(box.MoneyID)));
  return {box.MoneyID, value};
}

bool IsDiscovery(const TaskInst* task) {
  const TaskData* row = task ? task->MyData() : nullptr;
  return row && row->EventTypeValue == TaskEventType::Discover;
}

}  // namespace

ProductStack BoxInst::PriceOfCargo(const ProductStacks& goods) {
  return {CommonManager::MoneyProductID, ValueOf(goods)};
}

// What a box costs. Offers of markets have prices of their own. Merchants' boxes and the other boxes of tasks cost the
// value of their goods in money, or a small part of it if a ship has to search for them. All other boxes cost the goods
// that they contain.
std::optional<ProductStacks> BoxInst::Prices() {
  if (!LocalDataManager::Instance().IsInitialized()) return std::nullopt;
  const ProductStacks products = Products();
  const TaskInst* task = MyTaskInst();
  switch (MyType()) {
    case BoxType::PortMarket:
      return products.empty() ? ProductStacks() : ProductStacks{PriceInPort(products.front())};
    case BoxType::Market:
      if (MoneyID == 0) MoneyID = CommonManager::DiamondProductID;
      return ProductStacks{PriceInMarket(*this)};
    case BoxType::PortDiscover:
    case BoxType::PortCarrier:
      break;
    default:
      if (!task) return products;
      break;
  }
  int value = ValueOf(products);
  // A box for which a ship has to search costs 30 % of its value. For the first search of the task, it costs 5 %.
  if (IsDiscovery(task)) value = MultiplyRoundingUp(value, task->TotalFinishCount > 0 ? 0.3f : 0.05f);
  return ProductStacks{{CommonManager::MoneyProductID, value}};
}

// How long a ship searches for this box, in seconds. That depends on how much wood the box contains. The first search
// of a task is much shorter.
float BoxInst::GetTotalProductTime() const {
  const TaskInst* task = MyTaskInst();
  const bool is_first = IsDiscovery(task) && task->TotalFinishCount == 0;
  const float rate = is_first ? 0.01f : CommonManager::MyCommonData().DiscoverTimeRate;
  for (const ProductStack& goods : Products()) {
    const ProductData* row = goods.MyData();
    if (row && row->Type == ProductType::Woods) return rate * (row->ProduceTime * static_cast<float>(goods.Count));
  }
  return 0;
}

float BoxInst::RemainTime() const { return LifeTime > 0 ? LifeTime - CommonManager::CompareDateTime(CreateTime()) : 0; }
void BoxInst::SetRemainTime(float seconds) {
  if (LifeTime > 0) CreateTimeOA = CommonManager::SecondsFromNow(seconds - LifeTime);
}

// Pays the goods that pirates, merchants and markets want for a box. All other boxes are free.
bool BoxInst::SubmitProducts(PayWith pay_with) {
  if (MyType() != BoxType::Pirate && MyType() != BoxType::PortCarrier && MyType() != BoxType::Market) return true;
  TribeInst* tribe = MyTribeInst();
  return tribe && tribe->Pay(Products(), pay_with, DiamondEventType::BoxSubmitProducts);
}

// Takes a box, and pays for it if it has a price. An offer of a market stays in the collection, marked as sold. All
// other boxes are removed.
bool BoxInst::GetRewards(PayWith pay_with) {
  if (MyType() != BoxType::Market) {
    if (!SubmitProducts(pay_with)) return false;
    BoxInfo::RemoveInst(*this, /*delete_db=*/true);
    return true;
  }
  TribeInst* tribe = MyTribeInst();
  const std::optional<ProductStacks> prices = Prices();
  if (State == BoxState::Finish || !tribe || !prices) return false;
  return tribe->UseStorage(*prices, DiamondEventType::BoxSubmitProducts) && ChangeState(BoxState::Finish);
}

bool BoxInst::ChangeState(BoxState new_state) {
  if (State == new_state) return false;
  State = new_state;
  UpdateToDB();
  return true;
}

bool BoxInst::SetRootPosition(int position) {
  Position = position;
  UpdateToDB();
  return true;
}

void BoxInst::ChangeFinishTribe(int tribe_inst_id) {
  FinishTribeInstID = tribe_inst_id;
  UpdateToDB();
}

// Whether other players can still help with the box. Removes the box if its task no longer exists.
bool BoxInst::CheckHelpMeBoxAvailible() {
  if (MyType() != BoxType::IslandExplorer && MyType() != BoxType::PortCarrier) return true;
  TaskInst* task = MyTaskInst();
  if (!task) {
    BoxInfo::RemoveInst(*this, /*delete_db=*/true);
    return false;
  }
  const TaskState state = task->CheckPortEventState();
  return state != TaskState::Achieved && state != TaskState::None;
}

// Marks the box as one that other players are asked to fill. Returns false if the tribe already has too many such
// requests. If the tribe has to wait before it may ask all players (`to_world`), `use_diamond` skips the wait.
bool BoxInst::DoHelpMe(bool to_world, bool use_diamond) {
  TaskInst* task = MyTaskInst();
  TribeInst* tribe = MyTribeInst();
  if (!task || !tribe || task->CheckPortEventState() != TaskState::Running || State != BoxState::None) return false;
  const int shares = static_cast<int>(task->GetCurShareInstList().size());
  if (shares >= CommonManager::MyCommonData().MaxShareCarrier) return false;
  const float wait = to_world ? tribe->GetWorldShareRemainTime(ShareType::PortCarrier) : 0;
  if (wait > 0 && !(use_diamond && tribe->SkipWait(wait, DiamondEventType::PortCarriorDoShare))) {
    return false;
  }
  return ChangeState(BoxState::HelpMe);
}
