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

int SoulsOf(const CombatInst* combat) {
  if (!combat) return 0;
  for (const ProductStack& reward : combat->GetAttackRewards()) {
    if (reward.MyData() && reward.MyData()->Type == ProductType::Soul) return reward.Count;
  }
  return 0;
}

// Where the enemy's buildings begin.
float EnemyLine(const BattleInfo& ticket, const TribeData* enemy, float otherwise) {
  if (ticket.IsDuel()) return 1500;
  if (enemy && enemy->DistFromStart > 0) return static_cast<float>(enemy->DistFromStart);
  return ticket.CurCombatType == CombatType::Act ? 5000 : otherwise;
}

}  // namespace

void BattleManager::InitialBattle(BattlePlayMode mode) {
  BattleInfo& ticket = BattleInfo::Instance();
  ResetBattle();
  MyPlayMode = mode == BattlePlayMode::Replay || ticket.IsReplay ? BattlePlayMode::Replay : BattlePlayMode::Normal;
  RemainSoulCount = SoulsOf(ticket.CurCombatInst);
  if (!ChooseTribes()) return DoContinue();

  if (ticket.CurCombatType == CombatType::PK) {
    SetAutoBattleHero(true);
    SetAutoBattleWarrior(true);
  }
  InitialDisplay();
  InitialField();
  if (m_task_data) {
    InitialSceneLayout();
    CreateBattleMissions();
  }
  InitialFormation(0);
  InitialFormation(1);
  OnBattleInitialized();

  m_hero_delta_cam = MyHeroMarginLeft >= 0 ? WorldManager::ScreenWidth() / 2 - MyHeroMarginLeft : 0;
  m_last_tribe_grade = TribeInstList[0]->Grade;
  OpenCurtainAndStart();
  LogLine("Finish Initial Battle.");
}

// Nothing is left of a battle before this one.
void BattleManager::ResetBattle() {
  m_decided_stars.reset();
  ChangeBattleStatus(BattleStage::None);
  StopRoutines();
  ClearButtonList();
  ClearTotalAvatars();
  if (WorldManager::Instance) WorldManager::Instance->ClearScene();
  ClearTempDatas();
  if (DynamicRoot) DynamicRoot->DestroyChildren();  // souls that still fly would be paid by this one
  for (const Ref<UIStarRuleItem>& line : std::exchange(m_starrule_item_list, {})) {
    if (line) line->Object().Destroy();
  }

  m_is_win = m_has_do_finish = m_has_continue = m_skip_game_result = m_super_food = false;
  TaskID = m_finish_stars = CurSoulCount = m_total_reward_woods = 0;
  m_cur_battle_time = m_lost_time = 0;
  m_my_score = 0;
  m_second_tick = m_field_tick = {};
  m_task_data = nullptr;
  m_activity_inst = nullptr;
  m_player_inst = nullptr;
  m_voyage = nullptr;
  m_finish_rule = {};
  m_wait_hero_spawns = m_remain_food = {};
  m_wait_to_create_list = {};
  CurHeroInstList = {};
  WaitHeroInstList = FighterInstList = {};
  m_warrior_turns.clear();
  AvatarResultDB.clear();
  m_cur_collections.clear();
  m_reward_list.clear();
  SuperTime = m_scene_super_time;
  m_double_time = DoubleTime;
}

void BattleManager::ClearTotalAvatars() {
  HeroAvatarList = {};
  m_cur_bind_avatar = nullptr;
  if (WorldManager::Instance) WorldManager::Instance->StopBindingCamera();
  for (Avatar* unit : AllUnits()) RemoveUnit(*unit);
  m_scene_avatar_list.clear();
  m_enermy_boss_list.clear();
  m_friend_boss_list.clear();
}

void BattleManager::RemoveUnit(Avatar& unit) {
  unit.ClearAllBullets();
  unit.RemoveAvatar(false);
  if (!unit.AddToManager) unit.Object().Destroy();
}

