#include <algorithm>

#include "app/scenes/UIFogBoard.h"
#include "app/widgets/Looks.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "battle/UIStarRuleItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Log.h"
#include "platform/storage/Preferences.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

namespace {

// How many souls the player can collect in a battle, according to the rewards in its record.
int SoulsOf(const CombatInst* combat) {
  if (!combat) return 0;
  for (const ProductStack& reward : combat->GetAttackRewards()) {
    if (reward.MyData() && reward.MyData()->Type == ProductType::Soul) return reward.Count;
  }
  return 0;
}

// Returns the x coordinate at which the enemy's buildings begin or, in duels, the minimum length of the field.
float ChooseBuildingStart(const BattleInfo& info, const TribeData* enemy, float otherwise) {
  if (info.IsDuel()) return 1500;
  if (enemy && enemy->DistFromStart > 0) return static_cast<float>(enemy->DistFromStart);
  return info.CurCombatType == CombatType::Act ? 5000 : otherwise;
}

}  // namespace

// Sets up the battle that BattleInfo describes. If necessary data are missing, the player returns home instead.
void BattleManager::InitialBattle(BattlePlayMode mode) {
  BattleInfo& info = BattleInfo::Instance();
  ResetBattle();
  const bool is_replay = mode == BattlePlayMode::Replay || info.IsReplay;
  MyPlayMode = is_replay ? BattlePlayMode::Replay : BattlePlayMode::Normal;
  RemainSoulCount = SoulsOf(info.CurCombatInst);  // the most souls that the player can collect
  if (!ChooseTribes()) return DoContinue();       // leaves the battle and loads the village

  if (info.CurCombatType == CombatType::PK) {  // automatic play is always on in the arena
    SetAutoBattleHero(true);
    SetAutoBattleWarrior(true);
  }
  InitialDisplay();
  InitialField();
  if (m_task_data) {       // the battle is a level
    InitialSceneLayout();  // before the formations, because a level can have a hero who fights instead of the tribe's
    CreateBattleMissions();
  }
  InitialFormation(AttackingTeam);
  InitialFormation(DefendingTeam);
  OnBattleInitialized();

  // How far the camera looks ahead of the unit that it follows.
  const bool is_unit_in_the_middle = MyHeroMarginLeft < 0;
  m_hero_delta_cam = is_unit_in_the_middle ? 0 : WorldManager::ScreenWidth() / 2 - MyHeroMarginLeft;
  m_known_tribe_grade = TribeInstList[AttackingTeam]->Grade;  // RisenFromGrade compares it with the new grade
  OpenCurtainAndStart();
  LogLine("Finish Initial Battle.");
}

// Removes everything that is left of the last battle, because the next one may take place in the same scene.
void BattleManager::ResetBattle() {
  m_outcome = {};
  ChangeBattleStatus(BattleStage::None);
  StopRoutines();
  ClearButtonList();
  ClearTotalAvatars();
  if (WorldManager::Instance) WorldManager::Instance->ClearScene();
  ClearTempDatas();
  if (DynamicRoot) DynamicRoot->DestroyChildren();  // souls that still fly would count for the next battle
  for (const Ref<UIStarRuleItem>& line : m_star_rules) {
    if (line) line->Object().Destroy();
  }
  m_star_rules.clear();

  m_super_food = false;  // food grows at the normal rate again
  TaskID = CurSoulCount = m_won_wood = 0;
  m_cur_battle_time = m_lost_time = 0;
  m_my_score = 0;
  m_second_tick = m_field_tick = {};
  m_task_data = nullptr;
  m_activity_inst = nullptr;
  m_player_inst = nullptr;
  m_robbed_ship = nullptr;
  m_finish_rule = {};
  m_next_hero_seconds = m_inherited_food = {};
  m_spawn_queues = {};
  CurHeroInstList = {};
  WaitHeroInstList = FighterInstList = {};
  m_next_warriors.clear();
  AvatarResultDB.clear();
  m_cur_collections.clear();
  // The last battle may have changed these durations. The next battle begins with the usual values of the scene.
  SuperTime = m_default_super_time;   // the time limit of the battle
  m_super_food_seconds = DoubleTime;  // when only this many seconds are left, food grows twice as fast ("super food")
}

void BattleManager::ClearTotalAvatars() {
  HeroAvatarList = {};
  m_followed_unit = nullptr;
  if (WorldManager::Instance) WorldManager::Instance->StopBindingCamera();
  for (Avatar* unit : AllUnits()) RemoveUnit(*unit);
  m_level_units.clear();
  m_defending_bosses.clear();
  m_attacking_bosses.clear();
}

