/*
 * Sends requests about activities, their players and egg breaking to the game server, and turns
 * its replies and pushed messages into events. A Submit method passes its arguments to Requests;
 * the result comes later, in the handler that activity_handlers names for the same message id.
 * Handlers that change local records do so before they raise their event, so listeners see the new
 * state. What a reply does not repeat is read back from the request, so both sides must agree on
 * the order and types of the arguments.
 */
#include "net/protocol/messages/ActivityMessages.h"

#include "data/rows/ActivityRows.h"
#include "model/account/AccountInfo.h"
#include "model/missions/ActivityInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/Replies.h"
#include "platform/base/Random.h"

namespace {

// --- activities ---

void OnParseGetFriendsActivitiesData(QoNwkPacket& reply) {
  ActivityMessages::OnGetFriendsActivitiesData(ReadList<ActivityInst>(reply));
}

// Players have done something in the fight against a boss, such as attack him. Reads his hit points and their actions.
void OnParseGetPushActivityData(QoNwkPacket& reply) {
  ActivityInst* activity = ActivityInfo::GetInst(reply.ReadInt32());
  // Without a local record of the activity there is nothing to update: the rest of the packet
  // stays unread and no event is raised.
  if (!activity) return;
  UpdateFields(reply, activity->TargetScore);  // the hit points
  ReadItems(reply, [&] {
    // `value` is the damage if the action is AttackBoss.
    const auto [tribe_id, player_name, action, value] = reply.Read<int, std::string, int, int>();
    // Appends to the list, so actions from earlier packets that are still waiting there are kept.
    activity->WaitToSyncActions.push_back({tribe_id, player_name, PlayerAction(action), value});
  });
  // Raised once per packet, after all its actions are in the list, and also if the packet had no
  // actions.
  ActivityMessages::OnGetPushActivityData(*activity, activity->TargetScore);
}

void OnParseGetPushActivityResultData(QoNwkPacket& reply) {
  // If the reply holds no record, the pointer is null and listeners hear nothing.
  if (ActivityInst* activity = ReadOptionalRecord<ActivityInst>(reply))
    ActivityMessages::OnGetPushActivityResultData(*activity);
}

// A refusal carries no activity record, so the id comes from the request. Listeners may then get a
// null activity, if the client does not know that id, and always an empty list of products.
void OnParseFinishActivityData(QoNwkPacket& reply, QoNwkPacket& request) {
  if (!ReadSuccess(reply))
    return ActivityMessages::OnFinishActivityData(ActivityInfo::GetInst(request.ReadInt32()), false, {});
  // The record stands before the products in the reply, so it must be read first.
  ActivityInst& activity = ReadRecord<ActivityInst>(reply);
  ActivityMessages::OnFinishActivityData(&activity, true, ReadStacks(reply));
}

// --- players ---

void OnParseGetLastPlayerInstByTribeData(QoNwkPacket& reply) {
  if (PlayerInst* player = ReadOptionalRecord<PlayerInst>(reply)) ActivityMessages::OnGetLastPlayerInstData(*player);
}

// Raises the event on refusal too, with a null player, so that listeners can tell which activity
// the refused request was about.
void OnParseCreateNewPlayerData(QoNwkPacket& reply, QoNwkPacket& request) {
  const int activity_id = request.ReadInt32();
  PlayerInst* player = ReadRecordOrRefusal<PlayerInst>(reply);
  // The boss follows the player in the reply, so it is read only if there was a player. The reply
  // may also leave it out.
  const TribeInst* boss = player ? ReadOptionalRecord<TribeInst>(reply) : nullptr;
  ActivityInst* activity = ActivityInfo::GetInst(activity_id);
  // Links the activity to its boss by id. Without a boss in the reply, the earlier target stays.
  if (boss && activity) activity->TargetTribeInstID = boss->ID;
  ActivityMessages::OnCreateNewPlayerData(activity_id, player);
}

// The reply says only whether the action succeeded; the activity and the action come from the
// request. The value of the action, its third argument, is not passed on.
void OnParseDoPlayerActionData(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [activity_id, action] = request.Read<int, int>();
  ActivityMessages::OnPlayerActionData(activity_id, PlayerAction(action), ReadSuccess(reply));
}

// --- eggs ---

// Puts the contents of eggs in a random order. If many eggs were broken, the player sees only the first ten contents
// (EggBreak::TryFinish), and these are then a random choice.
void ShuffleForDisplay(ProductStacks& products) {
  // Swaps every element once with one at a random index. Next must exclude its upper bound,
  // because size() is not a valid index. An empty list never enters the loop.
  for (ProductStack& each : products) {
    std::swap(each, products[static_cast<std::size_t>(Random::Shared().Next(0, static_cast<int>(products.size())))]);
  }
}

// The server has broken eggs with a bomb. Takes the price from the tribe, and reads what the eggs contained. `breaks`
// is the number of eggs, or of groups of ten eggs.
void ReadBrokenEggs(QoNwkPacket& reply, QoNwkPacket& request, int breaks) {
  const auto [bomb_id, pays_with_bomb, is_group] = request.Read<int, bool, bool>();
  ProductStacks contents = ReadStacksOrRefusal(reply);
  TribeInst* tribe = AccountInfo::MyTribe();
  // With no contents, or without an own tribe, no price is taken and no event is raised.
  if (contents.empty() || !tribe) return;
  ShuffleForDisplay(contents);
  // Must come before the fields below are read: the server's number of free bombs and its waiting
  // times then replace whatever this call has changed locally.
  tribe->DoBreakEgg(bomb_id, pays_with_bomb, is_group, breaks);  // takes the price
  UpdateFields(reply, tribe->FreeBombCountToday);
  // Both waiting times are optional, and the small bomb's comes first. Each must be read even if
  // it is absent, or the next read would start at the wrong place. An absent time leaves the
  // tribe's timer as it is.
  const std::optional<float> seconds_until_small_bomb = ReadIfPresent<float>(reply);
  if (seconds_until_small_bomb) tribe->SetRemainFreeSmallBombTime(*seconds_until_small_bomb);
  const std::optional<float> seconds_until_big_bomb = ReadIfPresent<float>(reply);
  if (seconds_until_big_bomb) tribe->SetRemainFreeBigBombTime(*seconds_until_big_bomb);
  ActivityMessages::OnDoBreakEggData(bomb_id, is_group, contents, breaks);
}

// There are separate requests for breaking eggs once, ten times and a hundred times.
template <int Breaks>
void OnParseDoBreadEggData(QoNwkPacket& reply, QoNwkPacket& request) {
  // The reply does not say how many eggs were broken, so the number comes from the message id.
  // With Breaks = 10 and a request whose group flag is true, `breaks` is 10 groups, which means
  // 100 eggs.
  ReadBrokenEggs(reply, request, Breaks);
}

// Handlers that need nothing from the request take only the reply. The three egg messages share
// one template and differ only in its number.
const ReplyHandlers activity_handlers{
    Server::Game,
    {
        {Id::EVENT_MGS_GET_ACTIVITY_LIST_BY_TYPE, UpdateOptionalRecords<ActivityInst>},
        {Id::EVENT_MGS_GET_LAST_ACTIVITYINST, UpdateRecord<ActivityInst>},
        {Id::EVENT_MGS_GET_ACTIVITY_INST, UpdateRecord<ActivityInst>},
        {Id::EVENT_MGS_GET_FRIENDS_ACTIVITYS, OnParseGetFriendsActivitiesData},
        {Id::EVENT_MGS_PUSH_ACTIVITY_DATAS, OnParseGetPushActivityData},
        {Id::EVENT_MGS_PUSH_ACTIVITY_RESULT, OnParseGetPushActivityResultData},
        {Id::EVENT_MGS_FINISH_ACTIVITY, OnParseFinishActivityData},
        {Id::EVENT_MGS_GET_LAST_PLAYERINST, OnParseGetLastPlayerInstByTribeData},
        {Id::EVENT_MGS_CREATE_NEW_PLAYER, OnParseCreateNewPlayerData},
        {Id::EVENT_MGS_DO_PLAYER_ACTION, OnParseDoPlayerActionData},
        {Id::EVENT_MGS_DO_BREAK_EGG, OnParseDoBreadEggData<1>},
        {Id::EVENT_MGS_DO_BREAK_EGG2, OnParseDoBreadEggData<10>},
        {Id::EVENT_MGS_DO_BREAK_EGG3, OnParseDoBreadEggData<100>},
    }};

}  // namespace

