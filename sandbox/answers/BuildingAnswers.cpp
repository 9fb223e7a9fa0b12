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
#include "sandbox/answers/Visit.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/World.h"

namespace {

// The building that the request names first; null for another tribe's.
BuildingInst* AskedBuilding(Visit& visit) { return visit.Own<BuildingInst>(visit.Request.ReadInt32()); }

// --- building, upgrading and changing ---

void GetBuilding(Visit& visit) { visit.Reply(BuildingInfo::GetInst(visit.Request.ReadInt32())); }

// It stands behind all others until its player has placed it.
void CreateBuilding(Visit& visit) {
  const auto [tribe_id, building_id, use_res] = visit.Request.Read<int, int, bool>();
  const BuildingPlan plan(visit.Tribe, building_id);
  if (!plan.IsAllowed() ||
      !visit.Tribe.Pay(plan.Price, use_res, DiamondEventType::BuildingStartBuild, building_id, plan.Owned)) {
    return visit.Reply(0);
  }
  int last = 0;
  visit.Tribe.ForEachChild<BuildingInst>([&last](const BuildingInst& each) { last = std::max(last, each.Position); });
  BuildingInst* building =
      BuildingInfo::PlaceBuildingInst(visit.Tribe.ID, building_id, last + 1, 1, BuildingInstState::PreBuild, true);
  constexpr int NoAvatar = 0, Unused = 0;
  visit.Reply(building, NoAvatar);
  visit.ReplyDiamonds();
  visit.Reply(visit.Tribe.ReturnDiamonds, Unused);
}

void RaiseBuilding(Visit& visit, BuildingInst& building) {
  building.Upgrade(true);
  visit.Tribe.DoAddExp(TribeInfo::GetTribeExpByEventType(TribeExpEvent::UpgradeBuilding, building.Grade - 1));
  visit.Reply(&building);
  visit.ReplyDiamonds();
}

void UpgradeBuilding(Visit& visit) {
  BuildingInst* building = AskedBuilding(visit);
  if (!visit.Say(building && building->MyState() == BuildingInstState::Idle && building->StartUpgrade(true))) return;
  RaiseBuilding(visit, *building);
  visit.Reply(0, 0, 0);
}

// The time and all resources, as the player is shown.
int DiamondsFor(const BuildingGradeGrowthData& grade) {
  int diamonds = CommonManager::ConvertTimeToDiamond(grade.NeedTime);
  for (const ProductStack& each : grade.NeedResources()) {
    diamonds += CommonManager::ConvertResourcesToDiamond(each.ProtoID, each.Count);
  }
  return diamonds;
}

void UpgradeBuildingByDiamonds(Visit& visit) {
  BuildingInst* building = AskedBuilding(visit);
  const bool may_grow = building && building->MyState() == BuildingInstState::Idle && building->CanUpgradeByHomeGrade();
  const BuildingGradeGrowthData* next = may_grow ? building->NextGradeGrowthData() : nullptr;
  if (!visit.Say(next && visit.Tribe.UseDiamond(DiamondsFor(*next), DiamondEventType::BuildingFinishUpgrade))) return;
  RaiseBuilding(visit, *building);
  visit.Reply(visit.Tribe.ReturnDiamonds);
}

void SayNo(Visit& visit) {
  visit.Request.MoveReadOffsetEnd();
  visit.Say(false);
}

void FinishBuild(Visit& visit, BuildingInst& site) {
  site.FinishBuild(true);
  visit.Tribe.DoAddExp(TribeInfo::GetTribeExpByEventType(TribeExpEvent::CreateBuilding, 1));
}

void FinishBuildByDiamonds(Visit& visit) {
  BuildingInst* site = AskedBuilding(visit);
  const bool is_paid =
      site && site->IsSite() && PayForWait(visit.Tribe, site->RemainTime(), DiamondEventType::BuildingFinishBuild);
  if (!visit.Say(is_paid)) return;
  FinishBuild(visit, *site);
  visit.Reply(site);
  visit.ReplyDiamonds();
  visit.Reply(visit.Tribe.ReturnDiamonds);
}

// The next step in the life of a building, for which the client has waited by its own clock.
bool TakeNextStep(Visit& visit, BuildingInst& building, BuildingInstState next) {
  constexpr float ClocksDiffer = 2;  // in seconds
  switch (building.MyState()) {
    case BuildingInstState::Locked:
      return next == BuildingInstState::Idle && building.MyData()->HomeGrade <= visit.Tribe.Grade &&
             building.ChangeState(next);
    case BuildingInstState::PreBuild:
      return next == BuildingInstState::InBuild && building.ChangeState(next);
    case BuildingInstState::InBuild: {
      if (next != BuildingInstState::Idle || building.RemainTime() > ClocksDiffer) return false;
      const float seconds = BuildingPlan(visit.Tribe, building.ProtoID).Seconds;
      FinishBuild(visit, building);
      building.StartWorkTimeOA = building.CreateTime().AddSeconds(seconds).ToOA();
      building.TryProduceWithMine();  // it has worked since, also while its player was away
      return true;
    }
    default:
      return building.MyState() == next;  // diamonds have ended its wait
  }
}

void ChangeState(Visit& visit) {
  BuildingInst* building = AskedBuilding(visit);
  const BuildingInstState next(visit.Request.ReadInt32());
  visit.Confirm(building && TakeNextStep(visit, *building, next));
}

void SwapBuildings(Visit& visit) {
  BuildingInst* first = AskedBuilding(visit);
  BuildingInst* second = AskedBuilding(visit);
  visit.Confirm(first && second);
  if (first && second) std::swap(first->Position, second->Position);
}

template <bool (BuildingInst::*Change)(int)>
void ChangeBuilding(Visit& visit) {
  BuildingInst* building = AskedBuilding(visit);
  const int id = visit.Request.ReadInt32();
  if (visit.Say(building)) (building->*Change)(id);
}

// --- production ---

void MakeProduct(Visit& visit) { visit.Say(visit.Tribe.MakeNewProduct(visit.Request.ReadInt32())); }

// Who does not wait for the factory gives all ingredients twice.
void ProduceAtOnce(Visit& visit) {
  const auto [store_id, product_id] = visit.Request.Read<int, int>();
  const ProductData* product = DataBank().GetProductData(product_id);
  const ProductStacks once = product ? product->StorageInstList() : ProductStacks();
  ProductStacks twice = once;
  twice.insert(twice.end(), once.begin(), once.end());
  const bool is_made = visit.Tribe.ValidStorage(twice) && visit.Tribe.MakeNewProduct(product_id) &&
                       visit.Tribe.UseStorage(once, DiamondEventType::MakeProduct, product_id, 0);
  visit.Reply(is_made, product_id, 1);
}

void QueueProduct(Visit& visit) {
  BuildingInst* factory = AskedBuilding(visit);
  const auto [product_id, use_res] = visit.Request.Read<int, bool>();
  const ProductData* product = DataBank().GetProductData(product_id);
  const bool makes_it =
      factory && product && factory->MyData()->ProductType == product->Type && factory->Grade >= product->BuildingGrade;
  if (!visit.Say(makes_it && factory->InsertProductSlot(product_id, use_res))) return;
  visit.AgreeOnPurse();
  QueueInst& slot = MakeRecord<QueueInst>(visit.Tribe.ID, product_id);
  slot.BuildingInstID = factory->ID;
  slot.Count = 1;
  QueueInfo::UpdateInst(slot);
  visit.Reply(factory->TryStartProduce(CommonManager::CurDateTimeOA()), factory);
}

void UnqueueProduct(Visit& visit) {
  BuildingInst* factory = AskedBuilding(visit);
  const auto [queue_id, return_money] = visit.Request.Read<int, bool>();
  visit.Confirm(factory && factory->ReduceItemInProduceQueue(queue_id, false));
}

// The unit in production goes into the factory's storage, and the next begins when this one was done.
int FinishUnit(BuildingInst& factory) {
  QueueInst& slot = *factory.ProduceQueueList().front();
  const double due = factory.StartWorkTime().AddSeconds(factory.GetProduceTime(slot.ProtoID)).ToOA();
  slot.IsProducing = false;
  slot.MinusCount(1);
  factory.ChangeProductID(0);
  factory.AddStorage(slot.ProtoID, 1, DiamondEventType::BuildingFinishProduce, 0, 0);
  factory.TryStartProduce(std::min(due, CommonManager::CurDateTimeOA()));
  return slot.ProtoID;
}

void FinishProduction(Visit& visit) {
  BuildingInst* factory = AskedBuilding(visit);
  const auto [use_diamond, only_top] = visit.Request.Read<bool, bool>();
  std::vector<int> made;
  while (factory && factory->CurInProducingCount() > 0 && (made.empty() || !only_top)) {
    const float wait = factory->RemainTime();
    if (wait > 0 && !(use_diamond && PayForWait(visit.Tribe, wait, DiamondEventType::BuildingFinishProduce))) break;
    made.push_back(FinishUnit(*factory));
  }
  if (!visit.Say(!made.empty())) return;
  visit.Reply(static_cast<int>(made.size()));
  for (const int product_id : made) visit.Reply(product_id, 1);
  visit.Reply(factory);
  if (use_diamond) visit.ReplyDiamonds();
}

// The client has counted by its own clock.
void BookYield(Visit& visit) {
  BuildingInst* mine = AskedBuilding(visit);
  if (mine) visit.Doubt(mine->ProductID);
  if (visit.Say(mine && mine->TryProduceWithMine() > 0)) visit.Reply(mine->StartWorkTimeOA);
}

// --- goods ---

void GatherGoods(Visit& visit) {
  BuildingInst* building = AskedBuilding(visit);
  int gathered = 0;
  for (const ProductStack& goods : ReadProducts(visit.Request)) {
    visit.Doubt(goods.ProtoID);
    if (building) gathered += building->GatherStorageToTribe(goods.ProtoID, goods.Count);
  }
  visit.Reply(gathered, building ? building->RemainTime() : 0.f);
}

// A warrior who is dismissed leaves what he costs.
ProductStack ProceedsOf(const TribeInst& tribe, int product_id, int count) {
  const AvatarInst* warrior = tribe.FindAvatarInstByProtoID(product_id);
  const std::optional<ProductStack> left = warrior ? tribe.GetAvatarRecycleProduct(*warrior) : std::nullopt;
  return left.value_or(tribe.GetProductSellPrice(product_id, count));
}

void SellOrBuy(Visit& visit) {
  const auto [product_id, count, is_buy] = visit.Request.Read<int, int, bool>();
  const ProductStacks received{is_buy ? ProductStack{product_id, count} : ProceedsOf(visit.Tribe, product_id, count)};
  const AvatarInst* chief = visit.Tribe.MasterAvatarInst();
  const bool is_chief = chief && chief->ProtoID == product_id;
  if (!visit.Say(count > 0 && !is_chief && visit.Tribe.SellProduct(product_id, count, is_buy))) return;
  Grant(visit.Tribe, received);
  visit.Reply(received);
}

void GatherThrone(Visit& visit) {
  ThroneInst* throne = visit.Own<ThroneInst>(visit.Request.ReadInt32());
  const ProductStacks rewards = (throne ? throne->GatherRewards() : std::nullopt).value_or(ProductStacks());
  visit.Reply(rewards);
  if (!rewards.empty()) visit.Reply(throne->LastGatherTimeOA);
}

void RenewMarket(Visit& visit) {
  BuildingInst* market = AskedBuilding(visit);
  const auto [manual, use_diamond] = visit.Request.Read<bool, bool>();
  if (!visit.Say(market && market->TryRefreshMaketBoxes(manual, use_diamond))) return;
  StockMarket(*market);
  visit.Reply(market->BoxInstList());
}

// --- orders ---

void FillOrder(Visit& visit) {
  OrderInst* order = visit.Own<OrderInst>(visit.Request.ReadInt32());
  const auto [use_res, combat_id] = visit.Request.Read<bool, int>();
  const bool is_open = order && order->MyStatus() == OrderState::None && visit.Tribe.GetRemainOrderCount() > 0;
  if (!visit.Say(is_open && visit.Tribe.Pay(order->Products(), use_res, DiamondEventType::OrderFinish, 0, 0))) return;
  std::optional<ProductStacks> rewards;
  order->FinishOrder(rewards);
  order->DeleteOrder(false);
  GrantBeyondStock(visit.Tribe, *rewards);
  KeepOrdersOpen(visit.Tribe);
  visit.Reply(*rewards);
}

void RejectOrder(Visit& visit) {
  OrderInst* order = visit.Own<OrderInst>(visit.Request.ReadInt32());
  const int state = visit.Request.ReadInt32();
  visit.Confirm(order && state == OrderState::Rejected && order->ChangeStatus(OrderState::Rejected));
}

void DeleteOrder(Visit& visit) {
  OrderInst* order = visit.Own<OrderInst>(visit.Request.ReadInt32());
  const bool use_diamonds = visit.Request.ReadBoolean();
  // One that was filled is gone by now, and its player asks all the same.
  if (!visit.Say(!order || order->DeleteOrder(use_diamonds))) return;
  if (use_diamonds) visit.ReplyDiamonds();
  KeepOrdersOpen(visit.Tribe);
}

void TakePopularityReward(Visit& visit) {
  const auto [tribe_id, grade] = visit.Request.Read<int, int>();
  visit.Confirm(!visit.Tribe.GetPopGradeRewards(grade).empty());
  visit.AgreeOnPurse();
}

}  // namespace