void BattleManager::RemoveUnit(Avatar& unit) {
  unit.ClearAllBullets();
  unit.RemoveAvatar(false);
  if (!unit.AddToManager) unit.Object().Destroy();
}

// Deletes the records that exist for this battle only. Remove the units first (ClearTotalAvatars), as they use these
// records.
void BattleManager::ClearTempDatas() {
  m_battle_records.clear();
  m_generated_records.clear();
  for (TribeInst* tribe : std::exchange(TribeInstList, {})) {
    if (tribe && !tribe->Permanent) TribeInfo::RemoveInst(*tribe, false);
  }
}

// Finds the tribes that fight, and the battle's level or activity. Returns false if necessary data are missing.
bool BattleManager::ChooseTribes() {
  const BattleInfo& info = BattleInfo::Instance();
  const CombatInst* combat = info.CurCombatInst;
  m_is_first_battle = !IsReplay() && info.IsFirstBattle();
  TribeInstList = {info.AttackTribeInst(), info.TargetTribeInst()};
  if (IsReplay() && combat) {
    PrepareReplayOf(*combat);
  } else if (info.CurCombatType == CombatType::Task) {
    TaskID = info.TargetID;  // the level
    m_task_data = DataBank().TaskDB.Find(TaskID);
  } else if (info.CurCombatType == CombatType::Act) {
    if (!InitialActivity()) return false;
  }
  return TribeInstList[AttackingTeam] && TribeInstList[DefendingTeam] && WorldManager::Instance;
}

// Finds the tribes and the time limit for a replay. The server sends copies of the tribes, except those of pirates,
// which the client generates.
void BattleManager::PrepareReplayOf(const CombatInst& combat) {
  constexpr int Delta = CommonManager::CombatDeltaID;  // the ID of a copy is that of the original tribe plus Delta
  TribeInstList[AttackingTeam] = TribeInfo::GetInst(combat.TribeInstID + Delta);
  const bool is_enemy_generated = TribeInstList[DefendingTeam] != nullptr;
  if (!is_enemy_generated) TribeInstList[DefendingTeam] = TribeInfo::GetInst(combat.TargetTribeInstID + Delta);
  // SuperTime is the time limit: the replay must not last longer than the original battle.
  if (combat.TotalTime > 0) SuperTime = std::min(SuperTime, combat.TotalTime);
  m_super_food_seconds = 0;  // a replay has no last part in which food grows faster
}

// Chooses the counters and buttons that this kind of battle needs, and gives them their first values. They become
// visible when the fight begins.
void BattleManager::InitialDisplay() {
  // A drag moves the camera, unless the player steers the hero.
  const bool can_drag_steer_hero = DoHeroesWalkOnField() && !m_auto_battle_hero;
  ChangeDrapSceneState(/*can_drag=*/!can_drag_steer_hero);
  ShowControls(false);         // until the fight begins
  SetShown(WoodsRoot, false);  // until the player wins wood
  SetShown(MoneyRoot, BattleInfo::Instance().CurCombatType == CombatType::Pirate);
  SetShown(SoulRoot, RemainSoulCount > 0);
  SetShown(RankRoot, m_activity_inst != nullptr);
  SetShown(UIBtnPause, !m_is_first_battle);
  SetShown(UIBtnQuit, DoHeroesWalkOnField() && !m_is_first_battle);
  SetAvailable(BtnSpeed, !IsWorldBoss());
  SetText(UILabelCollection, 0);
  SetText(UILabelMyScore, 0);
  ShowTime(UILabelCountDown, CeilToInt(SuperTime));  // SuperTime is the time limit of the battle
  SetText(UILabelMyName, EscapeMarkup(TribeInstList[AttackingTeam]->Name));
  SetText(UILabelTargetName, EscapeMarkup(TribeInstList[DefendingTeam]->Name));
  BGMusic::Instance->PlayBGM();  // chooses the music again, because an enemy can have its own
}

std::string BattleManager::OwnMusic() const {
  const TribeData* enemy = TribeInstList[DefendingTeam] ? TribeInstList[DefendingTeam]->MyData() : nullptr;
  return enemy ? enemy->Music : "";
}

