/*
 * Sends the player's requests about buildings, production, goods and orders to the game server and
 * applies the replies to the client's model. Each Submit method passes its event id and values to
 * a sender and returns the pending request. When a reply arrives, building_handlers picks the
 * handler by event id; the handler reads the packet, updates the model and in many cases raises an
 * event of BuildingMessages. Packets are read in sequence, so the order of the reads must match
 * the order in which the values were written. Many handlers also read values back from the
 * request, which ties them to the argument order of the matching Submit method.
 */
#include "net/protocol/messages/BuildingMessages.h"

#include <chrono>

#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/ProductData.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/buildings/BuildingInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/Replies.h"
#include "platform/base/Log.h"
#include "platform/base/Text.h"
#include "platform/base/Texts.h"

namespace {

// --- building and upgrading ---

void OnParseCreateBuilding(QoNwkPacket& reply) {
  // A null result means that the server has refused the request. Nothing more is read then, and no
  // event is raised.
  BuildingInst* building = ReadRecordOrRefusal<BuildingInst>(reply);
  if (!building) return;
  // The avatar id is part of the reply even when no avatar follows. With an id of 0 the next
  // values are the diamonds; with an id of 15 the record of avatar 15 comes first. The id is
  // already consumed at that point, so it is passed on to ReadAvatar.
  if (const int avatar_id = reply.ReadInt32(); avatar_id > 0) ReadAvatar(reply, avatar_id);
  UpdateDiamonds(reply, building->MyTribeInst());
  UpdateReturnDiamonds(reply, building->MyTribeInst());
  // Raised last, so that listeners see the building, its avatar and the diamond counts already
  // updated.
  BuildingMessages::OnCreateNewBuildingData(*building);
}

// The reply holds only the child, so the id of the parent comes from the request, where
// SubmitCreateChildTribe has put it first. Without a record in the reply, no event is raised.
void OnParseCreateChildTribe(QoNwkPacket& reply, QoNwkPacket& request) {
  if (TribeInst* child = ReadOptionalRecord<TribeInst>(reply))
    BuildingMessages::OnAddNewTribeData(request.ReadInt32(), *child);
}

// The outcome of ReadUpgrade. After a success Building is never null, because it is the address of
// the record just read. After a refusal it is whatever the client knew under the requested id,
// which can be null.
struct UpgradeResult {
  BuildingInst* Building;
  bool IsSuccess;
};

// Tells ReadUpgrade whether the upgrade is already complete when the reply arrives (Immediate) or
// has only been started (Waiting). Only Immediate calls Upgrade on the client's building.
enum class UpgradeTime { Immediate, Waiting };

// Reads the reply to a request to upgrade a building.
UpgradeResult ReadUpgrade(QoNwkPacket& reply, QoNwkPacket& request, UpgradeTime time) {
  // Both requests that end up here send the building id as their first value. It is read before
  // the result is known, because a refusal has to report the building too.
  BuildingInst* building = BuildingInfo::GetInst(request.ReadInt32());
  if (!ReadSuccess(reply)) {
    ReplyEvents::OnWarning(Texts::Get("UpgradeFailed"));
    return {.Building = building, .IsSuccess = false};
  }
  // ReadRecord updates the building, but only Upgrade raises OnBuildingUpgrade.
  if (building && time == UpgradeTime::Immediate) building->Upgrade(/*skip_proc=*/true);
  // The pointer is set again because the lookup above may have found nothing. From here on it is
  // valid, and callers that see IsSuccess may dereference it.
  building = &ReadRecord<BuildingInst>(reply);
  UpdateDiamonds(reply, AccountInfo::MyTribe());
  return {.Building = building, .IsSuccess = true};
}

// Raises OnBuildingStartUpgradeData for a success and for a refusal, then OnBuildStepEnded for a
// success only. The building may be dereferenced there because ReadUpgrade never returns null
// together with IsSuccess.
void OnParseBuildingUpgradeNow(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [building, is_success] = ReadUpgrade(reply, request, UpgradeTime::Immediate);
  BuildingMessages::OnBuildingStartUpgradeData(building, is_success);
  if (is_success) BuildingMessages::OnBuildStepEnded(building->ID);
}

// Unlike an immediate upgrade, this one is still running after the reply, so OnBuildStepEnded is
// not raised here.
void OnParseBuildingStartUpgrade(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [building, is_success] = ReadUpgrade(reply, request, UpgradeTime::Waiting);
  // The clock starts after the reply has been read, so the logged time covers only the listeners
  // of OnBuildingStartUpgradeData. A steady clock is not affected when the system time is changed
  // meanwhile.
  const auto start = std::chrono::steady_clock::now();
  BuildingMessages::OnBuildingStartUpgradeData(building, is_success);
  // Milliseconds are held as a double, so that short times keep their fraction: 1500 microseconds
  // are logged as 1.5, not 1.
  const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
  Log::Write(LogLevel::Error, FormatText("Stopwatch总共花费{0}ms.", taken.count()));
}

// If the server has completed a building or an upgrade, calls `finish` on the client's building.
BuildingInst* ReadFinishedStep(QoNwkPacket& reply, bool (BuildingInst::*finish)(bool skip)) {
  // After a refusal the model stays as it is, and the null result tells the caller to raise no
  // event.
  if (!ReadSuccess(reply)) return nullptr;
  const int id = reply.ReadInt32();
  // Runs before the record is read, so `finish` still works on the client's earlier state of the
  // building. A building that the client does not know yet skips this step and is only read from
  // the record.
  if (BuildingInst* known = BuildingInfo::GetInst(id)) (known->*finish)(true);
  // The id has already been taken out of the packet to look up the building, so it is passed along
  // instead of being read again.
  BuildingInst& building = ReadRecord<BuildingInst>(reply, id);
  UpdateDiamonds(reply, building.MyTribeInst());
  UpdateReturnDiamonds(reply, building.MyTribeInst());
  return &building;
}

// The returned building is ignored here: this reply raises no event of BuildingMessages, and what
// listeners learn comes from the model alone.
void OnParseBuildingFinishNow(QoNwkPacket& reply) { ReadFinishedStep(reply, &BuildingInst::FinishBuild); }

void OnParseBuildingInstUpgradeByDiamond(QoNwkPacket& reply) { ReadFinishedStep(reply, &BuildingInst::Upgrade); }

// Does the same work as the handler for an upgrade by diamonds, but also reports the finished
// building to the listeners of OnBuildingFinishUpgradeData.
void OnParseBuildingUpgradeFinNow(QoNwkPacket& reply) {
  if (BuildingInst* building = ReadFinishedStep(reply, &BuildingInst::Upgrade)) {
    BuildingMessages::OnBuildingFinishUpgradeData(*building);
  }
}

void OnParseRecycleBuildingData(QoNwkPacket& reply, QoNwkPacket& request) {
  // C++ does not fix the order in which arguments are evaluated. That does no harm here, because
  // the two reads take from different packets, and ReadSuccess has run before either of them.
  if (ReadSuccess(reply)) BuildingMessages::OnRecycleBuildingData(request.ReadInt32(), true, ReadStacks(reply));
}

void OnParseBuildingChangeFrighter(QoNwkPacket& reply, QoNwkPacket& request) {
  // The reply says only whether the change was accepted, so both ids are taken from the request,
  // in the order used by SubmitBuildingChangeFrighter.
  const auto [building_id, avatar_id] = request.Read<int, int>();
  if (ReadSuccess(reply)) BuildingMessages::OnBuildingChangeFighterData(building_id, avatar_id);
}

// --- production ---

// Finds the player's factory that makes products of this type.
BuildingInst* FindFactoryFor(const ProductData& product) {
  const TribeInst* tribe = AccountInfo::MyTribe();
  const auto makes_product = [&product](const BuildingInst& each) {
    // A building may have no data row, so the row is tested first in the condition below, before
    // ProductType is read from it.
    const BuildingData* row = each.MyData();
    return row && each.MyType() == BuildingType::Factory && row->ProductType == product.Type;
  };
  // Null means either that there is no tribe of the player or that none of its buildings matches.
  // Callers have to expect both.
  return tribe ? tribe->FindChild<BuildingInst>(makes_product) : nullptr;
}

// Returns a warning that the tribe lacks the materials to make a product immediately.
std::string WarningForImmediateProduction(int product_id) {
  // The general text is the fallback for each case in which no particular material can be named:
  // no tribe, an unknown product, nothing missing by the client's own count, or a missing material
  // without data.
  const std::string too_few_materials = "资源不足";
  const TribeInst* tribe = AccountInfo::MyTribe();
  const ProductData* product = DataBank().GetProductData(product_id);
  if (!tribe || !product) return too_few_materials;
  // This is a copy of the list, so doubling the counts below does not change the shared product
  // data.
  ProductStacks materials = product->StorageInstList();
  // A product that is made immediately takes twice the usual materials.
  for (ProductStack& each : materials) each.Count = MultiplySaturating(each.Count, 2);
  // The server has refused, yet the client may find nothing missing, because this check uses the
  // client's own copy of the storage. The list can therefore be empty, and front() may be used
  // only after the test for that.
  const ProductStacks missing = tribe->ShortOfStorage(materials);
  const ProductData* first_missing = missing.empty() ? nullptr : missing.front().MyData();
  if (!first_missing) return too_few_materials;
  // Only the first missing material is named. Its name and count are joined without a space before
  // they go into the text: "Wood" and 3 become "Wood3".
  return FormatText(Texts::Get("StillMissing"), first_missing->Name + std::to_string(missing.front().Count));
}

// Reads whether the server has made a product immediately. If not, warns the player that materials are missing.
void OnParsetFactorNow(QoNwkPacket& reply) {
  const bool is_success = ReadSuccess(reply);
  // The product id follows the result in both cases, since the warning needs it as well. It must
  // be read after the result.
  const int product_id = reply.ReadInt32();
  if (!is_success) return ReplyEvents::OnWarning(WarningForImmediateProduction(product_id));
  const ProductData* product = DataBank().GetProductData(product_id);
  // Without product data neither the reward nor the event is shown, although the server has made
  // the product.
  if (!product) return;
  // One piece is shown, which matches the count of 1 that is reported for the factory below.
  ShowRewards({{product_id, 1}});
  // Missions count what factories have produced. The reply does not name the factory, so it is looked up.
  BuildingInst* factory = FindFactoryFor(*product);
  if (factory) BuildingInst::OnBuldingInstFinishProduce(*factory, product_id, /*count=*/1);
  // Raised even if no matching factory was found; in that case only the production count above is
  // skipped.
  BuildingMessages::OnProductMadeNow(product_id);
}

void OnParseBuildingAddProductSlot(QoNwkPacket& reply, QoNwkPacket& request) {
  // The request also carries the means of payment as a third value, which is not needed here. The
  // building itself is taken from the record in the reply.
  const auto [building_id, product_id] = request.Read<int, int>();
  if (!ReadSuccess(reply)) return;
  // Read in a statement of its own because it precedes the building record in the packet. Inside
  // the call below, the order of the two reads would not be fixed.
  const bool start_produce = reply.ReadBoolean();
  BuildingInst::OnBuldingInstAddQueueNum(ReadRecord<BuildingInst>(reply), product_id, start_produce);
}

// A building has finished the products that the reply lists, or the server has refused the request.
void OnParseBuildingFinishWork(QoNwkPacket& reply, QoNwkPacket& request) {
  // SubmitBuildingFinishWork sends only_top as a third value, which is left unread. use_diamond
  // decides below whether diamond counts are read from the reply.
  const auto [building_id, use_diamond] = request.Read<int, bool>();
  const bool is_accepted = ReadSuccess(reply);
  BuildingInst* building = BuildingInfo::GetInst(building_id);
  if (is_accepted && building) {
    // Each stack is reported once with its whole count: a stack of 3 leads to one call with 3, not
    // to three calls. The calls come before the record is read, so they still see the building as
    // it was.
    for (const ProductStack& made : ReadProductCounts(reply)) {
      BuildingInst::OnBuldingInstFinishProduce(*building, made.ProtoID, made.Count);
    }
    ReadRecord<BuildingInst>(reply);  // updates the building
    if (use_diamond) UpdateDiamonds(reply, building->MyTribeInst());
  }
  // Raised in every case, also after a refusal or for a building that the client does not know.
  // The last value is the server's answer and does not tell whether the model was updated.
  BuildingMessages::OnBuildingFinishProduceData(building_id, use_diamond, is_accepted);
}

void OnParseBuildingTryMine(QoNwkPacket& reply, QoNwkPacket& request) {
  BuildingInst* building = BuildingInfo::GetInst(request.ReadInt32());
  // ReadSuccess stands first so that the result is consumed before UpdateFields reads the start
  // time that follows it.
  if (ReadSuccess(reply) && building) UpdateFields(reply, building->StartWorkTimeOA);
}

// --- goods ---

void OnParseGatherStorage2Tribe(QoNwkPacket& reply, QoNwkPacket& request) {
  // The id has to be taken out before the product list at the end, because both come from the same
  // packet and the list stands behind the id.
  const int building_id = request.ReadInt32();
  const int result = ReadCountOrRefusal(reply);
  // The remaining time is optional. It is applied only if the server sent it, the count is above 0
  // and the client knows the building; otherwise the building keeps its old time.
  const std::optional<float> seconds_left = ReadIfPresent<float>(reply);
  BuildingInst* building = BuildingInfo::GetInst(building_id);
  if (result > 0 && building && seconds_left) building->SetRemainTime(*seconds_left);
  // Reports the products that were asked for, read back from the request, and does so even if the
  // server has refused.
  BuildingMessages::OnGatherBuildingStorageData(building_id, ReadProductCounts(request));
}

void OnParseGetStorageInstData(QoNwkPacket& reply) {
  if (StorageInst* stack = ReadOptionalRecord<StorageInst>(reply)) BuildingMessages::OnGetStorageInstData(*stack);
}

void OnParseRecycleStorageData(QoNwkPacket& reply, QoNwkPacket& request) {
  // The request holds a count as well, but listeners get the product id and the stacks from the
  // reply instead.
  const auto [building_id, product_id] = request.Read<int, int>();
  if (ReadSuccess(reply)) BuildingMessages::OnRecycleStorageData(building_id, product_id, true, ReadStacks(reply));
}

void OnParseMakeNewItemData(QoNwkPacket& reply, QoNwkPacket& request) {
  // Raised for success and refusal alike. The two arguments read from different packets, so the
  // order of their evaluation does not matter.
  BuildingMessages::OnMakeNewItemData(request.ReadInt32(), ReadSuccess(reply));
}

void OnParseSellProductData(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [product_id, count, is_buy] = request.Read<int, int, bool>();
  const bool ok = ReadSuccess(reply);
  TribeInst* tribe = AccountInfo::MyTribe();
  // A warrior who is sold leaves the tribe.
  AvatarInst* dismissed = ok && tribe && !is_buy ? tribe->FindAvatarInstByProtoID(product_id) : nullptr;
  // The avatar is removed before the event below, so that listeners already see the tribe without
  // it. A purchase or a refused sale leaves dismissed null.
  if (dismissed) AvatarInfo::RemoveInst(*dismissed, true);
  // Stacks are read only after a success. After a refusal listeners get an empty list.
  BuildingMessages::OnSellProductData(product_id, count, ok, ok ? ReadStacks(reply) : ProductStacks());
}

void OnParseGatherThroneRewardsData(QoNwkPacket& reply, QoNwkPacket& request) {
  const int throne_id = request.ReadInt32();
  // The rewards double as the result: an empty list counts as a failure, both for the gather time
  // and for the event below.
  const ProductStacks rewards = ReadStacksOrRefusal(reply);
  ShowRewards(rewards);
  ThroneInst* throne = ThroneInfo::GetInst(throne_id);
  // The new gather time is read after the rewards, and only if there were some. Otherwise the
  // throne keeps its old time.
  if (throne && !rewards.empty()) UpdateFields(reply, throne->LastGatherTimeOA);
  BuildingMessages::OnGatherThroneRewardsData(throne_id, !rewards.empty());
}

void OnParseRefreshMarketData(QoNwkPacket& reply, QoNwkPacket& request) {
  BuildingInst* market = BuildingInfo::GetInst(request.ReadInt32());
  if (!ReadSuccess(reply) || !market) return;
  // The old boxes go first, because UpdateRecords adds the new ones from the reply and the old
  // ones would otherwise remain beside them. This happens only after the server has accepted, so a
  // refused refresh leaves the market as it was.
  market->ClearRelateObjList<BoxInst>(true);
  UpdateRecords<BoxInst>(reply);
  BuildingMessages::OnRefreshMarketData(market->ID);
}

// --- orders ---

void OnParseRemoveOrderByID(QoNwkPacket& reply, QoNwkPacket& request) {
  // use_diamonds tells whether the reply contains diamond counts. Without it nothing is read after
  // the result.
  const auto [order_id, use_diamonds] = request.Read<int, bool>();
  if (ReadSuccess(reply) && use_diamonds) UpdateDiamonds(reply, AccountInfo::MyTribe());
}

void OnParseFinishOrder(QoNwkPacket& reply, QoNwkPacket& request) {
  const int order_id = request.ReadInt32();
  if (!ReadSuccess(reply)) return BuildingMessages::OnFinishOrderData(order_id, false, {});
  std::optional<ProductStacks> unused_rewards;  // the panel shows the list from the reply instead
  // An order that the client does not know is skipped, but the event below is still raised with
  // the rewards from the reply.
  if (OrderInst* order = OrderInfo::GetInst(order_id)) order->FinishOrder(unused_rewards);
  BuildingMessages::OnFinishOrderData(order_id, true, ReadStacks(reply));
}

// Connects event ids to the functions above. A handler takes the reply alone, or the reply and the
// request that it answers. UpdateRecord is entered directly where storing the record is all there
// is to do. Ids that are sent below but not listed here, such as EVENT_MGS_CREATE_FARMINST, get no
// handling from this table.
const ReplyHandlers building_handlers{
    Server::Game,
    {
        {Id::EVENT_MGS_GET_BUILDINGINST_BY_INSTID, UpdateRecord<BuildingInst>},
        {Id::EVENT_MGS_CREATE_BUILDINGINST, OnParseCreateBuilding},
        {Id::EVENT_MGS_ADD_NEWCHILDTRIBE, OnParseCreateChildTribe},
        {Id::EVENT_MGS_FINISH_BUILDINGUPGRADING2, OnParseBuildingUpgradeNow},
        {Id::EVENT_MGS_START_BUILDINGUPGRADE, OnParseBuildingStartUpgrade},
        {Id::EVENT_MGS_FINISH_BUILDINGIMMEDIATELY, OnParseBuildingFinishNow},
        {Id::EVENT_MGS_DO_BUILDINGINST_UPGRADEBYDIAMOND, OnParseBuildingInstUpgradeByDiamond},
        {Id::EVENT_MGS_FINISH_BUILDINGUPGRADING, OnParseBuildingUpgradeFinNow},
        {Id::EVENT_MGS_RECYCLE_BUILDING, OnParseRecycleBuildingData},
        {Id::EVENT_MGS_CHANGE_BUILDINGINST_BINDFIGHTERID, OnParseBuildingChangeFrighter},
        {Id::EVENT_MGS_FACKTROR, OnParsetFactorNow},
        {Id::EVENT_MGS_ADD_BUILDINGINST_PRODUCTSLOT, OnParseBuildingAddProductSlot},
        {Id::EVENT_MGS_FINISH_BUILDINGINST_PRODUCE, OnParseBuildingFinishWork},
        {Id::EVENT_MGS_TRY_BUILDINGINST_PRODUCEWITHMINE, OnParseBuildingTryMine},
        {Id::EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE, OnParseGatherStorage2Tribe},
        {Id::EVENT_MGS_GET_STORAGE_INST, OnParseGetStorageInstData},
        {Id::EVENT_MGS_RECYCLE_STORAGE, OnParseRecycleStorageData},
        {Id::EVENT_MGS_MAKE_NEW_ITEM, OnParseMakeNewItemData},
        {Id::EVENT_MGS_SELL_PRODUCT, OnParseSellProductData},
        {Id::EVENT_MGS_GATHER_THRONE_REWARDS, OnParseGatherThroneRewardsData},
        {Id::EVENT_MGS_REFRESH_MARKET, OnParseRefreshMarketData},
        {Id::EVENT_MGS_CREATE_ORDERINST, UpdateRecord<OrderInst>},
        {Id::EVENT_MGS_GET_ORDERINST_BY_INSTID, UpdateRecord<OrderInst>},
        {Id::EVENT_MGS_REMOVE_ORDERINST_BY_INSTID, OnParseRemoveOrderByID},
        {Id::EVENT_MGS_FINISH_ORDERINST_ORDER, OnParseFinishOrder},
    }};

}  // namespace

