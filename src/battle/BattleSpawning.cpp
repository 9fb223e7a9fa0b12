#include <algorithm>

#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "battle/Ranks.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/PlayerInst.h"
#include "platform/ui/Ui.h"
#include "scene/MeshColor.h"
#include "scene/UIHpBar.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

namespace {

// Of two places, the one that the team reaches first.
float NearerFor(int team, float a, float b) { return team == 0 ? std::min(a, b) : std::max(a, b); }

bool HoldsTheFront(const Avatar& unit) {
  return !unit.IsHero() && !unit.IsFlying() && !unit.CurLiveStateMachine.IsIn(ThiefState) &&
         unit.MyData()->CheckTargetAvatarTypes(AvatarType::Building);
}

float DistanceToGoal(const Avatar* unit) { return unit ? unit->CurDistToTarget : 100000; }

}  // namespace

void BattleManager::StepWaitingHeroes(float seconds) {
  for (int team : {0, 1}) {
    std::vector<RecordPtr<AvatarInst>>& waiting = WaitHeroInstList[team];
    if (m_wait_hero_spawns[team] <= 0 || waiting.empty() || (m_wait_hero_spawns[team] -= seconds) > 0) continue;
    const RecordPtr<AvatarInst> next = waiting.front();
    waiting.erase(waiting.begin());
    if (Avatar* hero = CreateHeroAvatar(team, next)) hero->SetCurFood(std::exchange(m_remain_food[team], 0.0f));
  }
}

void BattleManager::TickField(float seconds) {
  if (IsNormalPlay() && !m_decided_stars) {
    TickSpawnQueue(0, seconds);
    TickSpawnQueue(1, seconds);
  }
  TotalAvatarList[0].Sort(WorldManager::Instance->MarginRight());
  TotalAvatarList[1].Sort(WorldManager::Instance->MarginLeft());
  m_tmp_avatar_list.Sort(0);  // which closes its gaps
  FormRanks(TotalAvatarList[0]);
  FormRanks(TotalAvatarList[1]);
  NearestFriendsDist = DistanceToGoal(Foremost(0));
  NearestMonsterDist = DistanceToGoal(Foremost(1));
  NearestWarriorsDist = DistanceToGoal(TotalAvatarList[0].First([](const Avatar& unit) { return !unit.IsHero(); }));
  if (!m_decided_stars) TickCamera(seconds);
}

Avatar* BattleManager::Foremost(int team) const {
  return TotalAvatarList[team].First([this](const Avatar& unit) { return ShowHero || !unit.IsHero(); });
}

// --- the queue ---

int BattleManager::TryCreateWarriorByResources(AvatarInst* inst, int team, bool use_res, int bind_building_id,
                                               bool isboss) {
  if (!inst || !inst->MyData() || IsReplay() || !BattleInfo::Instance().CurCombatInst) return 0;
  Avatar* hero = HeroAvatarList[team].Get();
  if (use_res && hero && !hero->UseFood(static_cast<float>(inst->CurCost()))) return 0;
  const int count = inst->MyData()->Space;
  m_wait_to_create_list[team].push_back({0, inst->ID, count, bind_building_id, isboss});
  OnTryCreateWarrior(*inst, count);
  if (team != 0) return count;
  const auto turn = std::ranges::find(m_warrior_turns, RecordPtr<AvatarInst>(inst));
  if (turn != m_warrior_turns.end()) std::rotate(turn, turn + 1, m_warrior_turns.end());
  UpdateFighterIcons();
  return count;
}

// Cards that are played once are the home's to play.
void BattleManager::SendNextInTurn() {
  if (!m_auto_battle_warrior || m_warrior_turns.empty()) return;
  PressFighterIcon(*m_warrior_turns.front());
  IndicateNextFighterIcon(*m_warrior_turns.front());
}

void BattleManager::TickSpawnQueue(int team, float seconds) {
  constexpr float BetweenUnits = 0.2f;
  for (WaitCreateAvatar entry : std::exchange(m_wait_to_create_list[team], {})) {
    if ((entry.TickTime -= seconds) <= 0) {
      CreateWarrior(entry.InstID, 0, team, {}, entry.BindBuildingID, entry.IsBoss);
      entry.TickTime = BetweenUnits;
      if (--entry.Count <= 0) continue;
    }
    m_wait_to_create_list[team].push_back(entry);
  }
}

Avatar* BattleManager::CreateWarrior(int inst_id, int unit_id, int team, Vec3 position, int bind_building_id,
                                     bool isboss) {
  const AvatarInst* record = AvatarInfo::GetInst(inst_id);
  if (!record) return nullptr;
  if (team == 0) AddAvatarResultValue(inst_id, 1, 0, 0);
  Avatar* unit = AvatarManager::CreateAvatar(inst_id, {.Pooled = record->Type == AvatarType::Warrior,
                                                       .Team = team,
                                                       .HasAI = true,
                                                       .StartPos = position.Length() > 1 ? position : SpawnPoint(team),
                                                       .IsBoss = isboss});
  if (!unit) return nullptr;
  if (unit_id > 0) unit->GameBehaviorID = unit_id;
  OnCreateWarrior(*unit, bind_building_id);
  return unit;
}

