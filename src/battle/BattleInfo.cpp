#include "battle/BattleInfo.h"

#include <algorithm>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/CombatReport.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/base/Log.h"
#include "platform/base/Texts.h"

namespace {

// Seconds after which a requested battle is cancelled if its data have not arrived.
constexpr float Timeout = 35;

// Returns the grade of the enemy in a level.
int GradeOfEnemy(const TaskData& task, const TaskInst* record) {
  if (!record || task.Type == TaskType::Tower) return task.Grade;
  const bool is_battle = task.Type == TaskType::ChildTribe || task.Type == TaskType::Battle;
  const bool uses_grade_of_table = task.EventTypeValue == 0 && is_battle && record->TribeID == task.TribeID;
  return uses_grade_of_table ? task.Grade : record->Grade;
}

// Creates an enemy tribe that exists on this client only.
TribeInst& GenerateEnemy(int tribe_proto_id, int grade) {
  const TribeData* row = DataBank().GetTribeData(tribe_proto_id);
  TribeInst& enemy = *TribeInfo::GenerateTribeInst(0, tribe_proto_id, grade, "", 0, row ? row->MasterID : 0, false);
  enemy.UpgradeAllAvatarInsts(grade);
  return enemy;
}

// Whether the action is the creation, death or respawn of a hero. The server needs these to check the payment for a
// respawn.
bool IsAboutLifeOfHero(ActionType act_type, int inst_id) {
  const bool is_about_life = act_type == ActionType::CreateAvatar || act_type == ActionType::AvatarDeath ||
                             act_type == ActionType::HeroRespawn;
  const AvatarInst* avatar = is_about_life ? AvatarInfo::GetInst(inst_id) : nullptr;
  return avatar && avatar->Type == AvatarType::Hero;
}

CombatType CombatTypeOf(const BoxInst& box) {
  if (box.Type == BoxType::ThreeStar) return CombatType::ThreeStar;
  return box.Type == BoxType::Pirate ? CombatType::Pirate : CombatType::None;
}

}  // namespace

// Lets a new player begin with a battle, before he has seen his village.
void Common::BeginFirstBattle() {
  BattleInfo& info = BattleInfo::Instance();
  const bool is_already_requested = info.IsFirstBattle();
  if (is_already_requested) return;
  const bool is_asked_for = info.BeginTask(CommonManager::FirstTaskProtoID);
  if (!is_asked_for && CommonNetwork::Instance) CommonNetwork::Instance->ReturnToLogin(Texts::Get("BattleNotStarted"));
}

BattleInfo& BattleInfo::Instance() {
  static auto* instance = new BattleInfo;  // created at the first call, and never destroyed
  return *instance;
}

// Listens for the server's answers to requests for a battle.
BattleInfo::BattleInfo() {
  Listen(CommonNetwork::OnReturnToLogin, &BattleInfo::Initial);
  Listen(RecordEvents::OnGetTribeInstData, &BattleInfo::OnGetTribeInstData);
  Listen(BattleMessages::OnCreateCombatInstData, &BattleInfo::OnCreateCombatInstData);
  Listen(BattleMessages::OnGetCombatReplayDatas, &BattleInfo::OnGetCombatReplayDatas);
  Listen(Requests::OnRequestFailed, [this](NetProtocol id, const Requests::Failure& failure) {
    if (IsStartPreventedBy(id)) CancelStart(failure.IsAnswered ? "BattleNotStarted" : "BattleNoAnswer");
  });
}

// Whether a failed request prevents the battle that the player wants to start.
bool BattleInfo::IsStartPreventedBy(NetProtocol failed_request) const {
  if (!IsStartPending()) return false;
  // Before some duels, the client fetches the opponent's tribe. If that request has ended without the tribe, it has
  // failed.
  const bool has_fetch_failed = m_fetched_opponent_id > 0 && !m_fetch_request;
  if (has_fetch_failed) return true;
  return failed_request ==
         (IsReplay ? NetProtocol::EVENT_MGS_GET_COMBAT_RELAY_DATAS : NetProtocol::EVENT_MGS_CREATE_COMBATINST);
}

