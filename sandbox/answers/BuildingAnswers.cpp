#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/buildings/BuildingPlan.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/OrderInst.h"
#include "sandbox/answers/TribeRequest.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/World.h"

namespace {

// Reads the id of a building from the request. Returns the building, or null if it does not belong to the player's
// tribe.
BuildingInst* ReadOwnBuilding(TribeRequest& request) { return request.OwnRecord<BuildingInst>(request.Read<int>()); }

// --- buildings ---

void GetBuilding(TribeRequest& request) { request.Reply(BuildingInfo::GetInst(request.Read<int>())); }

// The player buys a building. Its construction begins with a later request.
void CreateBuilding(TribeRequest& request) {
  const auto [tribe_id, building_id, pay_with] = request.Read<int, int, PayWith>();
  const BuildingPlan plan(request.Tribe, building_id);
  const bool is_paid =
      plan.IsAllowed() && request.Tribe.Pay(plan.Price, pay_with, DiamondEventType::BuildingStartBuild);
  if (!is_paid) return request.ReplyNone();
  int last_position = 0;
  for (const BuildingInst* each : request.Tribe.BuildingInstList())
    last_position = std::max(last_position, each->Position);
  BuildingInst* building =
      BuildingInfo::PlaceBuildingInst(request.Tribe.ID, building_id, last_position + 1,
                                      /*grade=*/1, BuildingInstState::PreBuild, /*permanent=*/true);
  constexpr int NoAvatar = 0, Unused = 0;
  request.Reply(building, NoAvatar);
  request.ReplyDiamonds();
  request.Reply(request.Tribe.ReturnDiamonds, Unused);  // diamonds that the player can claim back later
}

// Finishes an upgrade. Adds the building and the tribe's number of diamonds to the reply.
void FinishUpgrade(TribeRequest& request, BuildingInst& building) {
  building.Upgrade(true);
  request.Tribe.DoAddExp(TribeInfo::GetTribeExpByEventType(TribeExpEvent::UpgradeBuilding, building.Grade - 1));
  request.Reply(&building);
  request.ReplyDiamonds();
}

void UpgradeBuilding(TribeRequest& request) {
  BuildingInst* building = ReadOwnBuilding(request);
  const bool is_idle = building && building->MyState() == BuildingInstState::Idle;
  const bool is_paid = is_idle && building->StartUpgrade(PayWith::Goods);
  if (!request.ReplySuccess(is_paid)) return;
  FinishUpgrade(request, *building);
  request.Reply(0, 0, 0);  // values that the client does not read
}

// The price for an immediate upgrade: diamonds that replace the waiting time and all resources. This must be the price
// that the client shows (see BuildingInst::GetFastUpgradeDiamonds).
int DiamondsFor(const BuildingGradeGrowthData& grade) {
  int diamonds = CommonManager::ConvertTimeToDiamond(grade.NeedTime);
  for (const ProductStack& each : grade.NeedResources()) {
    diamonds += CommonManager::ConvertResourcesToDiamond(each.ProtoID, each.Count);
  }
  return diamonds;
}

// Upgrades a building at once. The player pays only diamonds, which replace the resources and the waiting time.
void UpgradeBuildingByDiamonds(TribeRequest& request) {
  BuildingInst* building = ReadOwnBuilding(request);
  const bool is_idle = building && building->MyState() == BuildingInstState::Idle;
  const bool can_upgrade = is_idle && building->CanUpgradeByHomeGrade();
  const BuildingGradeGrowthData* next_grade = can_upgrade ? building->NextGradeGrowthData() : nullptr;
  const bool is_paid =
      next_grade && request.Tribe.UseDiamond(DiamondsFor(*next_grade), DiamondEventType::BuildingFinishUpgrade);
  if (!request.ReplySuccess(is_paid)) return;
  FinishUpgrade(request, *building);
  request.Reply(request.Tribe.ReturnDiamonds);  // diamonds that the player can claim back later
}

// Refuses a request that this server does not support.
void ReplyNo(TribeRequest& request) {
  request.Packet.MoveReadOffsetEnd();  // otherwise the server would log the unread parameters as an error
  request.ReplySuccess(false);
}

void FinishBuild(TribeRequest& request, BuildingInst& site) {
  site.FinishBuild(true);
  request.Tribe.DoAddExp(TribeInfo::GetTribeExpByEventType(TribeExpEvent::CreateBuilding, 1));
}

// The player pays diamonds to end the construction of a building at once.
void FinishBuildByDiamonds(TribeRequest& request) {
  BuildingInst* building = ReadOwnBuilding(request);
  const bool is_under_construction = building && building->IsSite();
  const bool is_paid =
      is_under_construction && PayForWait(request.Tribe, building->RemainTime(), DiamondEventType::BuildingFinishBuild);
  if (!request.ReplySuccess(is_paid)) return;
  FinishBuild(request, *building);
  request.Reply(building);
  request.ReplyDiamonds();
  request.Reply(request.Tribe.ReturnDiamonds);  // diamonds that the player can claim back later
}

// Finishes a construction when the client reports that its time is over. Returns false if that is too early.
bool FinishBuildIfTimeIsOver(TribeRequest& request, BuildingInst& building) {
  constexpr float MaxClockDifference = 2;  // seconds between the clocks of client and server
  if (building.RemainTime() > MaxClockDifference) return false;
  const float seconds_to_build = BuildingPlan(request.Tribe, building.ProtoID).Seconds;
  FinishBuild(request, building);
  building.StartWorkTimeOA = building.CreateTime().AddSeconds(seconds_to_build).ToOA();
  building.TryProduceWithMine();  // adds what a mine has produced since StartWorkTimeOA
  return true;
}

// Moves a building to its next state. Returns false if that is not possible now.
bool TakeNextStep(TribeRequest& request, BuildingInst& building, BuildingInstState next) {
  switch (building.MyState()) {
    case BuildingInstState::Locked: {
      const bool may_unlock = building.MyData()->HomeGrade <= request.Tribe.Grade;
      return next == BuildingInstState::Idle && may_unlock && building.ChangeState(next);
    }
    case BuildingInstState::PreBuild:
      return next == BuildingInstState::InBuild && building.ChangeState(next);
    case BuildingInstState::InBuild:
      return next == BuildingInstState::Idle && FinishBuildIfTimeIsOver(request, building);
    default:
      // If the building already has the requested state, the request is successful.
      return building.MyState() == next;
  }
}

void ChangeState(TribeRequest& request) {
  BuildingInst* building = ReadOwnBuilding(request);
  const BuildingInstState next(request.Read<int>());
  request.ConfirmLocalChange(building && TakeNextStep(request, *building, next));
}

void SwapBuildings(TribeRequest& request) {
  BuildingInst* first = ReadOwnBuilding(request);
  BuildingInst* second = ReadOwnBuilding(request);
  request.ConfirmLocalChange(first && second);
  if (first && second) std::swap(first->Position, second->Position);
}

template <bool (BuildingInst::*Change)(int)>
void ChangeBuilding(TribeRequest& request) {
  BuildingInst* building = ReadOwnBuilding(request);
  const int id = request.Read<int>();
  if (request.ReplySuccess(building)) (building->*Change)(id);
}

// --- production ---

void MakeProduct(TribeRequest& request) { request.ReplySuccess(request.Tribe.MakeNewProduct(request.Read<int>())); }

// Makes a product without waiting time, which costs twice the ingredients.
void ProduceAtOnce(TribeRequest& request) {
  const auto [store_id, product_id] = request.Read<int, int>();
  const ProductData* product = DataBank().GetProductData(product_id);
  const ProductStacks ingredients = product ? product->StorageInstList() : ProductStacks();
  ProductStacks price = ingredients;
  price.insert(price.end(), ingredients.begin(), ingredients.end());
  const bool can_pay = request.Tribe.ValidStorage(price);
  const bool is_made = can_pay && request.Tribe.MakeNewProduct(product_id);  // takes the ingredients once
  const bool is_paid = is_made && request.Tribe.UseStorage(ingredients, DiamondEventType::MakeProduct);  // and again
  constexpr int Count = 1;
  request.Reply(is_paid, product_id, Count);
}

// Adds a product to the production queue of a factory, and starts to make it if the factory is idle.
void QueueProduct(TribeRequest& request) {
  BuildingInst* factory = ReadOwnBuilding(request);
  const auto [product_id, pay_with] = request.Read<int, PayWith>();
  const ProductData* product = DataBank().GetProductData(product_id);
  const bool can_make_product =
      factory && product && factory->MyData()->ProductType == product->Type && factory->Grade >= product->BuildingGrade;
  // Despite its name, InsertProductSlot only makes the tribe pay. The code below adds the product to the queue.
  const bool is_paid = can_make_product && factory->InsertProductSlot(product_id, pay_with);
  if (!request.ReplySuccess(is_paid)) return;  // writes the first value of the reply; the others follow at the end
  // The client has already subtracted the price in its own copy of the tribe.
  request.AssumeClientKnowsBalance();
  QueueInst& slot = CreateRecord<QueueInst>(request.Tribe.ID, product_id);
  slot.BuildingInstID = factory->ID;
  slot.Count = 1;
  QueueInfo::UpdateInst(slot);
  const bool is_started = factory->TryStartProduce(CommonManager::CurDateTimeOA());
  request.Reply(is_started, factory);
}

void UnqueueProduct(TribeRequest& request) {
  BuildingInst* factory = ReadOwnBuilding(request);
  const auto [queue_id, return_money] = request.Read<int, bool>();
  request.ConfirmLocalChange(factory && factory->ReduceItemInProduceQueue(queue_id, /*finish_produce=*/false));
}

// Moves the finished product at the front of the queue into the factory's storage, and returns the product's id. Then
// starts the next one.
int FinishFirstProduct(BuildingInst& factory) {
  constexpr int NoProduct = 0;
  QueueInst& slot = *factory.ProduceQueueList().front();
  const int product_id = slot.ProtoID;
  const double due = factory.StartWorkTime().AddSeconds(factory.GetProduceTime(product_id)).ToOA();
  slot.IsProducing = false;
  slot.MinusCount(1);
  factory.ChangeProductID(NoProduct);
  factory.AddStorage(product_id, 1, DiamondEventType::BuildingFinishProduce);
  // The next product begins when this one was due, or now if the player has paid to finish this one early.
  factory.TryStartProduce(std::min(due, CommonManager::CurDateTimeOA()));
  return product_id;
}

// Finishes products in a factory's queue: with `use_diamond` also those whose time is not over, with `only_first` at
// most one.
void FinishProduction(TribeRequest& request) {
  BuildingInst* factory = ReadOwnBuilding(request);
  const auto [use_diamond, only_first] = request.Read<bool, bool>();
  std::vector<int> finished;
  while (factory && factory->CurInProducingCount() > 0) {
    const float seconds_left = factory->RemainTime();
    bool is_ready = seconds_left <= 0;
    if (!is_ready && use_diamond)
      is_ready = PayForWait(request.Tribe, seconds_left, DiamondEventType::BuildingFinishProduce);
    if (!is_ready) break;
    finished.push_back(FinishFirstProduct(*factory));
    if (only_first) break;
  }
  if (!request.ReplySuccess(!finished.empty())) return;
  constexpr int CountOfEach = 1;
  request.Reply(static_cast<int>(finished.size()));
  for (const int product_id : finished) request.Reply(product_id, CountOfEach);
  request.Reply(factory);
  if (use_diamond) request.ReplyDiamonds();
}

void AddYieldOfMine(TribeRequest& request) {
  BuildingInst* mine = ReadOwnBuilding(request);
  // The client has computed the mine's yield by its own clock, which may differ from the server's.
  if (mine) request.AssumeClientMayDiffer(mine->ProductID);
  if (request.ReplySuccess(mine && mine->TryProduceWithMine() > 0)) request.Reply(mine->StartWorkTimeOA);
}

// --- goods ---

// Moves products from a building to the store of the tribe.
void GatherGoods(TribeRequest& request) {
  BuildingInst* building = ReadOwnBuilding(request);
  int gathered = 0;
  for (const ProductStack& goods : ReadProducts(request.Packet)) {
    request.AssumeClientMayDiffer(goods.ProtoID);
    if (building) gathered += building->GatherStorageToTribe(goods.ProtoID, goods.Count);
  }
  request.Reply(gathered, building ? building->RemainTime() : 0.f);
}

// Returns what the tribe gets for a product that it sells. A warrior can be sold, too: he leaves the tribe, which gets
// back his price.
ProductStack ProceedsOf(const TribeInst& tribe, int product_id, int count) {
  const AvatarInst* warrior = tribe.FindAvatarInstByProtoID(product_id);
  const std::optional<ProductStack> price_of_warrior = warrior ? tribe.GetAvatarRecycleProduct(*warrior) : std::nullopt;
  return price_of_warrior.value_or(tribe.GetProductSellPrice(product_id, count));
}

// Sells or buys a product, depending on the flag in the request. Warriors count as products and can be sold, too, but
// the tribe's chief cannot.
void SellOrBuy(TribeRequest& request) {
  const auto [product_id, count, is_buy] = request.Read<int, int, bool>();
  const ProductStacks received{is_buy ? ProductStack{product_id, count} : ProceedsOf(request.Tribe, product_id, count)};
  const AvatarInst* chief = request.Tribe.MasterAvatarInst();
  const bool is_chief = chief && chief->ProtoID == product_id;
  if (!request.ReplySuccess(count > 0 && !is_chief && request.Tribe.SellProduct(product_id, count, is_buy))) return;
  Grant(request.Tribe, received);
  request.Reply(received);
}

void GatherThrone(TribeRequest& request) {
  ThroneInst* throne = request.OwnRecord<ThroneInst>(request.Read<int>());
  const ProductStacks rewards = (throne ? throne->GatherRewards() : std::nullopt).value_or(ProductStacks());
  request.Reply(rewards);
  if (!rewards.empty()) request.Reply(throne->LastGatherTimeOA);
}

void RenewMarket(TribeRequest& request) {
  BuildingInst* market = ReadOwnBuilding(request);
  const auto [manual, use_diamond] = request.Read<bool, bool>();
  if (!request.ReplySuccess(market && market->TryRefreshMaketBoxes(manual, use_diamond))) return;
  RenewOffers(*market);
  request.Reply(market->BoxInstList());
}

// --- orders ---

// The player delivers the goods that somebody has ordered, and gets the reward. The filled order is removed. Then the
// tribe's warriors may place new orders.
void FillOrder(TribeRequest& request) {
  OrderInst* order = request.OwnRecord<OrderInst>(request.Read<int>());
  const auto [pay_with, combat_id] = request.Read<PayWith, int>();  // combat_id is always 0 and has no effect
  const bool is_open = order && order->MyStatus() == OrderState::None && request.Tribe.GetRemainOrderCount() > 0;
  const bool is_paid = is_open && request.Tribe.Pay(order->Products(), pay_with, DiamondEventType::OrderFinish);
  if (!request.ReplySuccess(is_paid)) return;
  std::optional<ProductStacks> rewards;
  order->FinishOrder(rewards);  // sets `rewards`, and gives them to the tribe, except for experience and warriors
  order->DeleteOrder(/*use_diamonds=*/false);
  GrantExpAndWarriors(request.Tribe, *rewards);
  PlaceOrdersOfWarriors(request.Tribe);
  request.Reply(*rewards);
}

void RejectOrder(TribeRequest& request) {
  OrderInst* order = request.OwnRecord<OrderInst>(request.Read<int>());
  const int state = request.Read<int>();
  request.ConfirmLocalChange(order && state == OrderState::Rejected && order->ChangeStatus(OrderState::Rejected));
}

void DeleteOrder(TribeRequest& request) {
  OrderInst* order = request.OwnRecord<OrderInst>(request.Read<int>());
  const bool use_diamonds = request.Read<bool>();
  // A missing order is no error: clients also delete filled orders, which FillOrder has already deleted.
  if (!request.ReplySuccess(!order || order->DeleteOrder(use_diamonds))) return;
  if (use_diamonds) request.ReplyDiamonds();
  PlaceOrdersOfWarriors(request.Tribe);
}

void TakePopularityReward(TribeRequest& request) {
  const auto [tribe_id, grade] = request.Read<int, int>();
  request.ConfirmLocalChange(!request.Tribe.GetPopGradeRewards(grade).empty());
  request.AssumeClientKnowsBalance();
}

}  // namespace

