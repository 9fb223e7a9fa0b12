#include "battle/BattleManager.h"
#include "platform/model/Renderer.h"
#include "scene/MeshColor.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarTalk.h"
#include "scene/avatars/outfit/Equip.h"
#include "scene/avatars/outfit/Horse.h"
#include "world/WorldManager.h"

// How an avatar shows itself: its body, its clips, and its answer to a touch.

void Avatar::BuildBody(const SceneObject* mesh, bool calc_bounds) {
  UpdateMesh(mesh, calc_bounds);
  if (!m_mesh_changed) return;
  FindPoints();
  SeatRider();
  UpdateMeshColor();
}

// Its horse stays.
void Avatar::ClearMesh() {
  ClearEquips();
  ClearModels();
}

void Avatar::FindPoints() {
  struct Wanted {
    Ref<SceneObject>& Point;
    const std::string& Name;
    bool IsSeen = false;
  };
  const Wanted points[] = {{ShootPoint, ShootPointName},     {NeckPoint, NeckPointName, true},
                           {HeadPoint, HeadPointName, true}, {WeaponPoint, WeaponPointName},
                           {HitPoint, HitPointName},         {CarryPoint, CarryPointName},
                           {ToolPoint, ToolPointName}};
  for (const Wanted& each : points) each.Point = nullptr;
  EyePoint = nullptr;

  const SceneObject* body = CurBaseMeshObj();
  for (Renderer* part : body ? body->AllBelow<Renderer>() : std::vector<Renderer*>()) {
    const std::string& name = part->Object().Name();
    const auto has = [&](std::string_view word) { return name.find(word) != std::string::npos; };
    const Wanted* wanted =
        std::ranges::find_if(points, [&](const Wanted& each) { return !each.Point && each.Name == name; });
    if (wanted != std::end(points)) {
      wanted->Point = part->Object();
      part->SetOn(wanted->IsSeen);
      continue;
    }
    if (has("Point")) part->SetOn(false);
    if (!EyePoint && (name == EyePointName || has("Eye"))) EyePoint = part->Object();
  }
  if (!HitPoint) HitPoint = GetModelRoot();
}

float Avatar::TopOfHead() const {
  const SceneObject* above_rider = m_cur_horse ? m_cur_horse->HPBarPoint.Get() : nullptr;
  return above_rider ? Object().WorldPlacement().ToLocal(above_rider->WorldPlacement().Origin).y : BodyRect.y;
}

void Avatar::UpdateMeshColor() {
  GameBehaviour::UpdateMeshColor();
  if (CurMeshColor() && EyePoint) CurMeshColor()->SetExcludePoints({EyePoint->Name()});
}

void Avatar::SetModelVisible(bool visible) {
  if (std::exchange(m_model_visible, visible) == visible) return;
  for (const Ref<Renderer>& each : std::exchange(m_meshrender_list, {})) {
    if (each) each->SetOn(true);
  }
  if (visible) return;
  for (const Ref<Renderer>& each : CurMeshRenders()) {
    if (!each || !each->IsOn()) continue;
    each->SetOn(false);
    m_meshrender_list.push_back(each);
  }
}

void Avatar::ChangeMeshRenderQueue(int plus_queue) {
  for (const Ref<Renderer>& each : CurMeshRenders()) {
    if (each) each->RenderQueue += plus_queue;
  }
}

// --- clips ---

std::string Avatar::ClipFor(std::string_view anim_name) const {
  const bool carries = CurAnimState == AnimState::Carry;
  if (!carries && m_disp_mode != Common::GameState::Home) return std::string(anim_name);
  const std::string at_home = "Live" + std::string(anim_name);
  if (carries) return at_home + "_Carry";
  return HasAnimationClip(at_home) ? at_home : std::string(anim_name);
}

float Avatar::PlayAnimation(std::string_view anim_name, bool flip) {
  if (CurAnimName() == "Die" && anim_name != "Idle" && anim_name != "Walk") return 0;
  const std::string clip = ClipFor(anim_name);
  const float length = GameBehaviour::PlayAnimation(clip, flip);
  if (m_cur_horse) m_cur_horse->PlayAnimation(clip);
  for (const Ref<Equip>& each : m_cur_equip_list) {
    if (each && !IsSkeletonAnim) each->PlayAnimation(clip, CurAnimSpeed());
  }
  return length;
}

void Avatar::ChangeAnimSpeed(float speed) {
  GameBehaviour::ChangeAnimSpeed(speed);
  if (m_cur_horse) m_cur_horse->ChangeAnimSpeed(speed);
  for (const Ref<Equip>& each : m_cur_equip_list) {
    if (each && !IsSkeletonAnim) each->ChangeAnimSpeed(speed);
  }
}

void Avatar::FaceTo(bool face_left) {
  GameBehaviour::FaceTo(face_left);
  if (m_cur_talk) m_cur_talk->FlipTalk();
}

// --- touches and words ---

void Avatar::OnClick() {
  constexpr float WideAwake = 1000;  // seconds of idling: it thinks of something to do at once
  GameBehaviour::OnClick();
  if (CurActStateMachine.IsIn(SleepingState)) {
    CurActStateMachine.ChangeState(IdleState);
    CurIdlingTime = WideAwake;
  }
  PlaySound(AudioOnClick, false);
  if (BattleManager::Instance) return BattleManager::Instance->TryUpdateBindingCamera(this, 0.5f);
  if (AvatarTalk* talk = CurAvatarTalk()) talk->RandomTalk(false);
  if (WorldManager::Instance) WorldManager::Instance->SetBindingCamera(*this, 1);
}

void Avatar::CloseUI() {
  if (m_cur_ui_obj) m_cur_ui_obj->Object().Destroy();
}

void Avatar::PlayAndTalk(bool cheer, const std::string& words, float duration, GameBehaviour* last_place) {
  constexpr int BubbleWidth = 200;
  const auto look_at = [](GameBehaviour* target) {
    if (target && WorldManager::Instance) WorldManager::Instance->MoveCameraToTarget(*target, 0, 1, true);
  };
  if (cheer) {
    StartCheering(duration);
  } else {
    Common::PlaySound(AudioOnClick);
  }
  if (AvatarTalk* talk = CurAvatarTalk()) talk->Talk(false, words, BubbleWidth, duration);
  if (!OnlyForDisp) look_at(this);
  if (last_place) After(duration, [look_at, place = Ref<GameBehaviour>(last_place)] { look_at(place.Get()); });
}

void Avatar::StartCheering(float duration) {
  Common::PlaySound(AudioOnInvite);
  CurActStateMachine.ChangeState(CheerState);
  m_cheering = After(duration, [this] {
    if (CurActStateMachine.IsIn(CheerState)) CurActStateMachine.RevertToPrevState();
  });
}