// Forgets the last battle, so that the next one can be requested.
void BattleInfo::Initial() {
  TribeInstID = TargetTribeInstID = FinishStars = TargetID = SceneID = BindTaskInstID = ExplorerHostProtoID = 0;
  WaitDataTribeInstID = m_fetched_opponent_id = NextPlaceID = 0;
  CurCombatInst = nullptr;
  CurCombatType = CombatType::None;
  IsReplay = false;
  ReplayLog.clear();
  m_guards.clear();
  m_timeout.Cancel();
}

void BattleInfo::SaveProductInfo(int product_id, int avatar_inst_id, int item_slot) {
  FromProductID = product_id;
  FromAvatarInstID = avatar_inst_id;
  FromItemSlot = item_slot;
}

TribeInst* BattleInfo::AttackTribeInst() const { return TribeInfo::GetInst(TribeInstID); }
TribeInst* BattleInfo::TargetTribeInst() const { return TribeInfo::GetInst(TargetTribeInstID); }

bool BattleInfo::IsFirstBattle() const {
  return CurCombatType == CombatType::Task && TargetID == CommonManager::FirstTaskProtoID;
}

bool BattleInfo::IsDefence() const { return IsReplay && CurCombatInst && !CurCombatInst->IsMine(); }

bool BattleInfo::IsForTheChief() const {
  if (IsReplay) return false;
  if (CurCombatType == CombatType::Act || CurCombatType == CombatType::HelpMe) return true;
  const TaskData* task = CurCombatType == CombatType::Task ? DataBank().TaskDB.Find(TargetID) : nullptr;
  if (!task) return false;
  const TaskType type = task->MyType();
  return type == TaskType::Elite || type == TaskType::Tower || type == TaskType::EndLess ||
         task->MyEventType() == TaskEventType::Explorer;
}

// Prepares the request for a battle. Returns false if no battle can be requested now.
bool BattleInfo::Prepare() {
  if (IsStartPending() || !AccountInfo::MyTribe()) return false;
  if (!CanSend(Guard::Game)) {  // no connection to the game server
    Warn("BattleNotStarted");
    return false;
  }
  Initial();  // forgets the last battle
  // If the player fights several battles in a row, IsFromMap describes where he started the first one.
  const bool follows_a_battle = static_cast<bool>(BattleManager::Instance);
  if (!follows_a_battle) IsFromMap = Common::Instance->CurGameState() == Common::GameState::Map;
  return true;
}

// Begins the battle for a level or another place on the sea map. Levels of chapters cost power.
bool BattleInfo::BeginTask(int task_id) {
  const TaskData* task = DataBank().TaskDB.Find(task_id);
  if (!task) {
    Log::Write(LogLevel::Warning, "BeginTask NOT FOUND TaskID = " + std::to_string(task_id));
    return false;
  }
  TribeInst* tribe = AccountInfo::MyTribe();
  if (tribe && tribe->Power < task->Power()) {
    Warn("NoPower");
    return false;
  }
  if (!Prepare()) return false;  // also returns false without a tribe, so `tribe` is not null below

  tribe->UsePower(task->Power());
  const TaskInst* record = tribe->FindTaskInstByProtoID(task_id);
  if (record) ExplorerHostProtoID = task->ParentID;  // not used at present
  // IsOnNewGround stays as it was if the player begins this battle at the end of another one.
  const bool follows_a_battle = static_cast<bool>(BattleManager::Instance);
  if (!follows_a_battle) IsOnNewGround = record && record->FinishStars <= 0;
  return BeginAgainstGenerated(CombatType::Task, task->TribeID, GradeOfEnemy(*task, record), task_id);
}