// A little behind where the fight is, so that nobody has to walk the whole field.
Vec3 BattleManager::SpawnPoint(int team) const {
  constexpr float BehindHero = 200, BehindFront = 600;
  const Avatar* hero = HeroAvatarList[team].Get();
  if (ShowHero && hero) return hero->CurPos() - Vec3{Forward(team) * BehindHero};

  const Vec3 base = team == 0 ? WorldManager::Instance->StartLine : WorldManager::Instance->EndLine;
  if (team == 1 && !BattleInfo::Instance().IsDuel()) return base;
  const Avatar* leader = TotalAvatarList[team].First(HoldsTheFront);
  if (!leader) return base;
  const float own_front = leader->CurEdgeFrontPos().x;
  const float front = NearerFor(team, own_front, EnemyFront(team, base).value_or(own_front));
  return {NearerFor(1 - team, base.x, front - Forward(team) * BehindFront)};
}

// For the attacker there is none unless the enemy has both a building and a unit on the ground.
std::optional<float> BattleManager::EnemyFront(int team, Vec3 base) const {
  constexpr float Missing = -10000;
  const Building* building = WorldManager::Instance->FindNearestBuilding(base, 1 - team);
  const Avatar* unit = TotalAvatarList[1 - team].First([](const Avatar& each) { return !each.IsFlying(); });
  const float front = NearerFor(team, building ? building->CurPos().x : Missing, unit ? unit->CurPos().x : Missing);
  return front == Missing ? std::nullopt : std::optional(front);
}

// --- units that have come ---

void BattleManager::OnAvatarSpawn(Avatar& avatar) {
  if (avatar.OnlyForDisp) return;
  (avatar.IsTempLife ? m_tmp_avatar_list : TotalAvatarList[avatar.Team == 0 ? 0 : 1]).Add(avatar);
  if (avatar.IsHero()) OnHeroSpawn(avatar);
  if (avatar.MyAvatarType() == AvatarType::Boss) OnBossSpawn(avatar);
}

void BattleManager::OnHeroSpawn(Avatar& hero) {
  const int team = hero.Team == 0 ? 0 : 1;
  if (MeshColor* look = hero.CurMeshColor()) look->StopFlash();
  m_is_in_danger[team] = false;
  CurHeroInstList[team] = hero.MyInst();
  HeroAvatarList[team] = hero;
  if (ShowHero) {
    StopListeningTo(hero);
    Listen(hero.OnHPChanged, &BattleManager::OnHeroHPChanged);
    Listen(hero.OnAvatarChangeRageState, &BattleManager::OnAvatarChangeRageState);
    team == 0 ? CreateFriendInfo(hero) : CreateTargetInfo(hero, false);
  }
  ShowSkillsOf(hero);
  if (UIHpBar* bar = FoodBar(team)) {
    bar->Create(0, 0, CeilToInt(hero.MaxFood));
    bar->SetVisible(IsNormalPlay());
    UpdateFoodBar(team);
  }
  if (team != 0) return;
  if (ShowHero && m_auto_battle_hero) hero.SetAIFighter(true);
  TryUpdateBindingCamera(&hero, true, 0.5f);
  if (IsWorldBoss()) SetEnemyAwake(true);
  if (IsFighting()) KeepFallenHeroDown();
}

void BattleManager::StopListeningTo(Avatar& hero) {
  StopListening(hero.OnHPChanged);
  StopListening(hero.OnAvatarChangeRageState);
}

void BattleManager::OnBossSpawn(Avatar& boss) {
  std::vector<PooledRef<Avatar>>& bosses = boss.Team == 0 ? m_friend_boss_list : m_enermy_boss_list;
  if (std::ranges::count(bosses, PooledRef<Avatar>(&boss)) > 0) return;
  bosses.push_back(&boss);
  if (boss.Team == 0) return;

  if (!IsPlayersTeam(boss.Team)) SetText(UILabelTargetName, boss.MyData()->Name);
  if (m_activity_inst && IsNormalPlay()) OnActivityBossSpawn(boss);
  WorldManager& world = *WorldManager::Instance;
  if (boss.CurMoveSpeed <= 0 && boss.CurPos().x > world.EndLine.x) {
    world.EndLine.x = boss.CurPos().x;
    world.ReCalcRightMargin();
  }
}

// --- the camera ---

void BattleManager::TickCamera(float seconds) {
  if (!WorldManager::Instance->CameraIsFree()) {
    Avatar* leader = Foremost(0);
    const bool is_new = leader && !leader->IsFlying() && leader != m_cur_bind_avatar.Get();
    if (is_new && WorldManager::Instance->CurBindTarget()) TryUpdateBindingCamera(leader, true, 1);
  } else if ((m_not_bind_time += seconds) > 1) {
    m_cur_bind_avatar = nullptr;
    TryUpdateBindingCamera(nullptr, false, 1);
  }
}

void BattleManager::TryUpdateBindingCamera(Avatar* avatar, bool force_change, float time) {
  if (!IsFighting() && m_stage != BattleStage::Over) return;
  if (avatar && avatar->IsHero() != ShowHero) return;
  WorldManager& world = *WorldManager::Instance;
  if (const Avatar* bound = m_cur_bind_avatar.Get();
      bound && (bound->IsDead() || (avatar && avatar->Team < bound->Team))) {
    m_cur_bind_avatar = nullptr;
    world.StopBindingCamera();
  }
  if (!avatar && !m_cur_bind_avatar) {
    avatar = ShowHero ? HeroAvatarList[0].Get() : Foremost(0);
    if (!avatar) avatar = Foremost(1);
  }
  if (!avatar || (m_cur_bind_avatar && !force_change)) return;
  m_cur_bind_avatar = avatar;
  m_not_bind_time = 0;
  world.SetBindingCamera(*avatar, Forward(avatar->Team) * m_hero_delta_cam, time, true);
}

void BattleManager::OnCameraStopBind() {
  m_cur_bind_avatar = nullptr;
  m_not_bind_time = 0;
}