// Places the buildings on the field, and opens the boards with the hit points of the homes.
void BattleManager::InitialField() {
  WorldManager& world = *WorldManager::Instance;
  const TribeInst& attacker = *TribeInstList[AttackingTeam];
  const TribeInst& enemy = *TribeInstList[DefendingTeam];
  // Lets the camera look beyond the left end of the field, so that the panels at the left edge of the screen do not
  // cover a hero who stands there.
  if (DoHeroesWalkOnField()) world.RoomBeforeStart = MyHeroMarginLeft;
  world.BuildingStartPosX = ChooseBuildingStart(BattleInfo::Instance(), enemy.MyData(), world.BuildingStartPosX);
  // Without a scene name, InitialWorld chooses the scenery itself.
  world.InitialWorld(enemy.ID, /*scene_name=*/"");
  world.LoadScene(enemy.ID, attacker.ID);
  if (DoHeroesWalkOnField()) {
    // Before the fight, a panel can cover the middle of the screen. So the player's hero is shown near the left edge.
    constexpr float FieldToEdge = 200;  // from the left edge of the screen to the left end of the field
    const float camera_x = world.MarginLeft() + WorldManager::ScreenWidth() / 2 - FieldToEdge;
    world.UpdateCameraPos({camera_x}, /*check_bound=*/true);
  }
  // Stores in each building how far it is from the end of the field that its team wants to reach.
  for (const Ref<Building>& each : world.BuildingList()) {
    const float goal_x = each->Team == DefendingTeam ? world.MarginLeft() : world.MarginRight();
    each->CurDistToTarget = std::abs(goal_x - each->CurEdgeFrontPos().x);
  }
  // Opens the boards with the hit points.
  if (world.HomeList[AttackingTeam]) CreateFriendInfo(*world.HomeList[AttackingTeam]);
  if (HasEnemyHome()) CreateTargetInfo(*world.HomeList[DefendingTeam]);
}

// Whether the enemy has a home that must be destroyed. Some enemies have a prison in its place. They are beaten when
// their last boss dies.
bool BattleManager::HasEnemyHome() {
  const Ref<Building>& home = WorldManager::Instance->HomeList[DefendingTeam];
  return home && home->ProtoID != CommonManager::PrisonProtoID;
}

// --- who fights ---

AvatarInst* BattleManager::GenerateRecord(int proto_id, int grade) {
  AvatarInst* record = AvatarInfo::GenerateTemporary(proto_id, grade);
  if (record) m_generated_records.emplace_back(record);
  return record;
}

AvatarInst* BattleManager::BattleRecord(int proto_id, int grade) {
  AvatarInst*& record = m_battle_records[{proto_id, grade}];
  if (!record) record = GenerateRecord(proto_id, grade);
  return record;
}

// A level can have a table of additional warriors: units that are on the field from the start, and cards that the
// player can use in this level only.
void BattleManager::InitialSceneLayout() {
  const std::vector<SceneData>* rows = DataBank().SceneDB.Find(m_task_data->SceneID);
  BattleInfo::Instance().SceneID = rows && !rows->empty() ? m_task_data->SceneID : 0;
  if (!rows) return;
  RecordsByRowAndGrade records;
  for (const SceneData& row : *rows) PlaceLayoutRow(row, records);
}

// Applies a row of the level's table, which can give the player a hero or a card, or put a unit on the field.
void BattleManager::PlaceLayoutRow(const SceneData& row, RecordsByRowAndGrade& records) {
  const AvatarData* kind = DataBank().AvatarDB.Find(row.ProtoID);
  if (!kind) return;
  AvatarInst*& record = records[{row.ProtoID, row.Grade}];  // rows of the same kind and grade share one
  if (!record) record = GenerateLayoutRecord(row);

  if (kind->Type == AvatarType::Hero) CurHeroInstList[AttackingTeam] = record;  // the player fights with this hero
  std::vector<RecordPtr<AvatarInst>>& cards = FighterInstList[AttackingTeam];
  const bool has_card = std::ranges::count(cards, RecordPtr<AvatarInst>(record)) > 0;
  if (kind->Type == AvatarType::Warrior && !row.IsEnermy && !has_card) cards.push_back(record);

  constexpr float Offstage = -2000;  // rows with this PosX or less place no unit on the field
  if (row.PosX > Offstage) PlaceLayoutUnit(row, *record);
}

// Generates the record for a row of the level's table. Warriors and bosses get up to five additional stars.
AvatarInst* BattleManager::GenerateLayoutRecord(const SceneData& row) {
  constexpr int ExtraStars = 5;
  AvatarInst* record = GenerateRecord(row.ProtoID, row.Grade);
  const bool is_hero = record->Type == AvatarType::Hero;
  for (int i = 0; i < ExtraStars && !is_hero; ++i) record->PlusStars(/*skip=*/true);  // skips the payment
  return record;
}