// Begins a battle against pirates, or against an opponent in the trial of stars. Both are stored as boxes.
bool BattleInfo::BeginCombatBoxInst(const BoxInst* box) {
  if (!box) return false;
  const int box_id = box->ID;
  // The box may stand for pirates who attack a ship on its voyage. If the time of the voyage has run out,
  // CheckPortEventState deletes the box.
  if (TaskInst* voyage = box->MyTaskInst()) voyage->CheckPortEventState();
  box = BoxInfo::GetInst(box_id);
  if (!box) {
    Warn("NotExistsCombatInst");
    return false;
  }
  const TribeData* enemy = DataBank().GetTribeData(box->BindTargetID);
  const bool is_beaten = box->State == BoxState::Finish;
  if (!enemy || is_beaten || !Prepare()) return false;  // Prepare returns false if no battle can begin now
  BindTaskInstID = box->BindInstID;                     // the task that the box belongs to, such as the voyage
  return BeginAgainstGenerated(CombatTypeOf(*box), enemy->ID, enemy->Grade, box->ID);
}

bool BattleInfo::BeginCombatHelpMeTask(const ShareInst& share) {
  if (!Prepare()) return false;
  BindTaskInstID = share.TaskInstID;
  return BeginAgainstGenerated(CombatType::HelpMe, share.ProtoID, share.Grade, share.ID);
}

bool BattleInfo::BeginCombatActivityTribe(const ActivityInst* activity, PlayerInst* player) {
  if (!activity || !Prepare()) return false;
  CurPlayerInst = player;
  return StartCombatLog(CombatType::Act, activity->TargetTribeInstID, activity->ID);
}

bool BattleInfo::BeginCombatIslandTribe(int island_inst_id, bool use_diamond) {
  IslandInst* island = IslandInfo::GetInst(island_inst_id);
  if (!island || !Prepare()) return false;
  MyIslandInst = island;
  return StartCombatLog(CombatType::Island, island->TargetID, island_inst_id, use_diamond);
}

// Begins a duel with another player's tribe. In the arena, the client usually knows the opponent's formation already.
// Otherwise it first fetches the tribe.
bool BattleInfo::BeginAgainst(CombatType type, int tribe_inst_id) {
  if (!Prepare()) return false;
  const TribeInst* shown = type == CombatType::PK ? TribeInfo::GetInst(tribe_inst_id) : nullptr;
  const bool is_formation_known = shown && shown->TotalDatas;  // TotalDatas: the server has sent the whole tribe
  if (is_formation_known) {
    StartFogFill(Texts::Get("WaitingForBattle"));  // lets fog cover the screen
    return StartCombatLog(type, tribe_inst_id);    // requests the battle, and starts the timeout by itself
  }
  // When the server has sent the opponent's tribe, OnGetTribeInstData requests a battle of this type.
  CurCombatType = type;
  FetchOpponent(tribe_inst_id);
  StartTimeout();
  StartFogFill(Texts::Get("WaitingForBattle"));
  return true;
}

// Asks the server for the tribe of a duel's opponent. OnGetTribeInstData continues with the reply.
void BattleInfo::FetchOpponent(int tribe_inst_id) {
  WaitDataTribeInstID = AccountInfo::TribeInstID;  // the attacker's ID; makes IsStartPending return true
  m_fetched_opponent_id = tribe_inst_id;
  m_fetch_request = TribeMessages::SubmitGetTribeByID(tribe_inst_id, /*totaldatas=*/true);
  m_fetch_request.OnConfirmed([this] {
    // If the reply contained the opponent's tribe, OnGetTribeInstData has set m_fetched_opponent_id to 0.
    const bool was_tribe_missing = m_fetched_opponent_id > 0;
    if (was_tribe_missing) CancelStart("BattleNotStarted");
  });
}

// Called when the server has sent a tribe. If the tribe is the opponent in a duel, requests the battle.
void BattleInfo::OnGetTribeInstData(TribeInst& tribe) {
  const bool is_opponent = m_fetched_opponent_id > 0 && tribe.ID == m_fetched_opponent_id;
  if (!is_opponent) return;
  m_fetched_opponent_id = 0;
  StartCombatLog(CurCombatType, tribe.ID);
}

