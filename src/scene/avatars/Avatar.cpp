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

// Creates an AI or a speech bubble as a child object of the avatar. Returns null if `prefab` is empty.
template <class Kind>
Kind* CreateChildFor(Avatar& avatar, const Template<SceneObject>& prefab) {
  SceneObject* created = prefab.Create(&avatar.Object());
  Kind* child = created ? created->Get<Kind>() : nullptr;
  if (child) child->Create(avatar);
  return child;
}

}  // namespace

void Avatar::Created() {
  GameBehaviour::Created();
  m_update_inteval = 0;  // 0 turns off the calls of UpdateRepeat: avatars have their own Tick instead
  m_start_pos = m_cur_pos = Object().Position;
  for (TweenPosition* each : GetModelRoot()->All<TweenPosition>()) each->Stop();
  ListenToRecords();
}

// Keeps the avatar up to date when its record changes: its grade, values, horse and skills.
void Avatar::ListenToRecords() {
  // The events below are raised for the records of all avatars. for_my_record wraps a handler, so that it is only
  // called for the record of this avatar.
  const auto for_my_record = [this](auto handler) {
    return [this, handler](AvatarInst& inst) {
      if (inst.ID == InstID && !inst.IsDelete) handler(inst);
    };
  };
  const auto update_grade = for_my_record([this](AvatarInst&) { UpdateProtoDatas(); });
  Listen(AvatarInfo::OnAvatarInstUpgrade, update_grade);
  Listen(RecordEvents::OnGetAvatarInstData, update_grade);
  // Updates the values only in the village. In battle, UpdateAtribValues would also reset mana, food and the effects of
  // buffs.
  Listen(AvatarInfo::OnDataInstUpdate, for_my_record([this](AvatarInst&) {
           if (HomeManager::Instance) UpdateAtribValues();
         }));
  Listen(AvatarInfo::OnAvatarInstChangeHorse,
         for_my_record([this](AvatarInst& inst) { UpdateHorse(inst.HorseInstID); }));
  Listen(AvatarInfo::OnAvatarInstStudySkill, [this](int inst_id, int skill_id) {
    if (inst_id != InstID) return;
    AddSkillAndLog(skill_id, /*success_text=*/"OnAvatarInstStudySkill skill.OwnerAvatar == this",
                   /*error_text=*/"OnAvatarInstStudySkill  skill.OwnerAvatar != this");
  });
}

AvatarInst* Avatar::MyInst() const { return AvatarInfo::GetInst(InstID); }

// Assigns the record that this avatar shows, and builds its model and horse. `for_disp`: the avatar is only a figure on
// a panel.
void Avatar::Create(int inst_id, Common::GameState mode, bool for_disp) {
  InstID = inst_id;
  OnlyForDisp = for_disp;
  m_disp_mode = mode;  // with Home, the avatar plays its village animations
  m_growth = {};       // so that the next UpdateProtoDatas updates everything
  SearchRange = 0;
  const AvatarInst* inst = MyInst();
  if (!inst) return Log::Write(LogLevel::Error, FormatText("AvatarInst = {0} Not Found!", inst_id));
  SetRow(inst->ProtoID);
  BuildBody(PrefabMesh.Original(), /*calc_bounds=*/true);
  if (m_cur_horse && m_cur_horse->HorseID != inst->HorseInstID) ClearHorse();
  if (!m_cur_horse) UpdateHorse(inst->HorseInstID);
}

void Avatar::SetRow(int proto_id) {
  ProtoID = proto_id;
  m_local_data = DataBank().AvatarDB.Find(proto_id);
  m_type = m_local_data ? m_local_data->MyType() : AvatarType();
}

