#pragma once

#include <vector>

#include "data/ProductStack.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"

class ActivityInst;
class PlayerInst;
struct ActivityState;
struct ActivityType;
struct PlayerAction;

// Bosses that many fight together, and the games of luck.
class ActivityMessages {
 public:
  // Activities. Those that are fetched are told by OnGetActivityInstData.
  static PendingRequest SubmitGetActivitiesByType(ActivityType atype, bool finished);
  static PendingRequest SubmitGetLastActivityInst(ActivityType atype, ActivityState astate, int tribe_inst_id);
  static PendingRequest SubmitGetActivityInst(int inst_id);
  static PendingRequest SubmitGetFriendsActivities(int activity_proto_id);
  static PendingRequest SubmitFinishActivity(int activity_inst_id);

  static inline Event<const std::vector<ActivityInst*>&> OnGetFriendsActivitiesData;
  static inline Event<ActivityInst&, int /*cur_score*/> OnGetPushActivityData;
  static inline Event<ActivityInst&> OnGetPushActivityResultData;
  static inline Event<ActivityInst*, bool /*ret*/, const ProductStacks&> OnFinishActivityData;

  // A tribe's part in one
  static PendingRequest SubmitGetLastPlayerInstByTribe(int tribe_inst_id, ActivityType atype);
  static PendingRequest SubmitCreateNewPlayer(int activity_inst_id);
  static PendingRequest SubmitDoPlayerAction(int activity_inst_id, PlayerAction act_type, int act_value);

  static inline Event<PlayerInst&> OnGetLastPlayerInstData;
  static inline Event<int /*activity_inst_id*/, PlayerInst*> OnCreateNewPlayerData;
  static inline Event<int /*activity_inst_id*/, PlayerAction, bool /*ret*/> OnPlayerActionData;

  // Eggs: one, ten and a hundred. The reply pays for the hammers.
  static PendingRequest SubmitDoBreakEgg(int hammer_id, bool use_bomb, bool group);
  static PendingRequest SubmitDoBreakEgg2(int hammer_id, bool use_bomb, bool group);
  static PendingRequest SubmitDoBreakEgg3(int hammer_id, bool use_bomb, bool group);
  static PendingRequest SubmitStartFishing(int float_id, bool use_res);

  // All that was in them, shuffled. Not raised for a reply without any.
  static inline Event<int /*hammer_id*/, bool /*group*/, const ProductStacks&, int /*breaks*/> OnDoBreakEggData;
};