PendingRequest BuildingMessages::SubmitGetBuildingByID(int building_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_BUILDINGINST_BY_INSTID, building_id);
}

PendingRequest BuildingMessages::SubmitCreateBuilding(int tribe_id, int building_id, PayWith pay_with) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_CREATE_BUILDINGINST, tribe_id, building_id, pay_with);
}

PendingRequest BuildingMessages::SubmitCreateFarm(int tribe_id, int position, PayWith pay_with) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_CREATE_FARMINST, tribe_id, position, pay_with);
}

// tribe_id must stay the first value, because OnParseCreateChildTribe reads it back to name the
// parent.
PendingRequest BuildingMessages::SubmitCreateChildTribe(int tribe_id, int child_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_ADD_NEWCHILDTRIBE, tribe_id, child_id);
}

PendingRequest BuildingMessages::SubmitCancelBuilding(int building_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_CANCEL_BUILDING, building_inst_id);
}

PendingRequest BuildingMessages::SubmitBuildingFinishNow(int building_inst_id) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_FINISH_BUILDINGIMMEDIATELY, building_inst_id);
}

// The event id differs only by its final 2 from the one that SubmitBuildingUpgradeFinNow sends.
// This one leads to OnParseBuildingUpgradeNow, the other one to OnParseBuildingUpgradeFinNow, and
// the two replies have different layouts.
PendingRequest BuildingMessages::SubmitBuildingUpgradeNow(int building_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_FINISH_BUILDINGUPGRADING2, building_inst_id);
}