// Begins a new life with full HP at start_pos. In battle, start_pos.y is ignored: EnterBattle chooses a lane.
void Avatar::ResetState(int team, bool has_ai, const Vec3& start_pos) {
  constexpr float LaneBelowStart = 30;
  ResetFromLastLife();
  Team = team;
  const bool is_in_battle = BattleManager::Instance && !OnlyForDisp;  // OnlyForDisp: a figure on a panel
  const bool is_at_home = HomeManager::Instance && !OnlyForDisp;
  if (is_at_home) DefaultY = start_pos.y - LaneBelowStart;  // the height of its lane in fights at home
  const Vec3 place = is_in_battle ? EnterBattle(start_pos) : start_pos;
  SetStartPosition(place);
  SetPosition(place);

  CurLiveStateMachine.SetCurState(NormalState);
  CurActStateMachine.SetCurState(IdleState);
  if (has_ai && (is_at_home || is_in_battle)) SetAIFighter(/*enable=*/true);
  // Turns off the AI that a revived hero may still have from before his death.
  if (!has_ai && IsFightingByItself()) SetAIFighter(/*enable=*/false);
  UpdateProtoDatas();
  UpdateSkills();
  SetInitialHP(HP);
  if (is_in_battle) AddRaceBuff();
  UseInternalSkills();
  OnAvatarSpawn(*this);
}

