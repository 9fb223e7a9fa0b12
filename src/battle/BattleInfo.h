#pragma once

#include <string>
#include <vector>

#include "app/scenes/SceneChange.h"
#include "model/base/RecordPtr.h"
#include "model/tasks/CombatInst.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"
#include "platform/base/Math.h"
#include "platform/scene/TimedCall.h"

class ActivityInst;
class AvatarInst;
class BoxInst;
class IslandInst;
class PlayerInst;
class ShareInst;
class TribeInst;

// The ticket to a battle: who fights whom, and for what. There is one, and it is blank outside of battles.
class BattleInfo : public SceneChange, public Listener {
 public:
  static BattleInfo& Instance();

  void Initial();  // makes it blank
  void SaveProductInfo(int product_id, int avatar_inst_id, int item_slot);

  // Each asks the server for the battle and closes the curtain; the answer leads on to the battle, or opens the curtain
  // again. False when the battle is not even asked for.
  bool BeginTask(int task_id);
  bool BeginCombatBoxInst(const BoxInst* box);
  bool BeginCombatHelpMeTask(const ShareInst& share);
  bool BeginCombatActivityTribe(const ActivityInst* activity, PlayerInst* player);
  bool BeginCombatIslandTribe(int island_inst_id, bool use_diamond);
  bool BeginCombatPK(int tribe_inst_id) { return BeginAgainst(CombatType::PK, tribe_inst_id); }
  bool BeginCombatTrain(int tribe_inst_id) { return BeginAgainst(CombatType::Train, tribe_inst_id); }
  bool BeginCombatReplay(CombatInst& combat);

  // Fetches the player's tribe on the way, because the battle has changed it.
  static void LoadHome();

  // Enters what a unit or building did into the log of the running battle, and sends it. False outside of one.
  bool AddPlayerAction(ActionType act_type, int team, int inst_id, int gamebeh_id, int obj_id, int target_id, Vec3 pos);
  // The warrior that the server has sent for a building of an island.
  AvatarInst* FindAvatarInstByBuilding(int building_inst_id) const;

  TribeInst* AttackTribeInst() const;
  TribeInst* TargetTribeInst() const;
  bool IsFirstBattle() const;
  bool IsDefence() const;  // the replay of an attack on the player, who sees how he fared himself
  bool IsDuel() const { return CurCombatType == CombatType::PK || CurCombatType == CombatType::Train; }
  // The chief goes himself where his tribe has no camp to defend: to the valley, the oracle, the towers, and on hunts.
  bool IsForTheChief() const;

  int TribeInstID = 0;  // attacks
  int TargetTribeInstID = 0;
  int FinishStars = 0;
  RecordPtr<CombatInst> CurCombatInst;
  CombatType CurCombatType;
  int TargetID = 0;  // the task, box, island, share or activity that is fought for
  bool IsReplay = false;
  std::vector<RecordPtr<ActionInst>> ReplayLog;
  int WaitDataTribeInstID = 0;  // whose battle the server still has to grant
  RecordPtr<PlayerInst> CurPlayerInst;
  RecordPtr<IslandInst> MyIslandInst;
  int BindTaskInstID = 0;       // of a box or a share
  int ExplorerHostProtoID = 0;  // the parent of the task
  int SceneID = 0;              // the layout of placed units
  int NextPlaceID = 0;          // a task that the player wants to see on the sea map, once he has left the battle
  // How the player set out; a battle that follows without a way home changes neither.
  bool IsFromMap = false;
  bool IsOnNewGround = false;  // he had not won the task
  // Where the battle was started from, for the panels that open again after it.
  int FromAvatarInstID = 0, FromItemSlot = 0, FromProductID = 0;

 private:
  BattleInfo();

  bool Prepare();
  bool BeginAgainst(CombatType type, int tribe_inst_id);
  bool BeginAgainstGenerated(CombatType type, int tribe_proto_id, int grade, int target_id);
  bool StartCombatLog(CombatType type, int target_tribe_inst_id, int target_id, bool use_diamond);
  void AwaitAnswer();
  void Refused(const std::string& warning_key);
  void TryLoadBattleScene();

  void OnGetTribeInstData(TribeInst& tribe);
  void OnCreateCombatInstData(CombatInst* combat, TribeInst* tribe, const std::vector<AvatarInst*>& warriors);
  void OnGetCombatReplayDatas(int combat_inst_id, TribeInst* att_tribe, TribeInst* target_tribe,
                              const std::vector<ActionInst*>& log);

  int m_target_tribe_inst_id = 0;  // that is being fetched for a duel
  PendingRequest m_fetch;
  std::vector<RecordPtr<AvatarInst>> m_warrior_list;
  TimedCall m_patience;
};
