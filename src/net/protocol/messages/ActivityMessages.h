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

  // These requests break 1, 10 and 100 eggs. If `group` is true, they break ten times as many. If `use_bomb` is true,
  // the player pays with a bomb from the tribe's stock instead of money or diamonds.
  static PendingRequest SubmitDoBreakEgg(int hammer_id, bool use_bomb, bool group);
  static PendingRequest SubmitDoBreakEgg2(int hammer_id, bool use_bomb, bool group);
  static PendingRequest SubmitDoBreakEgg3(int hammer_id, bool use_bomb, bool group);
  static PendingRequest SubmitStartFishing(int float_id, PayWith pay_with);

  // Eggs were broken, and contained these products. `breaks` counts single eggs or, if `group` is true, groups of ten.
  static inline Event<int /*hammer_id*/, bool /*group*/, const ProductStacks&, int /*breaks*/> OnDoBreakEggData;
};
