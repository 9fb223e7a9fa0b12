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
struct NetProtocol;

// Describes the battle that the player has begun last: who fights whom, and for what. Panels start a battle with one of
// the Begin functions.
class BattleInfo : public SceneChange, public Listener {
 public:
  static BattleInfo& Instance();

  void Initial();  // forgets the last battle
  void SaveProductInfo(int product_id, int avatar_inst_id, int item_slot);

  // Each Begin function asks the server for a battle, whose scene is loaded when the server has confirmed it. Returns
  // false if no request was sent.
  bool BeginTask(int task_id);
  bool BeginCombatBoxInst(const BoxInst* box);
  bool BeginCombatHelpMeTask(const ShareInst& share);
  bool BeginCombatActivityTribe(const ActivityInst* activity, PlayerInst* player);
  bool BeginCombatIslandTribe(int island_inst_id, bool use_diamond);
  bool BeginCombatPK(int tribe_inst_id) { return BeginAgainst(CombatType::PK, tribe_inst_id); }
  bool BeginCombatTrain(int tribe_inst_id) { return BeginAgainst(CombatType::Train, tribe_inst_id); }
  bool BeginCombatReplay(CombatInst& combat);

  // Loads the home scene. Also fetches the player's tribe again, because the battle may have changed it.
  static void LoadHome();

  // Logs an action of a unit or building, and sends it to the server. For HeroRespawn, returns false if the hero
  // cannot be revived.
  // - inst_id: ID of the record of the unit or building
  // - gamebeh_id: ID of its object in the scene (GameBehaviorID)
  // - obj_id, target_id: see TargetObjcetID and TargetGameID in ActionInst
  bool AddPlayerAction(ActionType act_type, int team, int inst_id, int gamebeh_id, int obj_id, int target_id, Vec3 pos);
  // Pays to bring the player's dead hero back to life. Returns false if that is impossible, for example because the
  // player has too few diamonds.
  bool PayForRespawn(const AvatarInst& hero);
  // Returns the record of the warrior whom a building on an island produces, if the server has sent one.
  AvatarInst* FindAvatarInstByBuilding(int building_inst_id) const;

  TribeInst* AttackTribeInst() const;
  TribeInst* TargetTribeInst() const;
  bool IsFirstBattle() const;
  bool IsDefence() const;  // whether this is the replay of an attack on the player's tribe
  // Whether this is a fight in the arena or for training. In these, the buildings of both tribes are on the field.
  bool IsDuel() const { return CurCombatType == CombatType::PK || CurCombatType == CombatType::Train; }
  // Whether the player's hero fights on the field, where the player steers him. Despite the name of this function, he
  // need not be the tribe's chief.
  bool IsForTheChief() const;

  int TribeInstID = 0;        // ID of the attacking tribe; 0 in replays
  int TargetTribeInstID = 0;  // ID of the defending tribe; in replays, only set for pirates
  // Above 0 if the attackers have won. In a level with objectives, each bit stands for a star.
  int FinishStars = 0;
  RecordPtr<CombatInst> CurCombatInst;
  CombatType CurCombatType;
  // ID of what is fought for. For a level, the ID of its table row; for a box, an island, an activity or a call for
  // help, the ID of its record.
  int TargetID = 0;
  bool IsReplay = false;
  std::vector<RecordPtr<ActionInst>> ReplayLog;
  int WaitDataTribeInstID = 0;  // while a request for a battle is pending: ID of the attacking tribe; otherwise 0
  RecordPtr<PlayerInst> CurPlayerInst;
  RecordPtr<IslandInst> MyIslandInst;
  // If the battle is about a box or a call for help: ID of the task record (TaskInst) to which the box or the call
  // belongs. Otherwise 0.
  int BindTaskInstID = 0;
  int ExplorerHostProtoID = 0;  // unused: ID of the table row of the level's parent task
  int SceneID = 0;              // ID of the table of units that the level adds to the battle; 0 if there is none
  int NextPlaceID = 0;          // if above 0: the task (TaskData) that the sea map shows after the battle
  // If the player fights several battles without returning home, IsFromMap and IsOnNewGround describe the first.
  bool IsFromMap = false;  // the battle was started from the sea map
  // When the battle began, the player had a record (TaskInst) of this level, but no stars in it yet.
  bool IsOnNewGround = false;
  // The warrior for whom the player wants to win an item, the warrior's slot for this item, and the item itself.
  int FromAvatarInstID = 0, FromItemSlot = 0, FromProductID = 0;

 private:
  BattleInfo();

  bool Prepare();
  bool BeginAgainst(CombatType type, int tribe_inst_id);
  void FetchOpponent(int tribe_inst_id);
  bool BeginAgainstGenerated(CombatType type, int tribe_proto_id, int grade, int target_id);
  // Asks the server to create a battle. Returns false if the request cannot be sent.
  bool StartCombatLog(CombatType type, int target_tribe_inst_id, int target_id = 0, bool use_diamond = false);
  void StartTimeout();
  // Whether a battle was requested that has not begun yet.
  bool IsStartPending() const { return WaitDataTribeInstID > 0; }
  bool IsStartPreventedBy(NetProtocol failed_request) const;
  void CancelStart(const std::string& warning_key);
  static void ReturnNewPlayerToLogin(const std::string& warning_key);
  void TryLoadBattleScene();

  void OnGetTribeInstData(TribeInst& tribe);
  void OnCreateCombatInstData(CombatInst* combat, TribeInst* tribe, const std::vector<AvatarInst*>& warriors);
  void OnGetCombatReplayDatas(int combat_inst_id, TribeInst* att_tribe, TribeInst* target_tribe,
                              const std::vector<ActionInst*>& log);

  int m_fetched_opponent_id = 0;  // ID of a duel's opponent while his tribe is being fetched; else 0
  PendingRequest m_fetch_request;
  std::vector<RecordPtr<AvatarInst>> m_guards;  // the defenders of an island; empty in other battles
  TimedCall m_timeout;                          // cancels the battle if the server does not answer
};
