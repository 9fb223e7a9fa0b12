#pragma once

#include <vector>

#include "data/ProductStack.h"
#include "model/base/PayWith.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"

class ActivityInst;
class PlayerInst;
struct ActivityState;
struct ActivityType;
struct PlayerAction;

// Requests and replies about activities, such as a boss that many players fight together. Also about breaking eggs and
// about fishing.
class ActivityMessages {
 public:
  // Activities. Each activity in a reply raises RecordEvents::OnGetActivityInstData.
  static PendingRequest SubmitGetActivitiesByType(ActivityType atype, bool finished);
  static PendingRequest SubmitGetLastActivityInst(ActivityType atype, ActivityState astate, int tribe_inst_id);
  static PendingRequest SubmitGetActivityInst(int inst_id);
  static PendingRequest SubmitGetFriendsActivities(int activity_proto_id);
  static PendingRequest SubmitFinishActivity(int activity_inst_id);

  static inline Event<const std::vector<ActivityInst*>&> OnGetFriendsActivitiesData;
  static inline Event<ActivityInst&, int /*cur_score*/> OnGetPushActivityData;
  static inline Event<ActivityInst&> OnGetPushActivityResultData;
  static inline Event<ActivityInst*, bool /*is_success*/, const ProductStacks&> OnFinishActivityData;

  // A tribe that takes part in an activity is a "player" of that activity.
  static PendingRequest SubmitGetLastPlayerInstByTribe(int tribe_inst_id, ActivityType atype);
  static PendingRequest SubmitCreateNewPlayer(int activity_inst_id);
  static PendingRequest SubmitDoPlayerAction(int activity_inst_id, PlayerAction act_type, int act_value);

  static inline Event<PlayerInst&> OnGetLastPlayerInstData;
  static inline Event<int /*activity_inst_id*/, PlayerInst*> OnCreateNewPlayerData;
  static inline Event<int /*activity_inst_id*/, PlayerAction, bool /*is_success*/> OnPlayerActionData;

  // The next three functions ask the server to break eggs with a bomb. `hammer_id` is the product id of the bomb.
  // SubmitDoBreakEgg breaks one egg, SubmitDoBreakEgg2 ten and SubmitDoBreakEgg3 a hundred. With `group`, each of them
  // breaks ten times as many.
  //
  // When the server has confirmed the request, the tribe pays for it. If a free bomb is available and `group` is not
  // set, it pays nothing. Otherwise it pays one bomb from its stock if `use_bomb` is set, or else a price in money or
  // diamonds, which depends on the bomb (TribeInst::GetBombPrice).
  static PendingRequest SubmitDoBreakEgg(int hammer_id, bool use_bomb, bool group);
  static PendingRequest SubmitDoBreakEgg2(int hammer_id, bool use_bomb, bool group);
  static PendingRequest SubmitDoBreakEgg3(int hammer_id, bool use_bomb, bool group);
  static PendingRequest SubmitStartFishing(int float_id, PayWith pay_with);

  // Raised when eggs were broken. The list has what these eggs contained, in random order. Not raised if the list is
  // empty.
  //
  // `breaks` is 1 for SubmitDoBreakEgg, 10 for SubmitDoBreakEgg2 and 100 for SubmitDoBreakEgg3. It is the number of
  // broken eggs if `group` is false. If `group` is true, ten times as many eggs were broken.
  static inline Event<int /*hammer_id*/, bool /*group*/, const ProductStacks&, int /*breaks*/> OnDoBreakEggData;
};