// Avatars can be reused. Ends the skills, buffs and effects of the last life, and restores default values.
void Avatar::ResetFromLastLife() {
  m_queued_casts.clear();
  FinishSkills(CurUsingSkillList);
  ClearBuffs();
  ClearAllBullets();
  ClearFloatUpHurts();
  CancelWalk(/*to_idle=*/true);
  ResetBuffStates();
  m_removal.Cancel();
  m_ticker.Reset();
  m_life_time = GoalDrawOffset = 0;
  DrawOffset = {};
  m_cur_death_step = DeathStep::None;
  m_cur_rage_state = false;
  RageTime = CurNu = 0;  // Nu is the fury that the avatar collects for a rage
  m_newest_skill = nullptr;
  m_last_use_skill_idx = -1;
  CurAutoTickTime = LongAgo;  // the first attack need not wait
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

// Assigns a lane and writes the arrival into the combat log. Returns the starting position in that lane.
Vec3 Avatar::EnterBattle(Vec3 start_pos) {
  InitialHPBar();
  start_pos.y = DefaultY = ChooseLane();
  if (TweenPosition* jump = GetModelRoot()->Get<TweenPosition>()) jump->Reset();
  BattleInfo::Instance().AddPlayerAction(ActionType::CreateAvatar, Team, InstID, GameBehaviorID,
                                         MyAvatarType() == AvatarType::Boss ? 1 : 0, 0, start_pos);
  return start_pos;
}

// Returns the y of the lane in which the avatar walks or flies. A higher lane is farther back.
float Avatar::ChooseLane() {
  constexpr float DefaultFlyingHeight = 200;
  const float backmost = WorldManager::Instance ? WorldManager::Instance->MaxAvatarY : 0;
  if (MyAvatarType() == AvatarType::Boss) return backmost;
  if (MyAvatarType() != AvatarType::Warrior) return backmost / 2;
  if (!IsFlying()) return LaneRandom.Value() * backmost;
  if (FlyingHeight == 0) FlyingHeight = DefaultFlyingHeight;
  return FlyingHeight * (1 + 0.5f * LaneRandom.Value());
}

// Updates the avatar's values, equipment and appearance if the ProtoID, the grade or the level of its record has
// changed. The first call after Create always updates them.
void Avatar::UpdateProtoDatas() {
  const AvatarInst* inst = MyInst();
  if (!inst) return;
  const Growth growth{inst->ProtoID, inst->Grade, inst->Level};
  if (growth == m_growth) return;
  m_growth = growth;
  SetRow(inst->ProtoID);
  ClearEquips();
  UpdateModelsByGrowth();  // puts on the equipment of the new grade
  UpdateAtribValues();
}

void Avatar::LogAction(ActionType act_type, int target_id, const Vec3& pos) const {
  if (!BattleManager::Instance || OnlyForDisp) return;
  BattleInfo::Instance().AddPlayerAction(act_type, Team, InstID, GameBehaviorID, Team, target_id, pos);
}

// --- each frame ---

// Called in each frame. Does nothing for a figure that only a panel shows (OnlyForDisp), or in a battle that has not
// begun, is paused or is over.
void Avatar::Step(float seconds) {
  constexpr float TickInterval = 0.1f;
  const BattleManager* battle = BattleManager::Instance.Get();
  if (OnlyForDisp || Team < 0 || (battle && !battle->IsFighting())) return;
  UpdateDrawOffset(seconds);
  if (const float tick = m_ticker.Pass(TickInterval, seconds)) Tick(tick);
  if (!m_queued_casts.empty()) ExecuteQueuedCast();
  if (m_cur_death_step != DeathStep::Destroy) CurActStateMachine.SMUpdate(seconds);
}

// Changes DrawOffset.x gradually to GoalDrawOffset, so that the drawn figure does not jump.
void Avatar::UpdateDrawOffset(float seconds) {
  const float max_step = CurMoveSpeed * seconds;
  DrawOffset.x += std::clamp(GoalDrawOffset - DrawOffset.x, -max_step, max_step);
}

// Plays the walking animation only while the drawn figure moves. In a crowd, the figure may stand while the avatar's
// real position moves.
void Avatar::UpdateWalkAnimation(float seconds) {
  constexpr float MinSpeed = 0.2f;  // a slower figure seems to stand; as a fraction of the walking speed
  const Vec3 step = DrawnPos() - m_last_drawn_pos;
  m_last_drawn_pos = DrawnPos();
  const bool is_moving = Vec2{step.x, step.y}.Length() > MinSpeed * CurMoveSpeed * seconds;
  if (is_moving && IsAnimationPlaying("Idle")) PlayAnimation("Walk");
  if (!is_moving && IsAnimationPlaying("Walk")) PlayAnimation("Idle");
}

// Does ten times a second what is not needed in each frame, such as the recovery of HP.
void Avatar::Tick(float seconds) {
  CurAutoTickTime += seconds;  // the time since the last attack
  if (IsDead()) return DisappearOnceFallen();
  UpdateWalkAnimation(seconds);
  if (BattleManager::Instance) {
    const bool has_limited_life = m_life_time > 0;
    if (has_limited_life) {
      m_life_time -= seconds;
      if (m_life_time <= 0) return ToDie(/*killer=*/nullptr);
    }
    Recover(seconds);
  }
  if (CurActStateMachine.IsIn(IdleState) && !MoveTarPosQueue.empty() && CanExcuteActionState()) {
    CurActStateMachine.ChangeState(WalkState);
  }
}

// Updates m_cur_live_state from the state machine. A state also matches its Base, so it has to come before its Base in
// the table.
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

// --- AI and speech bubble ---

// Switches on or off the AI that lets the avatar fight by itself. The AI is created when it is first switched on.
void Avatar::SetAIFighter(bool enable) {
  if (OnlyForDisp) return;
  if (!enable) CurTarget = {};  // the AI had chosen the target
  if (m_cur_ai_fighter) {
    m_cur_ai_fighter->SetEnable(enable);
  } else if (enable) {
    m_cur_ai_fighter = CreateChildFor<AvatarAIFighter>(*this, PrefabAIFighter);
  }
}

bool Avatar::IsFightingByItself() const { return m_cur_ai_fighter && m_cur_ai_fighter->IsEnable(); }

AvatarAIWorker* Avatar::CurAIWorker() {
  if (!m_cur_ai_worker && !OnlyForDisp) m_cur_ai_worker = CreateChildFor<AvatarAIWorker>(*this, PrefabAIWorker);
  return m_cur_ai_worker.Get();
}

AvatarTalk* Avatar::CurAvatarTalk() {
  if (!m_cur_talk) m_cur_talk = CreateChildFor<AvatarTalk>(*this, PrefabTalk);
  return m_cur_talk.Get();
}