bool BattleInfo::BeginAgainstGenerated(CombatType type, int tribe_proto_id, int grade, int target_id) {
  return StartCombatLog(type, GenerateEnemy(tribe_proto_id, grade).ID, target_id);
}

// Despite its name, this function writes no log: it asks the server to create a battle. OnCreateCombatInstData
// continues with the reply.
bool BattleInfo::StartCombatLog(CombatType type, int target_tribe_inst_id, int target_id, bool use_diamond) {
  CurCombatType = type;
  TargetID = target_id;
  TribeInstID = WaitDataTribeInstID = AccountInfo::TribeInstID;  // IsStartPending now returns true
  TargetTribeInstID = target_tribe_inst_id;
  if (!BattleMessages::SubmitCombatInstCreate(type, TribeInstID, target_tribe_inst_id, target_id, use_diamond)) {
    CancelStart("BattleNotStarted");
    return false;
  }
  StartTimeout();
  // Lets fog cover the screen. For duels, BeginAgainst does that.
  if (!IsDuel()) StartFogFill(Texts::Get("WaitingForBattle"));
  return true;
}

// Asks the server for the log of a finished battle, to replay it. OnGetCombatReplayDatas continues with the reply.
bool BattleInfo::BeginCombatReplay(CombatInst& combat) {
  if (!Prepare()) return false;  // no battle can begin now
  IsReplay = true;
  CurCombatInst = &combat;
  CurCombatType = combat.MyType();
  WaitDataTribeInstID = combat.TribeInstID;
  BattleMessages::SubmitGetCombatRelayDatas(combat.ID);
  StartTimeout();
  StartFogFill(Texts::Get("WaitingForBattle"));  // lets fog cover the screen
  return true;
}

void BattleInfo::StartTimeout() {
  if (!CommonNetwork::Instance) return;
  m_timeout = CommonNetwork::Instance->After(Timeout, [this] { CancelStart("BattleNoAnswer"); });
}

// Called when the server has answered a request for a battle. If the battle was refused, `combat` is null.
void BattleInfo::OnCreateCombatInstData(CombatInst* combat, TribeInst* tribe,
                                        const std::vector<AvatarInst*>& warriors) {
  if (!IsStartPending() || IsReplay) return;
  if (!combat) return CancelStart("");  // no text: the player has already seen a warning
  // StartCombatLog has stored the ID of the player's tribe in WaitDataTribeInstID.
  const int own_tribe_id = WaitDataTribeInstID;
  const bool is_own_battle = combat->TribeInstID == own_tribe_id || (tribe && tribe->ID == own_tribe_id);
  if (!is_own_battle) return;
  CurCombatInst = combat;
  CurCombatType = combat->MyType();
  m_guards.assign(warriors.begin(), warriors.end());  // the defenders of an island; empty in other battles
  TryLoadBattleScene();
}

// Called when the server has sent the log of a finished battle, and copies of its tribes. Begins the replay.
void BattleInfo::OnGetCombatReplayDatas(int combat_inst_id, TribeInst* att_tribe, TribeInst* target_tribe,
                                        const std::vector<ActionInst*>& log) {
  if (!IsStartPending() || !IsReplay) return;
  const bool is_other_battle = combat_inst_id > 0 && combat_inst_id != CurCombatInst->ID;
  if (is_other_battle) return;
  if (!att_tribe) return CancelStart("BattleNoReplay");
  if (!target_tribe) {
    // The server does not store the tribes of pirates. So the client generates one for the replay from a table row.
    const TribeData* pirates = PiratesOf(*CurCombatInst);
    if (!pirates) return CancelStart("BattleNoReplay");
    TargetTribeInstID = GenerateEnemy(pirates->ID, pirates->Grade).ID;
  }
  ReplayLog.assign(log.begin(), log.end());
  TryLoadBattleScene();
}

void BattleInfo::TryLoadBattleScene() {
  WaitDataTribeInstID = 0;
  m_timeout.Cancel();
  LoadWhenClosed(IsForTheChief() ? Common::Instance->SceneBattleHero : Common::Instance->SceneBattle);
}