// Creates a unit on the field, where it waits until the fight begins.
void BattleManager::PlaceLayoutUnit(const SceneData& row, const AvatarInst& record) {
  const Vec3 place{row.PosX, row.PosY};
  const int team = row.IsEnermy ? DefendingTeam : AttackingTeam;
  Avatar* unit =
      AvatarManager::CreateAvatar(record.ID, {.Pooled = true, .Team = team, .HasAI = true, .StartPos = place});
  if (!unit) return;
  // CreateAvatar has put the unit in a lane of its own choice.
  unit->DefaultY = row.PosY;
  unit->SetPosition(place);
  unit->SetEnable(false);
  m_level_units.push_back(unit);
}

// Prepares the heroes and warriors of the tribe's formation. One hero fights, and the others wait until he is dead.
void BattleManager::InitialFormation(int team) {
  const TribeInst& tribe = *TribeInstList[team];
  RecordPtr<AvatarInst>& hero = CurHeroInstList[team];  // already set if the level has a hero of its own
  for (const PositionInst* position : tribe.GetGroupPositions(tribe.CurFormationID, /*atype=*/AvatarType::None)) {
    AvatarInst* record = position->MyAvatarInst();
    if (!record || record == hero) continue;
    if (record->Type == AvatarType::Warrior) {
      FighterInstList[team].push_back(record);
      if (IsNormalPlay()) record->Count = 0;  // counts how many units of this warrior are lost in the battle
    } else if (record->Type == AvatarType::Hero) {
      if (hero) {
        WaitHeroInstList[team].push_back(record);
      } else {
        hero = record;
      }
    }
  }
  // If neither the level nor the formation has a hero, the tribe's chief fights, provided that he is a hero.
  AvatarInst* chief = tribe.MasterAvatarInst();
  if (!hero && chief && chief->Type == AvatarType::Hero) hero = chief;

  // In his first battle, a new player gets a hero who was generated for this battle only. This hero gets better
  // equipment.
  const bool is_hero_of_new_player = m_is_first_battle && team == AttackingTeam && hero && !hero->Permanent;
  if (is_hero_of_new_player) UpgradeEquipmentOf(*hero);
  CreateHeroAvatar(team, hero);
}

// Upgrades each piece of the hero's equipment as far as possible.
void BattleManager::UpgradeEquipmentOf(AvatarInst& generated_hero) {
  for (EquipInst* piece : generated_hero.EquipInstList()) piece->Upgrade(PayWith::GoodsAndDiamonds, /*to_top=*/true);
}

// Returns where a new hero appears: at his team's end of the field. Attackers keep away from enemies, but stay on the
// screen. Heroes who do not walk on the field are placed outside the screen.
Vec3 BattleManager::LandingOfHero(int team) const {
  const WorldManager& world = *WorldManager::Instance;
  const Vec3 line = team == AttackingTeam ? world.StartLine : world.EndLine;
  if (!DoHeroesWalkOnField()) {
    constexpr float OutsideTheScreen = 1000;
    return line - Vec3{Forward(team) * OutsideTheScreen};
  }
  if (team == DefendingTeam) return line;

  constexpr float DistanceToEnemies = 500, DistanceToEdge = 130;
  float x = line.x;
  for (const Avatar* enemy : TotalAvatarList[DefendingTeam].Units()) {
    x = std::min(x, enemy->CurPos().x - DistanceToEnemies);
  }
  const float leftmost = line.x - std::max(world.RoomBeforeStart - DistanceToEdge, 0.0f);  // still on screen
  return {std::max(x, leftmost)};
}

// Creates the figure of a hero. If HeroAvatarList still has his figure, resets its state instead. If it has the figure
// of another hero, removes that figure first.
Avatar* BattleManager::CreateHeroAvatar(int team, const AvatarInst* inst) {
  if (!inst) return nullptr;
  const Vec3 start = LandingOfHero(team);
  if (Avatar* hero = HeroAvatarList[team].Get()) {
    const bool is_same = hero->InstID == inst->ID;
    if (is_same) {
      hero->ResetState(team, /*has_ai=*/false, start);
      return hero;
    }
    HeroAvatarList[team] = nullptr;
    RemoveUnit(*hero);
  }
  return AvatarManager::CreateAvatar(inst->ID, {.Team = team, .StartPos = start});
}

// --- the start ---

