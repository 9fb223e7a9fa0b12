#include "scene/avatars/Avatar.h"

#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "model/avatars/AvatarInst.h"
#include "model/tasks/ActionInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/ui/motion/Tween.h"
#include "scene/MeshColor.h"
#include "scene/ai/AvatarAIFighter.h"
#include "scene/ai/AvatarAIWorker.h"
#include "scene/avatars/AvatarTalk.h"
#include "scene/avatars/outfit/Horse.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"

COMPONENT(Avatar)

namespace {

template <class Kind>
Kind* CreateHelperOf(Avatar& avatar, const Template<SceneObject>& prefab) {
  SceneObject* created = prefab.Create(&avatar.Object());
  Kind* helper = created ? created->Get<Kind>() : nullptr;
  if (helper) helper->Create(avatar);
  return helper;
}

}  // namespace

void Avatar::Created() {
  GameBehaviour::Created();
  m_update_inteval = 0;  // it has a tick of its own
  m_start_pos = m_cur_pos = Object().Position;
  for (TweenPosition* each : GetModelRoot()->All<TweenPosition>()) each->Stop();
  ListenToRecords();
}

void Avatar::ListenToRecords() {
  const auto on_own = [this](auto handler) {
    return [this, handler](AvatarInst& inst) {
      if (inst.ID == InstID && !inst.IsDelete) handler(inst);
    };
  };
  const auto grow = on_own([this](AvatarInst&) { UpdateProtoDatas(); });
  Listen(AvatarInfo::OnAvatarInstUpgrade, grow);
  Listen(RecordEvents::OnGetAvatarInstData, grow);
  Listen(AvatarInfo::OnDataInstUpdate, on_own([this](AvatarInst&) {
           if (HomeManager::Instance) UpdateAtribValues();
         }));
  Listen(AvatarInfo::OnAvatarInstChangeHorse, on_own([this](AvatarInst& inst) { UpdateHorse(inst.HorseInstID); }));
  Listen(AvatarInfo::OnAvatarInstStudySkill, [this](int inst_id, int skill_id) {
    if (inst_id != InstID) return;
    AddSkillAndTell(skill_id, "OnAvatarInstStudySkill skill.OwnerAvatar == this",
                    "OnAvatarInstStudySkill  skill.OwnerAvatar != this");
  });
}

AvatarInst* Avatar::MyInst() const { return AvatarInfo::GetInst(InstID); }

void Avatar::Create(int inst_id, Common::GameState mode, bool for_disp) {
  InstID = inst_id;
  OnlyForDisp = for_disp;
  m_disp_mode = mode;
  m_growth = {};
  SearchRange = 0;
  const AvatarInst* inst = MyInst();
  if (!inst) return Log::Write(LogLevel::Error, FormatText("AvatarInst = {0} Not Found!", inst_id));
  TakeRow(inst->ProtoID);
  BuildBody(PrefabMesh.Original(), true);
  if (m_cur_horse && m_cur_horse->HorseID != inst->HorseInstID) ClearHorse();
  if (!m_cur_horse) UpdateHorse(inst->HorseInstID);
}

void Avatar::TakeRow(int proto_id) {
  ProtoID = proto_id;
  m_local_data = DataBank().AvatarDB.Find(proto_id);
  m_type = m_local_data ? m_local_data->MyType() : AvatarType();
}

void Avatar::ResetState(int team, bool has_ai, const Vec3& start_pos) {
  constexpr float LaneBelowStart = 30;
  EndLastLife();
  Team = team;
  const bool is_in_battle = BattleManager::Instance && !OnlyForDisp;
  const bool is_at_home = HomeManager::Instance && !OnlyForDisp;
  if (is_at_home) DefaultY = start_pos.y - LaneBelowStart;
  const Vec3 place = is_in_battle ? EnterBattle(start_pos) : start_pos;
  SetStartPosition(place);
  SetPosition(place);

  CurLiveStateMachine.SetCurState(NormalState);
  CurActStateMachine.SetCurState(IdleState);
  if (has_ai ? is_at_home || is_in_battle : IsFightingByItself()) SetAIFighter(has_ai);
  UpdateProtoDatas();
  UpdateSkills();
  SetInitialHP(HP);
  if (is_in_battle) AddRaceBuff();
  UseInternalSkills();
  OnAvatarSpawn(*this);
}

void Avatar::EndLastLife() {
  m_commands.clear();
  FinishSkills(CurUsingSkillList);
  ClearBuffs();
  ClearAllBullets();
  ClearFloatUpHurts();
  CancelWalk(true);
  ResetBuffStates();
  m_removal.Cancel();
  m_ticker.Reset();
  m_life_time = GoalDrawOffset = 0;
  DrawOffset = {};
  m_cur_death_step = DeathStep::None;
  m_cur_rage_state = false;
  RageTime = CurNu = 0;
  m_cur_weight_skill = nullptr;
  m_last_use_skill_idx = -1;
  CurAutoTickTime = LongAgo;
  CanBeLeader = true;
  CurTarget = {};
  MyBuilding = nullptr;
  m_cur_checkin_target = nullptr;
  CurLiveStateMachine.PrevState = CurActStateMachine.PrevState = nullptr;
  if (const AvatarInst* inst = MyInst()) CreateTime = inst->CreateTime();

  if (MeshColor* colors = CurMeshColor()) {
    colors->ResetColor();
    colors->StopFlash();
  }
  CurAnimState = AnimState::None;
  SetCurAnimName("");
  ChangeAnimSpeed(1);
  SetModelVisible(true);
  SetVisible(true);
}