PendingRequest BuildingMessages::SubmitBuildingStartUpgrade(int building_inst_id, PayWith pay_with) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_START_BUILDINGUPGRADE, building_inst_id, pay_with);
}

PendingRequest BuildingMessages::SubmitBuildingUpgradeFinNow(int building_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_FINISH_BUILDINGUPGRADING, building_inst_id);
}

PendingRequest BuildingMessages::SubmitBuildingInstUpgradeByDiamond(int building_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_DO_BUILDINGINST_UPGRADEBYDIAMOND, building_inst_id);
}

PendingRequest BuildingMessages::SubmitRecycleBuilding(int building_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_RECYCLE_BUILDING, building_inst_id);
}

PendingRequest BuildingMessages::SubmitBuildingSwap(int building_inst_id1, int building_inst_id2) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_EXCHANGE_BUILDINGPOSITION, building_inst_id1,
                                   building_inst_id2);
}

PendingRequest BuildingMessages::SubmitBuildingChangeMakeup(int building_inst_id, int makeup_id) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_CHANGE_BUILDINGMAKEUP, building_inst_id, makeup_id);
}

PendingRequest BuildingMessages::SubmitBuildingChangeState(int building_inst_id, BuildingInstState state) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_CHANGE_BUILDINGINSTSTATE, building_inst_id, state);
}

