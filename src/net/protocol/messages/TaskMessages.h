#pragma once

#include <vector>

#include "data/ProductStack.h"
#include "model/base/PayWith.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"

class BoxInst;
class IslandInst;
class TaskInst;
class TribeInst;
struct MissionStep;

// Requests and events about missions and the sea map: its levels, routes, islands and ports.
class TaskMessages {
 public:
  // Levels
  static PendingRequest SubmitGetTaskInstByID(int task_inst_id);
  static PendingRequest SubmitTaskInstByTribeInstandProto(int tribe_inst_id, int proto_id);
  static PendingRequest SubmitTaskInstFin(int tribe_inst_id, int proto_id, int star, int souls);
  static PendingRequest SubmitResetTaskLevel(int task_inst_id);
  static PendingRequest SubmitSkipTaskLevel(int task_inst_id, int times, PayWith pay_with);
  static PendingRequest SubmitRefreshTribeInstTaskBattles();

  static inline Event<int /*tribe_inst_id*/, int /*task_id*/, TaskInst&> OnGetTaskInstByTribeData;
  static inline Event<TaskInst&, const ProductStacks&> OnFinshTaskInstData;
  static inline Event<TaskInst&> OnResetTaskLevelData;
  // The player has skipped a level `nums` times: he has got its rewards without playing it.
  static inline Event<TaskInst&, int /*nums*/, const std::vector<ProductStacks>&> OnSkipTaskLevelData;

  // Routes and their boxes
  static PendingRequest SubmitTaskInstForwardBoat(int task_inst_id, PayWith pay_with);
  static PendingRequest SubmitGetMyBoxInst(int tribe_inst_id);
  static PendingRequest SubmitGetBoxByID(int box_inst_id);
  static PendingRequest SubmitRemoveBoxInstByID(int box_inst_id);
  static PendingRequest SubmitGetBoxInstRewards(int box_inst_id, PayWith pay_with);
  static PendingRequest SubmitChangeTribeInstLordTribe(int tribe_inst_id, int lord_tribe_inst_id, int box_inst_id);

  static inline Event<TaskInst&, IslandInst*, BoxInst*> OnTaskBoatGoForwardData;
  static inline Event<const std::vector<BoxInst*>&> OnGetMemoBoxInstsData;
  static inline Event<BoxInst&> OnRemoveBoxInstData;
  static inline Event<int /*box_inst_id*/, const ProductStacks&> OnBoxInstGetRewardData;

  // Islands
  static PendingRequest SubmitGetIslandInstByInstID(int island_inst_id);
  static PendingRequest SubmitGetIslandInstByTribeInst(int island_inst_id);
  static PendingRequest SubmitSearchIslandInstPkTribe(int island_inst_id, IfTooEarly if_too_early);
  static PendingRequest SubmitGatherTotalIslandRes(int product_id);

  static inline Event<IslandInst&> OnGetIslandInstData;
  static inline Event<IslandInst&>
      OnGetIslandsByTribeData;  // the server has sent an island and the tribe that holds it
  static inline Event<int /*island_inst_id*/, TribeInst&> OnSearchIslandTribeData;
  static inline Event<int /*product_id*/, int /*count*/> OnGatherTotalIslandTributeData;

  // Events in ports and on islands, such as the visit of a merchant. For all requests of this section, the client
  // changes its own records when the reply arrives.

  // Sends out the ship of a port. The box lists the goods that the ship will search for, or the gold that it will
  // carry.
  static PendingRequest SubmitStartPortEvent(int task_inst_id, int box_inst_id, PayWith pay_with);
  // Lets a merchant come to a port, or begins the exploration of an island.
  static PendingRequest SubmitStartPortEvent(int task_inst_id, IfTooEarly if_too_early);
  // Does the next step in the event of a port, such as filling a merchant's box or buying an offer of a market.
  static PendingRequest SubmitGoPortEvent(int tribe_inst_id, int task_inst_id, int box_inst_id, PayWith pay_with);
  // Completes an event early. With `use_diamond`, the player pays for the remaining time or the missing goods.
  static PendingRequest SubmitTryAchievePortEvent(int task_inst_id, bool use_diamond);
  // Ends an event, and collects its rewards if there are any.
  static PendingRequest SubmitTryFinishPortEvent(int task_inst_id);

  static inline Event<int /*task_inst_id*/, int /*box_inst_id*/, bool /*is_success*/> OnStartPortEventData;
  static inline Event<int /*task_inst_id*/, int /*box_inst_id*/, bool /*is_success*/, const ProductStacks&>
      OnGoPortEventData;
  static inline Event<int /*task_inst_id*/, bool /*is_success*/, bool /*use_diamonds*/> OnAchievePortEventData;
  static inline Event<int /*task_inst_id*/, bool /*is_success*/, const ProductStacks&> OnFinishPortEventData;

  // Missions
  static PendingRequest SubmitGetMissionInstByProtoID(int proto_id);
  static PendingRequest SubmitMissionAddFinCount(int inst_id, int count);
  static PendingRequest SubmitMissionChangeSteps(int inst_id, MissionStep mstep, bool skip);
  static PendingRequest SubmitMissionGetReward(int inst_id, bool skip);

  static inline Event<> OnMissionGetRewardData;
};