Vec3 Avatar::EnterBattle(Vec3 start_pos) {
  InitialHPBar();
  start_pos.y = DefaultY = ChooseLane();
  if (TweenPosition* jump = GetModelRoot()->Get<TweenPosition>()) jump->Reset();
  BattleInfo::Instance().AddPlayerAction(ActionType::CreateAvatar, Team, InstID, GameBehaviorID,
                                         MyAvatarType() == AvatarType::Boss ? 1 : 0, 0, start_pos);
  return start_pos;
}

float Avatar::ChooseLane() {
  constexpr float UsualFlyingHeight = 200;
  const float farthest = WorldManager::Instance ? WorldManager::Instance->MaxAvatarY : 0;
  if (MyAvatarType() == AvatarType::Boss) return farthest;
  if (MyAvatarType() != AvatarType::Warrior) return farthest / 2;
  if (!IsFlying()) return LaneRandom.Value() * farthest;
  if (FlyingHeight == 0) FlyingHeight = UsualFlyingHeight;
  return FlyingHeight * (1 + 0.5f * LaneRandom.Value());
}

void Avatar::UpdateProtoDatas() {
  const AvatarInst* inst = MyInst();
  if (!inst) return;
  const Growth growth{inst->ProtoID, inst->Grade, inst->Level};
  if (std::exchange(m_growth, growth) == growth) return;
  TakeRow(inst->ProtoID);
  ClearEquips();
  UpdateModelsByGrowth();
  UpdateAtribValues();
}

void Avatar::LogAction(ActionType act_type, int target_id, const Vec3& pos) const {
  if (!BattleManager::Instance || OnlyForDisp) return;
  BattleInfo::Instance().AddPlayerAction(act_type, Team, InstID, GameBehaviorID, Team, target_id, pos);
}

// --- each frame ---

void Avatar::Step(float seconds) {
  constexpr float TickInterval = 0.1f;
  const BattleManager* battle = BattleManager::Instance.Get();
  if (OnlyForDisp || Team < 0 || (battle && !battle->IsFighting())) return;
  GlideAside(seconds);
  if (const float tick = m_ticker.Pass(TickInterval, seconds)) Tick(tick);
  if (!m_commands.empty()) FollowCommands();
  if (m_cur_death_step != DeathStep::Destroy) CurActStateMachine.SMUpdate(seconds);
}

// No faster than it walks, so that nobody is seen to walk backwards.
void Avatar::GlideAside(float seconds) {
  const float most = CurMoveSpeed * seconds;
  DrawOffset.x += std::clamp(GoalDrawOffset - DrawOffset.x, -most, most);
}

// Who is drawn behind others stands there while he still walks to where he will fight, and walks when he moves up.
void Avatar::ShowPace(float seconds) {
  constexpr float Slowest = 0.2f;  // of its pace
  const Vec3 way = DrawnPos() - std::exchange(m_last_seen, DrawnPos());
  const bool walks = Vec2{way.x, way.y}.Length() > Slowest * CurMoveSpeed * seconds;
  if (IsAnimationPlaying(walks ? "Idle" : "Walk")) PlayAnimation(walks ? "Walk" : "Idle");
}

void Avatar::Tick(float seconds) {
  CurAutoTickTime += seconds;
  if (IsDead()) return VanishOnceFallen();
  ShowPace(seconds);
  if (BattleManager::Instance) {
    if (m_life_time > 0 && (m_life_time -= seconds) <= 0) return ToDie(nullptr);
    Recover(seconds);
  }
  if (CurActStateMachine.IsIn(IdleState) && !MoveTarPosQueue.empty() && CanExcuteActionState()) {
    CurActStateMachine.ChangeState(WalkState);
  }
}

void Avatar::SaveLiveState(const State& state) {
  static const std::pair<const State*, AvatarLiveState> Kinds[] = {
      {&DeadState, AvatarLiveState::DeadState},
      {&HiddenState, AvatarLiveState::HiddenState},
      {&ThiefState, AvatarLiveState::ThiefState},
      {&RageState, AvatarLiveState::RageState},
      {&NormalState, AvatarLiveState::NormalState},
      {&RunAwayState, AvatarLiveState::RunAway},
      {&OutofControlState, AvatarLiveState::OutofControlState}};
  const AvatarLiveState last = m_cur_live_state;
  const auto found = std::ranges::find_if(Kinds, [&](const auto& each) { return state.Is(*each.first); });
  if (found != std::end(Kinds)) m_cur_live_state = found->second;
  OnAvatarChangeLiveState(*this, last, m_cur_live_state);
}

// --- its helpers ---

void Avatar::SetAIFighter(bool enable) {
  if (OnlyForDisp) return;
  if (!enable) CurTarget = {};  // it was the AI's choice
  if (m_cur_ai_fighter) {
    m_cur_ai_fighter->SetEnable(enable);
  } else if (enable) {
    m_cur_ai_fighter = CreateHelperOf<AvatarAIFighter>(*this, PrefabAIFighter);
  }
}

bool Avatar::IsFightingByItself() const { return m_cur_ai_fighter && m_cur_ai_fighter->IsEnable(); }

AvatarAIWorker* Avatar::CurAIWorker() {
  if (!m_cur_ai_worker && !OnlyForDisp) m_cur_ai_worker = CreateHelperOf<AvatarAIWorker>(*this, PrefabAIWorker);
  return m_cur_ai_worker.Get();
}

AvatarTalk* Avatar::CurAvatarTalk() {
  if (!m_cur_talk) m_cur_talk = CreateHelperOf<AvatarTalk>(*this, PrefabTalk);
  return m_cur_talk.Get();
}
