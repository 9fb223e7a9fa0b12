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
  // The player has skipped a level one or more times: he has got its rewards without playing it. `nums` is the number
  // of skips. The list has the rewards of each skip, but leaves out skips without rewards.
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
  static inline Event<IslandInst&> OnGetIslandsByTribeData;  // also raised after the tribe on the island was updated
  static inline Event<int /*island_inst_id*/, TribeInst&> OnSearchIslandTribeData;
  static inline Event<int /*product_id*/, int /*count*/> OnGatherTotalIslandTributeData;

  // Events in ports and on islands, such as the visit of a merchant. For all requests of this section, the client
  // changes its own records when the reply arrives.

  // Sends out the ship of a port, either to search for goods or to carry gold. The player has chosen one of several
  // boxes: it contains the goods that the ship will search for, or the gold that it will carry. The player pays for a
  // search, but not for carrying gold.
  static PendingRequest SubmitStartPortEvent(int task_inst_id, int box_inst_id, PayWith pay_with);
  // Lets a merchant come to a port, or begins the exploration of an island. If the merchant is not due yet, the tribe
  // can pay diamonds, so that he comes at once (IfTooEarly::PayDiamonds).
  static PendingRequest SubmitStartPortEvent(int task_inst_id, IfTooEarly if_too_early);
  // Does the next step in the present event of a port. The kind of event decides what that is: to fill a merchant's
  // box, to buy an offer of a market, or to let a ship with gold sail on.
  static PendingRequest SubmitGoPortEvent(int tribe_inst_id, int task_inst_id, int box_inst_id, PayWith pay_with);
  // Completes an event before its time is over, for example because the player pays diamonds to end a search.
  static PendingRequest SubmitTryAchievePortEvent(int task_inst_id, bool use_diamond);
  // Closes an event that has succeeded or whose time is over, so that the port can get its next event. The player gets
  // the rewards, if there are any. This request can also send a merchant away early.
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