PendingRequest BuildingMessages::SubmitBuildingChangeFrighter(int building_inst_id, int avatar_inst_id) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_CHANGE_BUILDINGINST_BINDFIGHTERID, building_inst_id,
                                   avatar_inst_id);
}

PendingRequest BuildingMessages::SubmitBuildingChangeProductID(int building_inst_id, int product_id) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_CHANGE_BUILDINGINST_PRODUCTID, building_inst_id,
                                   product_id);
}

PendingRequest BuildingMessages::SubmitRecyleBuldingBindBoss(int building_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_RECYCLE_BUILDINGINST_BINDBOSS, building_inst_id);
}

// The reply names the product but not the building, so the handler later looks for a fitting
// factory instead of using building_inst_id.
PendingRequest BuildingMessages::SubmitFactorNow(int building_inst_id, int product_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_FACKTROR, building_inst_id, product_id);
}

PendingRequest BuildingMessages::SubmitBuildingAddProductSlot(int building_inst_id, int product_id, PayWith pay_with) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_ADD_BUILDINGINST_PRODUCTSLOT, building_inst_id,
                                   product_id, pay_with);
}

PendingRequest BuildingMessages::SubmitBuildingAddWarriorSlot(int building_inst_id, int avatar_inst_id, int count,
                                                              PayWith pay_with) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_ADD_BUILDINGINST_WARRIORSLOT, building_inst_id, avatar_inst_id,
                        count, pay_with);
}