std::span<const Answer> BuildingAnswers() {
  static const Answer answers[] = {
      {Id::EVENT_MGS_GET_BUILDINGINST_BY_INSTID, GetBuilding},
      {Id::EVENT_MGS_CREATE_BUILDINGINST, CreateBuilding},
      {Id::EVENT_MGS_FINISH_BUILDINGUPGRADING2, UpgradeBuilding},
      {Id::EVENT_MGS_DO_BUILDINGINST_UPGRADEBYDIAMOND, UpgradeBuildingByDiamonds},
      {Id::EVENT_MGS_FINISH_BUILDINGIMMEDIATELY, FinishBuildByDiamonds},
      {Id::EVENT_MGS_FINISH_BUILDINGUPGRADING, SayNo},
      {Id::EVENT_MGS_CHANGE_BUILDINGINSTSTATE, ChangeState},
      {Id::EVENT_MGS_EXCHANGE_BUILDINGPOSITION, SwapBuildings},
      {Id::EVENT_MGS_CHANGE_BUILDINGMAKEUP, ChangeBuilding<&BuildingInst::ChangeMakeup>},
      {Id::EVENT_MGS_CHANGE_BUILDINGINST_BINDFIGHTERID, ChangeBuilding<&BuildingInst::ChangeBindFighterID>},
      {Id::EVENT_MGS_CHANGE_BUILDINGINST_PRODUCTID, ChangeBuilding<&BuildingInst::ChangeProductID>},
      {Id::EVENT_MGS_MAKE_NEW_ITEM, MakeProduct},
      {Id::EVENT_MGS_FACKTROR, ProduceAtOnce},
      {Id::EVENT_MGS_ADD_BUILDINGINST_PRODUCTSLOT, QueueProduct},
      {Id::EVENT_MGS_REMOVE_REDUCEITEMPRODUCEQUEUE, UnqueueProduct},
      {Id::EVENT_MGS_FINISH_BUILDINGINST_PRODUCE, FinishProduction},
      {Id::EVENT_MGS_TRY_BUILDINGINST_PRODUCEWITHMINE, BookYield},
      {Id::EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE, GatherGoods},
      {Id::EVENT_MGS_RECYCLE_STORAGE, SayNo},
      {Id::EVENT_MGS_SELL_PRODUCT, SellOrBuy},
      {Id::EVENT_MGS_GATHER_THRONE_REWARDS, GatherThrone},
      {Id::EVENT_MGS_REFRESH_MARKET, RenewMarket},
      {Id::EVENT_MGS_FINISH_ORDERINST_ORDER, FillOrder, Answer::AfterReply},
      {Id::EVENT_MGS_CHANGE_ORDERINST_BY_INSTID, RejectOrder},
      {Id::EVENT_MGS_REMOVE_ORDERINST_BY_INSTID, DeleteOrder},
      {Id::EVENT_MGS_GET_TRIBEINST_POPGRADEREWARDS, TakePopularityReward},
  };
  return answers;
}
