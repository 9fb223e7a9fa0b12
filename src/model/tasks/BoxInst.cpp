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

// Converts the value of goods into another currency. The price is at least 1.
ProductStack PriceIn(int currency, const ProductStack& goods) {
  const int worth = WorthOf(currency);
  return {currency, worth > 0 ? std::max(ValueOf(goods) / worth, 1) : 1};
}

// Returns the price of goods in the market of a port. Advanced spirits and advanced items cost stars, other spirits
// cost obsidian, and everything else costs diamonds.
ProductStack PriceInPort(const ProductStack& goods) {
  const ProductData* row = goods.MyData();
  const bool is_advanced = row && row->BuildingGrade >= 10;
  const bool is_spirit = row && row->Type == ProductType::Spirit;
  const bool is_item = row && row->Type == ProductType::Item;
  if (is_advanced && (is_spirit || is_item)) return PriceIn(CommonManager::StarProductID, goods);
  if (is_spirit) return PriceIn(CommonManager::ObsidianProductID, goods);
  return {CommonManager::DiamondProductID, CommonManager::ConvertResourcesToDiamond(goods.ProtoID, goods.Count)};
}

// The price of a box in a market of the village: the value of its goods, less the discount.
ProductStack PriceInMarket(const BoxInst& box) {
  int value = 0;
  for (const ProductStack& goods : box.Products()) {
    value = AddSaturating(value, box.Discount > 0 ? MultiplyRoundingUp(ValueOf(goods), box.Discount) : ValueOf(goods));
  }
  const bool is_other_currency = box.MoneyID != CommonManager::MoneyProductID && DataBank().GetProductData(box.MoneyID);
  if (is_other_currency) value = CeilToInt(static_cast<float>(value) / static_cast<float>(WorthOf(box.MoneyID)));
  return {box.MoneyID, value};
}

bool IsShipSearch(const TaskInst* task) {
  const TaskData* row = task ? task->MyData() : nullptr;
  return row && row->EventTypeValue == TaskEventType::Discover;
}

}  // namespace

ProductStack BoxInst::PriceOfCargo(const ProductStacks& goods) {
  return {CommonManager::MoneyProductID, ValueOf(goods)};
}

// What the box costs the player (types Market, PortMarket and PortDiscover) or brings him (types PortCarrier and
// ThreeStar).
std::optional<ProductStacks> BoxInst::Prices() {
  constexpr float RateOfSearch = 0.3f, RateOfFirstSearch = 0.05f;
  if (!LocalDataManager::Instance().IsInitialized()) return std::nullopt;
  const BoxType type = MyType();
  if (type == BoxType::Market) {
    if (MoneyID == 0) MoneyID = CommonManager::DiamondProductID;  // an offer without a currency is sold for diamonds
    return ProductStacks{PriceInMarket(*this)};
  }
  const ProductStacks goods = Products();
  if (type == BoxType::PortMarket) return goods.empty() ? ProductStacks() : ProductStacks{PriceInPort(goods.front())};
  const TaskInst* task = MyTaskInst();
  const bool is_paid_in_money = task || type == BoxType::PortDiscover || type == BoxType::PortCarrier;
  if (!is_paid_in_money) return goods;
  int money = ValueOf(goods);
  if (IsShipSearch(task)) {  // sending a ship to search for goods costs only a part of their value
    const bool is_first_search = task->TotalFinishCount <= 0;
    money = MultiplyRoundingUp(money, is_first_search ? RateOfFirstSearch : RateOfSearch);
  }
  return ProductStacks{{CommonManager::MoneyProductID, money}};
}

// How long a ship searches for this box, in seconds. That depends on how much wood the box contains. The first search
// of a task is much shorter.
float BoxInst::GetTotalProductTime() const {
  constexpr float RateOfFirstSearch = 0.01f;
  const TaskInst* task = MyTaskInst();
  const bool is_first_search = IsShipSearch(task) && task->TotalFinishCount == 0;
  const float rate = is_first_search ? RateOfFirstSearch : CommonManager::MyCommonData().DiscoverTimeRate;
  for (const ProductStack& goods : Products()) {
    const ProductData* row = goods.MyData();
    const bool is_wood = row && row->Type == ProductType::Woods;
    if (is_wood) return rate * (row->ProduceTime * static_cast<float>(goods.Count));
  }
  return 0;
}

float BoxInst::RemainTime() const { return LifeTime > 0 ? LifeTime - CommonManager::CompareDateTime(CreateTime()) : 0; }
void BoxInst::SetRemainTime(float seconds) {
  if (LifeTime > 0) CreateTimeOA = CommonManager::SecondsFromNow(seconds - LifeTime);
}

// Lets the tribe pay with the goods that the box asks for. Returns false if the tribe cannot pay.
bool BoxInst::SubmitProducts(PayWith pay_with) {
  if (MyType() != BoxType::Pirate && MyType() != BoxType::PortCarrier && MyType() != BoxType::Market) return true;
  TribeInst* tribe = MyTribeInst();
  return tribe && tribe->Pay(Products(), pay_with, DiamondEventType::BoxSubmitProducts);
}

// Pays for the box. Despite its name, does not give the tribe the goods in the box: only the server does. An offer of a
// market then counts as sold; any other box is removed.
bool BoxInst::GetRewards(PayWith pay_with) {
  if (MyType() != BoxType::Market) {
    const bool is_paid = SubmitProducts(pay_with);  // also returns true if there is nothing to pay
    if (is_paid) BoxInfo::RemoveInst(*this, /*delete_db=*/true);
    return is_paid;
  }
  TribeInst* tribe = MyTribeInst();
  const std::optional<ProductStacks> prices = Prices();
  const bool is_sold = State == BoxState::Finish;
  if (is_sold || !tribe || !prices) return false;
  const bool is_paid = tribe->UseStorage(*prices, DiamondEventType::BoxSubmitProducts);
  return is_paid && ChangeState(BoxState::Finish);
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

// Whether other players can still help to fill the box. Removes the box if its task no longer exists.
bool BoxInst::CheckHelpMeBoxAvailible() {
  const bool belongs_to_event = MyType() == BoxType::IslandExplorer || MyType() == BoxType::PortCarrier;
  if (!belongs_to_event) return true;
  TaskInst* task = MyTaskInst();
  if (!task) {
    BoxInfo::RemoveInst(*this, /*delete_db=*/true);
    return false;
  }
  const TaskState event_state = task->CheckPortEventState();
  const bool has_event = event_state != TaskState::None;
  return event_state != TaskState::Achieved && has_event;
}

// Marks the box as waiting for help. If the tribe has to wait first, `use_diamond` lets it pay to skip the wait.
bool BoxInst::DoHelpMe(bool to_world, bool use_diamond) {
  TaskInst* task = MyTaskInst();
  TribeInst* tribe = MyTribeInst();
  if (!task || !tribe || task->CheckPortEventState() != TaskState::Running || State != BoxState::None) return false;
  const int requests = static_cast<int>(task->GetCurShareInstList().size());
  if (requests >= CommonManager::MyCommonData().MaxShareCarrier) return false;
  const float wait = to_world ? tribe->GetWorldShareRemainTime(ShareType::PortCarrier) : 0;
  if (wait > 0) {
    const bool is_skipped = use_diamond && tribe->SkipWait(wait, DiamondEventType::PortCarriorDoShare);
    if (!is_skipped) return false;
  }
  return ChangeState(BoxState::HelpMe);
}