PendingRequest BuildingMessages::SubmitRemoveProductQueue(int building_inst_id, int queue_inst_id, bool return_money) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_REMOVE_REDUCEITEMPRODUCEQUEUE, building_inst_id,
                                   queue_inst_id, return_money);
}

PendingRequest BuildingMessages::SubmitBuildingStartWorking(int building_inst_id, bool is_continuous) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_START_BUILDINGINST_PRODUCE, building_inst_id, is_continuous);
}

// use_diamond must remain the second value. The handler reads it back and relies on it to know
// whether diamonds follow in the reply.
PendingRequest BuildingMessages::SubmitBuildingFinishWork(int building_inst_id, bool use_diamond, bool only_top) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_FINISH_BUILDINGINST_PRODUCE, building_inst_id, use_diamond,
                        only_top);
}

PendingRequest BuildingMessages::SubmitBuildingTryMine(int building_inst_id) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_TRY_BUILDINGINST_PRODUCEWITHMINE, building_inst_id);
}

PendingRequest BuildingMessages::SubmitWarriorProduceCount(int warrior_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_ADD_AVATARINSTPRODUCEDCOUNT, warrior_inst_id);
}

PendingRequest BuildingMessages::SubmitFarmInstWeeds(int farm_inst_id, PayWith pay_with) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_DO_FARMINSTWEEDS, farm_inst_id, pay_with);
}