PendingRequest ActivityMessages::SubmitGetActivitiesByType(ActivityType atype, bool finished) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_GET_ACTIVITY_LIST_BY_TYPE, atype, finished);
}

PendingRequest ActivityMessages::SubmitGetLastActivityInst(ActivityType atype, ActivityState astate,
                                                           int tribe_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_LAST_ACTIVITYINST, atype, astate, tribe_inst_id);
}

PendingRequest ActivityMessages::SubmitGetActivityInst(int inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_GET_ACTIVITY_INST, inst_id);
}

PendingRequest ActivityMessages::SubmitGetFriendsActivities(int activity_proto_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_FRIENDS_ACTIVITYS, activity_proto_id);
}

PendingRequest ActivityMessages::SubmitFinishActivity(int activity_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_FINISH_ACTIVITY, activity_inst_id);
}

PendingRequest ActivityMessages::SubmitGetLastPlayerInstByTribe(int tribe_inst_id, ActivityType atype) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_LAST_PLAYERINST, tribe_inst_id, atype);
}

PendingRequest ActivityMessages::SubmitCreateNewPlayer(int activity_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_CREATE_NEW_PLAYER, activity_inst_id);
}

// OnParseDoPlayerActionData reads the first two arguments back as two ints, so they must stay in
// front.
PendingRequest ActivityMessages::SubmitDoPlayerAction(int activity_inst_id, PlayerAction act_type, int act_value) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_DO_PLAYER_ACTION, activity_inst_id, act_type,
                                   act_value);
}

// ReadBrokenEggs reads these arguments back as int, bool, bool, for this request and the two
// below. Swapping the two flags would still compile, but would take the wrong price.
PendingRequest ActivityMessages::SubmitDoBreakEgg(int hammer_id, bool use_bomb, bool group) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_DO_BREAK_EGG, hammer_id, use_bomb, group);
}

PendingRequest ActivityMessages::SubmitDoBreakEgg2(int hammer_id, bool use_bomb, bool group) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_DO_BREAK_EGG2, hammer_id, use_bomb, group);
}

// With `group` this breaks 100 groups of ten, so 1000 eggs.
PendingRequest ActivityMessages::SubmitDoBreakEgg3(int hammer_id, bool use_bomb, bool group) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_DO_BREAK_EGG3, hammer_id, use_bomb, group);
}

PendingRequest ActivityMessages::SubmitStartFishing(int float_id, PayWith pay_with) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_START_FISHING, float_id, pay_with);
}