void BattleManager::OpenCurtainAndStart() {
  UIFogBoard* curtain = FogRoot ? Common::Instance->FogBoard() : nullptr;
  if (!curtain) return Run(Later(0.1f, &BattleManager::PrepareOrStart));
  curtain->AnimatedClearWindow();
  curtain->WhenFinished(*this, &BattleManager::PrepareOrStart);
}

// Before most battles, a panel lets the player choose a boss and a horse. Other battles start at once.
void BattleManager::PrepareOrStart() {
  if (m_stage != BattleStage::None) return;
  const CombatType type = BattleInfo::Instance().CurCombatType;
  const bool has_own_warriors = type == CombatType::Task && (!m_task_data || m_task_data->SceneID > 0);
  const bool can_choose = IsNormalPlay() && type != CombatType::PK && !has_own_warriors;
  const bool is_choosing = can_choose && CreatePrepareUI();
  if (!is_choosing) StartBattle();
}

void BattleManager::StartBattle() {
  if (m_stage == BattleStage::None) BeginFight();
  if (m_stage != BattleStage::Over) ApplySpeed(Preferences::Float(SpeedKey, 1));
}

// The fight starts: shows the controls, lets the waiting units act, and creates what only exists during the fight.
void BattleManager::BeginFight() {
  ChangeBattleStatus(BattleStage::Start);
  ShowControls(true);
  if (IsReplay()) {
    SetShown(BottomRoot, false);  // hides the player's cards and buttons, which do nothing in a replay
    m_replay.Begin(*this, BattleInfo::Instance().ReplayLog);
  }
  ShowOwnEndOfField();
  if (BattleInfo::Instance().CurCombatType == CombatType::Pirate) StartPirates();
  StartActivity();
  for (const PooledRef<Avatar>& unit : m_level_units) {  // they have waited on the field
    if (unit) unit->SetEnable(true);
  }
  InitialStarRules();
  // Deals the cards of the player's warriors. In battles without heroes on the field, BuildingHomePK does that.
  if (DoHeroesWalkOnField()) {
    m_next_warriors = FighterInstList[AttackingTeam];
    Run(CreateAvatarIconsInTurn());
  }
  Common::PlaySound(AudioOnStart);
  OnBattleStart();
  if (!Common::Instance->AutoPilot) return;  // AutoPilot, a help for developers, wins each battle at once
  SetFinishStars(AllStars);
  GameOver();
}

// Lets the camera glide to the player's hero or, if heroes do not walk on the field, to the left end of the field.
void BattleManager::ShowOwnEndOfField() {
  constexpr float GlideSeconds = 0.5f;
  if (DoHeroesWalkOnField()) return FollowForemostUnit(GlideSeconds);
  WorldManager& world = *WorldManager::Instance;
  const float middle_of_screen = world.MarginLeft() + WorldManager::ScreenWidth() / 2;
  world.MoveCameraToPos({middle_of_screen}, GlideSeconds, /*check_bound=*/true);
}

// Deals the cards of the player's warriors one after the other.
Routine BattleManager::CreateAvatarIconsInTurn() {
  InitialFighterSlots(static_cast<int>(FighterInstList[AttackingTeam].size()));
  for (std::size_t i = 0; i < FighterInstList[AttackingTeam].size(); ++i) {
    co_await Seconds(0.25f);
    CreateAvatarIcon(FighterInstList[AttackingTeam][i]);
  }
}

// Shows the three objectives of a level. Each objective that is met earns a star.
void BattleManager::InitialStarRules() {
  if (!m_task_data || !m_task_data->IsChapterChild()) return;
  const TaskData& task = *m_task_data;
  m_finish_rule = {task.StarRule1, task.StarTarget1, task.StarValue1};
  CreateStarRuleItem(task.StarRule1, task.StarTarget1, task.StarValue1);
  CreateStarRuleItem(task.StarRule2, task.StarTarget2, task.StarValue2);
  CreateStarRuleItem(task.StarRule3, task.StarTarget3, task.StarValue3);
  if (Grid* grid = StarRuleRoot ? StarRuleRoot->Get<Grid>() : nullptr) grid->Reposition();
}

// Creates the line for one objective of the level. The line also counts the objective's progress, so it is created even
// if the scene has no place to show it.
void BattleManager::CreateStarRuleItem(int rule, int target, int value) {
  UIStarRuleItem* line = PrefabStarRuleItem.Create(StarRuleRoot.Get());
  if (!line) line = &SceneObject::Create("StarRule", &Object())->Add<UIStarRuleItem>();
  line->Create(rule, target, value);
  m_star_rules.push_back(line);
}