// The building id goes before the products; the handler reads the request back in that order and
// passes the list to listeners.
PendingRequest BuildingMessages::SubmitGatherStorage2Tribe(int building_inst_id, const ProductStacks& products) {
  return SendWithProducts(Guard::OwnTribe, Id::EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE, building_inst_id, products);
}

PendingRequest BuildingMessages::SubmitBuildingAddStorage(int building_inst_id, int product_id, int count) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_ADD_BUILDINGINSTSTORAGE, building_inst_id, product_id, count);
}

PendingRequest BuildingMessages::SubmitUseBuildingStorage(int building_inst_id, int product_id, int count) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_USE_BUILDINGINST_STORAGE, building_inst_id, product_id, count);
}

PendingRequest BuildingMessages::SubmitRecycleStorage(int building_inst_id, int product_id, int count) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_RECYCLE_STORAGE, building_inst_id, product_id, count);
}

PendingRequest BuildingMessages::SubmitMakeNewItem(int product_id) {
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_MAKE_NEW_ITEM, product_id);
}

// The handler reads all three values back. is_buy is what keeps a purchase from dismissing an
// avatar whose prototype id equals product_id.
PendingRequest BuildingMessages::SubmitSellProduct(int product_id, int count, bool is_buy) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_SELL_PRODUCT, product_id, count, is_buy);
}