// The generated tribes and records stay for as long as their figures stand.
void BattleManager::ClearTempDatas() {
  m_battle_records.clear();
  m_own_records.clear();
  for (TribeInst* tribe : std::exchange(TribeInstList, {})) {
    if (tribe && !tribe->Permanent) TribeInfo::RemoveInst(*tribe, false);
  }
}

bool BattleManager::ChooseTribes() {
  const BattleInfo& ticket = BattleInfo::Instance();
  m_is_first_battle = !IsReplay() && ticket.IsFirstBattle();
  TribeInstList = {ticket.AttackTribeInst(), ticket.TargetTribeInst()};
  if (const CombatInst* combat = ticket.CurCombatInst; combat && IsReplay()) {
    TribeInstList[0] = TribeInfo::GetInst(combat->TribeInstID + CommonManager::CombatDeltaID);
    if (!TribeInstList[1])
      TribeInstList[1] = TribeInfo::GetInst(combat->TargetTribeInstID + CommonManager::CombatDeltaID);
    if (combat->TotalTime > 0) SuperTime = std::min(SuperTime, combat->TotalTime);  // and then its result
    m_double_time = 0;
  } else if (ticket.CurCombatType == CombatType::Task) {
    TaskID = ticket.TargetID;
    m_task_data = DataBank().TaskDB.Find(TaskID);
  } else if (ticket.CurCombatType == CombatType::Act && !InitialActivity()) {
    return false;
  }
  return TribeInstList[0] && TribeInstList[1] && WorldManager::Instance;
}

void BattleManager::InitialDisplay() {
  ChangeDrapSceneState(!ShowHero || m_auto_battle_hero);
  ShowRoots(false);
  SetShown(WoodsRoot, false);
  SetShown(MoneyRoot, BattleInfo::Instance().CurCombatType == CombatType::Pirate);
  SetShown(SoulRoot, RemainSoulCount > 0);
  SetShown(RankRoot, m_activity_inst != nullptr);
  SetShown(UIBtnPause, !m_is_first_battle);
  SetShown(UIBtnQuit, ShowHero && !m_is_first_battle);
  SetAvailable(BtnSpeed, !IsWorldBoss());
  SetText(UILabelCollection, 0);
  SetText(UILabelMyScore, 0);
  ShowTime(UILabelCountDown, CeilToInt(SuperTime));
  SetText(UILabelMyName, EscapeMarkup(TribeInstList[0]->Name));
  SetText(UILabelTargetName, EscapeMarkup(TribeInstList[1]->Name));
  BGMusic::Instance->PlayBGM();  // only now is the enemy known
}

std::string BattleManager::OwnMusic() const {
  const TribeData* enemy = TribeInstList[1] ? TribeInstList[1]->MyData() : nullptr;
  return enemy ? enemy->Music : "";
}

void BattleManager::InitialField() {
  constexpr float BesideThePanel = 200;
  WorldManager& world = *WorldManager::Instance;
  if (ShowHero) world.RoomBeforeStart = MyHeroMarginLeft;  // no board lies on him from his first step on
  world.BuildingStartPosX = EnemyLine(BattleInfo::Instance(), TribeInstList[1]->MyData(), world.BuildingStartPosX);
  world.InitialWorld(TribeInstList[1]->ID, "");
  world.LoadScene(TribeInstList[1]->ID, TribeInstList[0]->ID);
  if (ShowHero) world.UpdateCameraPos({world.MarginLeft() + WorldManager::ScreenWidth() / 2 - BesideThePanel}, true);
  for (const Ref<Building>& each : world.BuildingList()) {
    const float goal = each->Team == 1 ? world.MarginLeft() : world.MarginRight();
    each->CurDistToTarget = std::abs(goal - each->CurEdgeFrontPos().x);
  }
  if (world.HomeList[0]) CreateFriendInfo(*world.HomeList[0]);
  if (HasEnemyHome()) CreateTargetInfo(*world.HomeList[1], false);
}

bool BattleManager::HasEnemyHome() {
  const Ref<Building>& home = WorldManager::Instance->HomeList[1];
  return home && home->ProtoID != CommonManager::PrisonProtoID;
}

