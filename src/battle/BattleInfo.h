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

// Describes the battle that is being asked for, or fought, or was fought last: who fights whom, and for what. Panels
// start a battle with one of the Begin functions, BattleManager sets up the field, and home returns to where the player
// left.
class BattleInfo : public SceneChange, public Listener {
 public:
  static BattleInfo& Instance();

  void Initial();  // forgets the last battle
  void SaveProductInfo(int product_id, int avatar_inst_id, int item_slot);

  // Each of these closes the curtain and asks the server for a battle. When the server has confirmed it, the battle
  // scene is loaded; if it refuses, the curtain opens again. Returns false if no request was sent.
  bool BeginTask(int task_id);
  bool BeginCombatBoxInst(const BoxInst* box);
  bool BeginCombatHelpMeTask(const ShareInst& share);
  bool BeginCombatActivityTribe(const ActivityInst* activity, PlayerInst* player);
  bool BeginCombatIslandTribe(int island_inst_id, bool use_diamond);
  bool BeginCombatPK(int tribe_inst_id) { return BeginAgainst(CombatType::PK, tribe_inst_id); }
  bool BeginCombatTrain(int tribe_inst_id) { return BeginAgainst(CombatType::Train, tribe_inst_id); }
  bool BeginCombatReplay(CombatInst& combat);

  // Loads the home scene. The player's tribe is fetched on the way, because the battle has changed it.
  static void LoadHome();

  // Adds an action of a unit or building to the log of the running battle, and sends it to the server. Returns false if
  // no battle is running, or the player cannot pay for the action.
  bool AddPlayerAction(ActionType act_type, int team, int inst_id, int gamebeh_id, int obj_id, int target_id, Vec3 pos);
  // Pays for the return of the player's last hero. Returns false if that is impossible.
  bool PayForRespawn(const AvatarInst& hero);
  // On islands, buildings may have a guard whose record the server has sent with the battle. Returns null for others.
  AvatarInst* FindAvatarInstByBuilding(int building_inst_id) const;

  TribeInst* AttackTribeInst() const;
  TribeInst* TargetTribeInst() const;
  bool IsFirstBattle() const;
  bool IsDefence() const;  // whether this is the replay of an attack on the player's village
  // Fights in the arena and for training, between two tribes without villages.
  bool IsDuel() const { return CurCombatType == CombatType::PK || CurCombatType == CombatType::Train; }
  // Whether the player steers the chief in the field ("battle_hero"). In all other battles (scene "battle") the chief
  // casts from behind the lines, and there is a camp to defend.
  bool IsForTheChief() const;

  int TribeInstID = 0;        // the attacking tribe
  int TargetTribeInstID = 0;  // the defending tribe
  int FinishStars = 0;        // see BattleManager::NoStars
  RecordPtr<CombatInst> CurCombatInst;
  CombatType CurCombatType;
  int TargetID = 0;  // row of a task, or ID of the box, island, share or activity that the battle is for
  bool IsReplay = false;
  std::vector<RecordPtr<ActionInst>> ReplayLog;
  int WaitDataTribeInstID = 0;  // while a battle is asked for: the attacking tribe; else 0
  RecordPtr<PlayerInst> CurPlayerInst;
  RecordPtr<IslandInst> MyIslandInst;
  int BindTaskInstID = 0;       // ID of the task to which the box or share belongs
  int ExplorerHostProtoID = 0;  // row of the parent of the task
  int SceneID = 0;              // layout of units that stand on the field from the start; 0 if the level has none
  int NextPlaceID = 0;          // row of the task that the sea map shows after the battle, if the player has chosen one
  // These two describe the first of several battles in a row.
  bool IsFromMap = false;      // it was started from the sea map
  bool IsOnNewGround = false;  // the player had not won this task before
  // The upgrade panel of a warrior whose missing goods the player wants to win. It opens again after the battle.
  int FromAvatarInstID = 0, FromItemSlot = 0, FromProductID = 0;

 private:
  BattleInfo();

  bool Prepare();
  bool BeginAgainst(CombatType type, int tribe_inst_id);
  bool BeginAgainstGenerated(CombatType type, int tribe_proto_id, int grade, int target_id);
  bool StartCombatLog(CombatType type, int target_tribe_inst_id, int target_id = 0, bool use_diamond = false);
  void StartTimeout();
  void Refused(const std::string& warning_key);
  void TryLoadBattleScene();

  void OnGetTribeInstData(TribeInst& tribe);
  void OnCreateCombatInstData(CombatInst* combat, TribeInst* tribe, const std::vector<AvatarInst*>& warriors);
  void OnGetCombatReplayDatas(int combat_inst_id, TribeInst* att_tribe, TribeInst* target_tribe,
                              const std::vector<ActionInst*>& log);

  int m_fetched_tribe_id = 0;  // the opponent of a duel, while his tribe is being fetched; else 0
  PendingRequest m_fetch;
  std::vector<RecordPtr<AvatarInst>> m_guards;  // see FindAvatarInstByBuilding
  TimedCall m_timeout;                          // gives up waiting for the server
};