PendingRequest BuildingMessages::SubmitGatherThroneRewards(int throne_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GATHER_THRONE_REWARDS, throne_id);
}

// Only the building id is read back from this request; manual and use_diamond serve the server
// alone.
PendingRequest BuildingMessages::SubmitRefreshMarket(int building_inst_id, bool manual, bool use_diamond) {
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_REFRESH_MARKET, building_inst_id, manual, use_diamond);
}

PendingRequest BuildingMessages::SubmitCreateOrder(int tribe_inst_id, int avatar_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_CREATE_ORDERINST, tribe_inst_id, avatar_inst_id);
}

PendingRequest BuildingMessages::SubmitGetOrderByID(int order_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_ORDERINST_BY_INSTID, order_inst_id);
}

// Swapping the two values would break OnParseRemoveOrderByID, which uses the flag to decide
// whether to read diamonds.
PendingRequest BuildingMessages::SubmitRemoveOrderByID(int order_inst_id, bool use_diamonds) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_REMOVE_ORDERINST_BY_INSTID, order_inst_id,
                                   use_diamonds);
}

PendingRequest BuildingMessages::SubmitChangeOrderByID(int order_inst_id, OrderState state) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_CHANGE_ORDERINST_BY_INSTID, order_inst_id, state);
}

// The order id comes first because the handler uses it both to find the order and to report the
// result.
PendingRequest BuildingMessages::SubmitFinishOrder(int order_inst_id, PayWith pay_with, int combat_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_FINISH_ORDERINST_ORDER, order_inst_id, pay_with, combat_inst_id);
}

PendingRequest BuildingMessages::SubmitPopUpGrade(int tribe_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_DO_TRIBEINST_POPGRADEUP, tribe_inst_id);
}

// building_handlers has no entry for this event id, so a caller that needs the outcome has to work
// with the returned PendingRequest.
PendingRequest BuildingMessages::SubmitGetPopGradeRewards(int tribe_inst_id, int grade) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_GET_TRIBEINST_POPGRADEREWARDS, tribe_inst_id, grade);
}

PendingRequest BuildingMessages::SubmitRebuildAllWayPoint(int memo_inst_id, int task_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_ADD_MEMOINST_ROOTBOXINSTS, memo_inst_id, task_id);
}