// --- who fights ---

AvatarInst* BattleManager::GenerateRecord(int proto_id, int grade) {
  AvatarInst* record = AvatarInfo::GenerateAvatarInst(proto_id, 0, grade, "", false, false);
  if (record) m_own_records.emplace_back(record);
  return record;
}

AvatarInst* BattleManager::BattleRecord(int proto_id, int grade) {
  AvatarInst*& record = m_battle_records[{proto_id, grade}];
  if (!record) record = GenerateRecord(proto_id, grade);
  return record;
}

void BattleManager::InitialSceneLayout() {
  const std::vector<SceneData>* rows = DataBank().SceneDB.Find(m_task_data->SceneID);
  BattleInfo::Instance().SceneID = rows && !rows->empty() ? m_task_data->SceneID : 0;
  if (!rows) return;
  RecordsByRowAndGrade records;
  for (const SceneData& row : *rows) PlaceLayoutRow(row, records);
}

void BattleManager::PlaceLayoutRow(const SceneData& row, RecordsByRowAndGrade& records) {
  constexpr int StarsOfLayouts = 5;
  constexpr float Offstage = -2000;  // up to here a row gives a card, and no unit
  const AvatarData* kind = DataBank().AvatarDB.Find(row.ProtoID);
  if (!kind) return;
  AvatarInst*& record = records[{row.ProtoID, row.Grade}];
  if (!record) {
    record = GenerateRecord(row.ProtoID, row.Grade);
    for (int i = 0; i < StarsOfLayouts && kind->Type != AvatarType::Hero; ++i) record->PlusStars(true);
  }
  if (kind->Type == AvatarType::Hero) CurHeroInstList[0] = record;
  std::vector<RecordPtr<AvatarInst>>& cards = FighterInstList[0];
  if (kind->Type == AvatarType::Warrior && !row.IsEnermy && !std::ranges::count(cards, RecordPtr<AvatarInst>(record))) {
    cards.push_back(record);
  }
  if (row.PosX <= Offstage) return;

  Avatar* unit = AvatarManager::CreateAvatar(
      record->ID, {.Pooled = true, .Team = row.IsEnermy ? 1 : 0, .HasAI = true, .StartPos = {row.PosX, row.PosY}});
  if (!unit) return;
  unit->DefaultY = row.PosY;
  unit->SetPosition({row.PosX, row.PosY});
  unit->SetEnable(false);
  m_scene_avatar_list.push_back(unit);
}

void BattleManager::InitialFormation(int team) {
  const TribeInst& tribe = *TribeInstList[team];
  RecordPtr<AvatarInst>& hero = CurHeroInstList[team];
  for (const PositionInst* seat : tribe.GetGroupPositions(tribe.CurFormationID, AvatarType::None)) {
    AvatarInst* record = seat->MyAvatarInst();
    if (!record || record == hero) continue;
    if (record->Type == AvatarType::Hero) {
      hero ? WaitHeroInstList[team].push_back(record) : void(hero = record);
    } else if (record->Type == AvatarType::Warrior) {
      FighterInstList[team].push_back(record);
      if (IsNormalPlay()) record->Count = 0;
    }
  }
  if (AvatarInst* master = tribe.MasterAvatarInst(); !hero && master && master->Type == AvatarType::Hero) hero = master;
  if (m_is_first_battle && team == 0 && hero && !hero->Permanent) {
    for (EquipInst* piece : hero->EquipInstList()) piece->Upgrade(false, true);
  }
  CreateHeroAvatar(team, hero);
}

// The player's next hero keeps clear of those who felled the last one, as far as the picture reaches.
Vec3 BattleManager::LandingOfHero(int team) const {
  constexpr float BehindTheLine = 1000, Clearance = 500, BesideTheEdge = 130;
  const WorldManager& world = *WorldManager::Instance;
  const Vec3 line = team == 0 ? world.StartLine : world.EndLine;
  if (!ShowHero) return line - Vec3{Forward(team) * BehindTheLine};
  if (team != 0) return line;
  float x = line.x;
  for (const Avatar* enemy : TotalAvatarList[1].Units()) x = std::min(x, enemy->CurPos().x - Clearance);
  return {std::max(x, line.x - std::max(world.RoomBeforeStart - BesideTheEdge, 0.0f))};
}

