#pragma once

#include <vector>

#include "data/ProductStack.h"
#include "net/protocol/PendingRequest.h"
#include "net/protocol/messages/TribeRankInfo.h"
#include "platform/base/Event.h"

class ActionInst;
class AvatarInst;
class CombatInst;
class TribeInst;
struct ActionType;
struct CombatType;
struct TribeRankType;

// Battles, replays, the arena and rankings.
class BattleMessages {
 public:
  // Requests a battle. `combat_type` decides what `target_id` is, for example the id of a level or an island.
  static PendingRequest SubmitCombatInstCreate(CombatType combat_type, int tribe_inst_id, int target_tribe_id,
                                               int target_id, bool use_diamond);
  static PendingRequest SubmitActionInstCreate(int tribe_inst_id, int combat_inst_id, ActionType act_type, int team,
                                               int inst_id, int gamebeh_id, int obj_id, float action_time, float pos_x,
                                               float pos_y, float pos_z, int target_id);
  static PendingRequest SubmitReduceCombatPoint(int combat_inst_id, int reduce_point);
  static PendingRequest SubmitCombatInstFin(int combat_inst_id, float total_time, bool is_win, int stars, int souls);

  // The battle and the tribe are null if the server has refused the battle.
  static inline Event<CombatInst*, TribeInst*, const std::vector<AvatarInst*>&> OnCreateCombatInstData;
  // The server has allowed a dead hero to return to the battle (ActionType::HeroRespawn).
  static inline Event<ActionType, int /*team*/> OnGetPlayerActionData;
  // Pirates have taken money from the ship that they are attacking. `point` is the money that is still on the ship.
  static inline Event<int /*combat_inst_id*/, int /*point*/> OnReduceCombatPointData;
  static inline Event<int /*combat_inst_id*/, const ProductStacks&> OnFinishCombatData;
  static inline Event<> OnAttackEnded;  // the attack on the player's village is over

  // Finished battles
  static PendingRequest SubmitCombatInstGet(int combat_inst_id);
  static PendingRequest SubmitActionInstGet(int action_inst_id);
  static PendingRequest SubmitGetCombatRelayDatas(int combat_inst_id);
  static PendingRequest SubmitDoCheckCombatInfo(int combat_inst_id);
  static PendingRequest SubmitGetCombatInstDefenceRewards(int combat_inst_id);

  static inline Event<CombatInst&> OnGetCombatInstData;
  // An action may be deleted at the end of the frame, unless a listener keeps a RecordPtr to it.
  static inline Event<int /*combat_inst_id*/, TribeInst* /*attacker*/, TribeInst* /*target*/,
                      const std::vector<ActionInst*>&>
      OnGetCombatReplayDatas;

  // Opponents
  static PendingRequest SubmitGetRandomPKTribes(int mini_rank, int range, int count);
  static PendingRequest SubmitResetPKRankCD();
  static PendingRequest SubmitCheckTribePKValidate(int island_inst_id, int tribe_inst_id);
  static PendingRequest SubmitGetPKTribeInstByTaskID(int task_inst_id);
  static PendingRequest SubmitGetPkTribeByBoxInstID(int box_inst_id);

  static inline Event<const std::vector<TribeInst*>&> OnGetPKTribeListData;
  static inline Event<bool /*is_success*/> OnPKRankCDRestData;
  static inline Event<int /*island_inst_id*/, int /*tribe_inst_id*/, bool /*valid*/> OnCheckTribePKValiabelData;
  static inline Event<int /*task_inst_id*/, TribeInst*> OnGetPKTribeInstByTaskData;
  static inline Event<int /*box_inst_id*/, TribeInst*> OnGetPKTribeByBoxData;

  // Ranks
  static PendingRequest SubmitGetTribeInstIdListByRank(TribeRankType rtype, int count);
  static PendingRequest SubmitGetTribeInstCurRankByStar(TribeRankType rtype, int tribe_inst_id);
  static PendingRequest SubmitGetTribeStarAndRank(int tribe_inst_id);
  static PendingRequest SubmitGetRankReward(int tribe_inst_id, int index);

  static inline Event<TribeRankType, const std::vector<TribeRankInfo>&> OnGetRankListData;  // the list is never empty
  static inline Event<int /*tribe_inst_id*/, int /*rank*/, TribeRankType> OnGetRankByTribeData;
  static inline Event<int /*tribe_inst_id*/, int /*star*/, int /*rank*/> OnGetTribeStarAndRankData;
  static inline Event<const ProductStacks&> OnGetRankRewardData;
};
