#pragma once

#include <vector>

#include "data/ProductStack.h"
#include "net/protocol/RequestUnderWay.h"
#include "platform/base/Event.h"

class BoxInst;
class IslandInst;
class TaskInst;
class TribeInst;
struct MissionStep;

// The sea map with its levels, routes, islands and ports, and the missions.
class TaskMessages {
 public:
  // Levels
  static RequestUnderWay SubmitGetTaskInstByID(int task_inst_id);
  static RequestUnderWay SubmitTaskInstByTribeInstandProto(int tribe_inst_id, int proto_id);
  static RequestUnderWay SubmitTaskInstFin(int tribe_inst_id, int proto_id, int star, int souls);
  static RequestUnderWay SubmitResetTaskLevel(int task_inst_id);
  static RequestUnderWay SubmitSkipTaskLevel(int task_inst_id, int times, bool use_diamond);
  static RequestUnderWay SubmitRefreshTribeInstTaskBattles();

  static inline Event<int /*tribe_inst_id*/, int /*task_id*/, TaskInst&> OnGetTaskInstByTribeData;
  static inline Event<TaskInst&, const ProductStacks&> OnFinshTaskInstData;
  static inline Event<TaskInst&> OnResetTaskLevelData;
  // Plays that paid nothing count, but have no list.
  static inline Event<TaskInst&, int /*nums*/, const std::vector<ProductStacks>&> OnSkipTaskLevelData;

  // Routes and their boxes
  static RequestUnderWay SubmitTaskInstForwardBoat(int task_inst_id, bool use_res);
  static RequestUnderWay SubmitGetMyBoxInst(int tribe_inst_id);
  static RequestUnderWay SubmitGetBoxByID(int box_inst_id);
  static RequestUnderWay SubmitRemoveBoxInstByID(int box_inst_id);
  static RequestUnderWay SubmitGetBoxInstRewards(int box_inst_id, bool use_res);
  static RequestUnderWay SubmitChangeTribeInstLordTribe(int tribe_inst_id, int lord_tribe_inst_id, int box_inst_id);

  static inline Event<TaskInst&, IslandInst*, BoxInst*> OnTaskBoatGoForwardData;
  static inline Event<const std::vector<BoxInst*>&> OnGetMemoBoxInstsData;
  static inline Event<BoxInst&> OnRemoveBoxInstData;
  static inline Event<int /*box_inst_id*/, const ProductStacks&> OnBoxInstGetRewardData;

  // Islands
  static RequestUnderWay SubmitGetIslandInstByInstID(int island_inst_id);
  static RequestUnderWay SubmitGetIslandInstByTribeInst(int island_inst_id);
  static RequestUnderWay SubmitSearchIslandInstPkTribe(int island_inst_id, bool use_res);
  static RequestUnderWay SubmitGatherTotalIslandRes(int product_id);

  static inline Event<IslandInst&> OnGetIslandInstData;
  static inline Event<IslandInst&> OnGetIslandsByTribeData;  // with the tribe that is its target
  static inline Event<int /*island_inst_id*/, TribeInst&> OnSearchIslandTribeData;
  static inline Event<int /*product_id*/, int /*count*/> OnGatherTotalIslandTributeData;

  // The four steps of a port's event. The reply applies each to the model.
  static RequestUnderWay SubmitStartPortEvent(int task_inst_id, int box_inst_id, bool use_res);
  static RequestUnderWay SubmitGoPortEvent(int tribe_inst_id, int task_inst_id, int box_inst_id, bool use_res);
  static RequestUnderWay SubmitTryAchievePortEvent(int task_inst_id, bool use_diamond);
  static RequestUnderWay SubmitTryFinishPortEvent(int task_inst_id);

  static inline Event<int /*task_inst_id*/, int /*box_inst_id*/, bool /*ret*/> OnStartPortEventData;
  static inline Event<int /*task_inst_id*/, int /*box_inst_id*/, bool /*ret*/, const ProductStacks&> OnGoPortEventData;
  static inline Event<int /*task_inst_id*/, bool /*ret*/, bool /*use_diamonds*/> OnAchievePortEventData;
  static inline Event<int /*task_inst_id*/, bool /*ret*/, const ProductStacks&> OnFinishPortEventData;

  // Missions
  static RequestUnderWay SubmitGetMissionInstByProtoID(int proto_id);
  static RequestUnderWay SubmitMissionAddFinCount(int inst_id, int count);
  static RequestUnderWay SubmitMissionChangeSteps(int inst_id, MissionStep mstep, bool skip);
  static RequestUnderWay SubmitMissionGetReward(int inst_id, bool skip);

  static inline Event<> OnMissionGetRewardData;
};