// Requests about buildings, goods and orders, each with the function that answers it.
std::span<const Answer> BuildingAnswers() {
  static const Answer answers[] = {
      {Id::EVENT_MGS_GET_BUILDINGINST_BY_INSTID, GetBuilding},
      {Id::EVENT_MGS_CREATE_BUILDINGINST, CreateBuilding},
      {Id::EVENT_MGS_FINISH_BUILDINGUPGRADING2, UpgradeBuilding},
      {Id::EVENT_MGS_DO_BUILDINGINST_UPGRADEBYDIAMOND, UpgradeBuildingByDiamonds},  // instead of resources
      {Id::EVENT_MGS_FINISH_BUILDINGIMMEDIATELY, FinishBuildByDiamonds},
      // This request finishes an upgrade early. On this server, upgrades take no time, so there is nothing to finish.
      {Id::EVENT_MGS_FINISH_BUILDINGUPGRADING, ReplyNo},
      {Id::EVENT_MGS_CHANGE_BUILDINGINSTSTATE, ChangeState},
      {Id::EVENT_MGS_EXCHANGE_BUILDINGPOSITION, SwapBuildings},
      {Id::EVENT_MGS_CHANGE_BUILDINGMAKEUP, ChangeBuilding<&BuildingInst::ChangeMakeup>},
      {Id::EVENT_MGS_CHANGE_BUILDINGINST_BINDFIGHTERID, ChangeBuilding<&BuildingInst::ChangeBindFighterID>},
      {Id::EVENT_MGS_CHANGE_BUILDINGINST_PRODUCTID, ChangeBuilding<&BuildingInst::ChangeProductID>},
      {Id::EVENT_MGS_MAKE_NEW_ITEM, MakeProduct},
      {Id::EVENT_MGS_FACKTROR, ProduceAtOnce},  // the name means "factory"
      {Id::EVENT_MGS_ADD_BUILDINGINST_PRODUCTSLOT, QueueProduct},
      {Id::EVENT_MGS_REMOVE_REDUCEITEMPRODUCEQUEUE, UnqueueProduct},
      {Id::EVENT_MGS_FINISH_BUILDINGINST_PRODUCE, FinishProduction},
      {Id::EVENT_MGS_TRY_BUILDINGINST_PRODUCEWITHMINE, AddYieldOfMine},
      {Id::EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE, GatherGoods},
      {Id::EVENT_MGS_RECYCLE_STORAGE, ReplyNo},  // the client has no button that sends this request
      {Id::EVENT_MGS_SELL_PRODUCT, SellOrBuy},
      {Id::EVENT_MGS_GATHER_THRONE_REWARDS, GatherThrone},
      {Id::EVENT_MGS_REFRESH_MARKET, RenewMarket},
      {Id::EVENT_MGS_FINISH_ORDERINST_ORDER, FillOrder, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_CHANGE_ORDERINST_BY_INSTID, RejectOrder},
      {Id::EVENT_MGS_REMOVE_ORDERINST_BY_INSTID, DeleteOrder},
      {Id::EVENT_MGS_GET_TRIBEINST_POPGRADEREWARDS, TakePopularityReward},
  };
  return answers;
}