Avatar* BattleManager::CreateHeroAvatar(int team, const AvatarInst* inst) {
  if (!inst) return nullptr;
  const Vec3 start = LandingOfHero(team);
  if (Avatar* hero = HeroAvatarList[team].Get()) {
    if (hero->InstID == inst->ID) {
      hero->ResetState(team, false, start);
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

void BattleManager::PrepareOrStart() {
  if (m_stage != BattleStage::None) return;
  const CombatType type = BattleInfo::Instance().CurCombatType;
  const bool is_laid_out = type == CombatType::Task && (!m_task_data || m_task_data->SceneID > 0);
  const bool is_prepared = IsNormalPlay() && type != CombatType::PK && !is_laid_out;
  if (!is_prepared || !CreatePrepareUI()) StartBattle();
}

void BattleManager::StartBattle() {
  if (m_stage == BattleStage::None) BeginFight();
  if (m_stage != BattleStage::Over) ApplySpeed(Preferences::Float(SpeedKey, 1));
}

void BattleManager::BeginFight() {
  ChangeBattleStatus(BattleStage::Start);
  ShowRoots(true);
  if (IsReplay()) {
    SetShown(BottomRoot, false);  // there is nothing to command
    m_replay.Begin(*this, BattleInfo::Instance().ReplayLog);
  }
  WorldManager& world = *WorldManager::Instance;
  if (ShowHero) {
    TryUpdateBindingCamera(nullptr, false, 0.5f);
  } else {
    world.MoveCameraToPos({world.MarginLeft() + WorldManager::ScreenWidth() / 2}, 0.5f, true);
  }
  if (BattleInfo::Instance().CurCombatType == CombatType::Pirate) StartPirates();
  StartActivity();
  for (const PooledRef<Avatar>& unit : m_scene_avatar_list) {
    if (unit) unit->SetEnable(true);
  }
  InitialStarRules();
  if (ShowHero) {
    m_warrior_turns = FighterInstList[0];
    Run(CreateAvatarIconsInTurn());
  }
  Common::PlaySound(AudioOnStart);
  OnBattleStart();
  if (!Common::Instance->AutoPilot) return;
  SetFinishStars(AllStars);
  GameOver();
}

Routine BattleManager::CreateAvatarIconsInTurn() {
  InitialFighterSlots(static_cast<int>(FighterInstList[0].size()));
  for (std::size_t i = 0; i < FighterInstList[0].size(); ++i) {
    co_await Seconds(0.25f);
    CreateAvatarIcon(FighterInstList[0][i]);
  }
}

void BattleManager::InitialStarRules() {
  if (!m_task_data || !m_task_data->IsChapterChild()) return;
  const TaskData& task = *m_task_data;
  m_finish_rule = {task.StarRule1, task.StarTarget1, task.StarValue1};
  CreateStarRuleItem(task.StarRule1, task.StarTarget1, task.StarValue1);
  CreateStarRuleItem(task.StarRule2, task.StarTarget2, task.StarValue2);
  CreateStarRuleItem(task.StarRule3, task.StarTarget3, task.StarValue3);
  if (Grid* grid = StarRuleRoot ? StarRuleRoot->Get<Grid>() : nullptr) grid->Reposition();
}

// The lines decide the stars, so they are made also where nothing shows them.
void BattleManager::CreateStarRuleItem(int rule, int target, int value) {
  UIStarRuleItem* line = PrefabStarRuleItem.Create(StarRuleRoot.Get());
  if (!line) line = &SceneObject::Create("StarRule", &Object())->Add<UIStarRuleItem>();
  line->Create(rule, target, value);
  m_starrule_item_list.push_back(line);
}