// Gives up the requested battle and shows the reason. `warning_key` is empty if the player has already seen a warning.
void BattleInfo::CancelStart(const std::string& warning_key) {
  const bool was_first_battle = IsFirstBattle();
  // These values are still needed after Initial() has cleared them.
  const CombatType type = CurCombatType;
  const int target_id = TargetID, bound_task_id = BindTaskInstID;
  TribeInst* enemy = TargetTribeInst();
  const bool was_generated = enemy && !enemy->Permanent;  // for this battle only (GenerateEnemy)
  if (was_generated) TribeInfo::RemoveInst(*enemy, /*delete_db=*/false);
  Initial();
  OpenCurtain();
  if (was_first_battle && CommonNetwork::Instance) return ReturnNewPlayerToLogin(warning_key);
  if (!warning_key.empty()) Warn(warning_key);

  // Leaves the scene of the last battle, if it is still open.
  BattleManager* last_battle = BattleManager::Instance.Get();
  if (!last_battle) return;
  // HomeScreen needs these values to choose whether the player returns to the sea map or to the village.
  CurCombatType = type;
  TargetID = target_id;
  BindTaskInstID = bound_task_id;
  FinishStars = last_battle->FinishStars();
  last_battle->ContinueOnceRead();  // leaves the scene after two seconds
}

// Called if the first battle of a new player cannot begin. He cannot go home instead, because he must win it first.
void BattleInfo::ReturnNewPlayerToLogin(const std::string& warning_key) {
  if (CommonNetwork::Instance->IsReconnectingAtLogin()) return;
  CommonNetwork::Instance->ReturnToLogin(Texts::Get(warning_key.empty() ? "BattleNotStarted" : warning_key));
}

void BattleInfo::LoadHome() { LoadScene(Common::Instance->SceneHome, AccountInfo::TribeInstID); }

// Logs an action of a unit or building in the running battle, and sends it to the server.
bool BattleInfo::AddPlayerAction(ActionType act_type, int team, int inst_id, int gamebeh_id, int obj_id, int target_id,
                                 Vec3 pos) {
  const BattleManager* battle = BattleManager::Instance.Get();
  if (!battle) return false;
  // In levels of the type Tower, only the creation, death and respawn of heroes are logged.
  const bool is_tower = battle->MyTaskData() && battle->MyTaskData()->Type == TaskType::Tower;
  if (is_tower && !IsAboutLifeOfHero(act_type, inst_id)) return true;
  const float time = battle->CurBattleTime();
  const bool has_begun = battle->IsRunning() && time > 0;
  if (!has_begun || !battle->IsNormalPlay() || !CurCombatInst || CurCombatInst->IsFinished) return false;

  ActionInst& action = *Create<ActionInst>();
  action.ActionTypeValue = act_type;
  action.ActionTime = time;
  action.Team = team;
  action.ActionInstID = inst_id;
  action.ActionGameID = gamebeh_id;
  action.TargetObjcetID = obj_id;
  action.TargetGameID = target_id;
  action.PosX = pos.x;
  action.PosY = pos.y;
  action.PosZ = pos.z;
  const bool is_allowed = CurCombatInst->DoPlayerAction(action);
  if (!is_allowed) return false;
  BattleMessages::SubmitActionInstCreate(AccountInfo::TribeInstID, CurCombatInst->ID, act_type, team, inst_id,
                                         gamebeh_id, obj_id, time, pos.x, pos.y, pos.z, target_id);
  return true;
}

bool BattleInfo::PayForRespawn(const AvatarInst& hero) {
  return AddPlayerAction(ActionType::HeroRespawn, AttackingTeam, hero.ID, 0, 0, 0, {});
}

AvatarInst* BattleInfo::FindAvatarInstByBuilding(int building_inst_id) const {
  const auto found = std::ranges::find_if(
      m_guards, [&](const AvatarInst* each) { return each->CurBuildingInstID == building_inst_id; });
  return found == m_guards.end() ? nullptr : static_cast<AvatarInst*>(*found);
}
