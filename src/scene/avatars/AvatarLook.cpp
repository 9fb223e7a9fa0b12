#include "battle/BattleManager.h"
#include "platform/model/Renderer.h"
#include "scene/MeshColor.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarTalk.h"
#include "scene/avatars/outfit/Equip.h"
#include "scene/avatars/outfit/Horse.h"
#include "world/WorldManager.h"

// The body of an avatar, its animations, and its reaction to taps.

void Avatar::BuildBody(const SceneObject* mesh, bool calc_bounds) {
  UpdateMesh(mesh, calc_bounds);
  if (!m_mesh_changed) return;
  FindPoints();
  PlaceBody();
  UpdateMeshColor();
}

// Removes the equipment and the models. The base version removes all children of the model root, which would include
// the avatar's horse.
void Avatar::ClearMesh() {
  ClearEquips();
  ClearModels();
}

// Finds the points of the model where equipment, effects and projectiles belong.
void Avatar::FindPoints() {
  struct NamedPoint {
    Ref<SceneObject>& Point;
    const std::string& Name;
    bool IsVisible = false;  // whether the point itself is drawn, if it has a picture
  };
  const NamedPoint points[] = {{ShootPoint, ShootPointName},
                               {NeckPoint, NeckPointName, /*IsVisible=*/true},
                               {HeadPoint, HeadPointName, /*IsVisible=*/true},
                               {WeaponPoint, WeaponPointName},
                               {HitPoint, HitPointName},
                               {CarryPoint, CarryPointName},
                               {ToolPoint, ToolPointName}};
  for (const NamedPoint& each : points) each.Point = nullptr;
  EyePoint = nullptr;

  const SceneObject* body = CurBaseMeshObj();
  for (Renderer* part : body ? body->AllBelow<Renderer>() : std::vector<Renderer*>()) {
    const std::string& name = part->Object().Name();
    const auto name_contains = [&](std::string_view word) { return name.find(word) != std::string::npos; };
    const NamedPoint* found =
        std::ranges::find_if(points, [&](const NamedPoint& each) { return !each.Point && each.Name == name; });
    if (found != std::end(points)) {
      found->Point = part->Object();
      part->SetOn(found->IsVisible);
      continue;
    }
    if (name_contains("Point")) part->SetOn(false);
    if (!EyePoint && (name == EyePointName || name_contains("Eye"))) EyePoint = part->Object();
  }
  if (!HitPoint) HitPoint = GetModelRoot();
}

float Avatar::TopOfHead() const {
  const SceneObject* point_above_rider = m_cur_horse ? m_cur_horse->HPBarPoint.Get() : nullptr;
  if (!point_above_rider) return BodyRect.y;
  return Object().WorldPlacement().ToLocal(point_above_rider->WorldPlacement().Origin).y;
}

void Avatar::UpdateMeshColor() {
  GameBehaviour::UpdateMeshColor();
  if (CurMeshColor() && EyePoint) CurMeshColor()->SetExcludePoints({EyePoint->Name()});
}

// Hides or shows the pictures of the model. Parts that were hidden before stay hidden when the model is shown again.
void Avatar::SetModelVisible(bool visible) {
  if (m_model_visible == visible) return;
  m_model_visible = visible;
  if (visible) {
    for (const Ref<Renderer>& each : m_hidden_parts) {
      if (each) each->SetOn(true);
    }
    m_hidden_parts.clear();
    return;
  }
  for (const Ref<Renderer>& each : CurMeshRenders()) {
    if (!each || !each->IsOn()) continue;
    each->SetOn(false);
    m_hidden_parts.push_back(each);
  }
}

void Avatar::ChangeMeshRenderQueue(int plus_queue) {
  for (const Ref<Renderer>& each : CurMeshRenders()) {
    if (each) each->RenderQueue += plus_queue;
  }
}

// --- animations ---

// Returns the clip that shows an animation: "Live<name>_Carry" if the avatar carries something, "Live<name>" in the
// mode Home if that clip exists, otherwise <name> itself.
std::string Avatar::AnimationNameFor(std::string_view anim_name) const {
  const bool carries = CurAnimState == AnimState::Carry;
  if (!carries && m_disp_mode != Common::GameState::Home) return std::string(anim_name);
  const std::string at_home = "Live" + std::string(anim_name);
  if (carries) return at_home + "_Carry";
  return HasAnimationClip(at_home) ? at_home : std::string(anim_name);
}

// Plays the animation on the avatar and its horse, and also on its equipment if the avatar's model has no skeleton.
// Returns the length in seconds, or 0 if the avatar has started no animation.
float Avatar::PlayAnimation(std::string_view anim_name, bool flip) {
  const bool gets_up = anim_name == "Idle" || anim_name == "Walk";
  if (CurAnimName() == "Die" && !gets_up) return 0;  // stays on the ground
  const std::string clip = AnimationNameFor(anim_name);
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

// --- taps and speech ---

// Wakes the avatar if it sleeps. In the village, the avatar also says something, and the camera follows it.
void Avatar::OnClick() {
  constexpr float LongIdle = 1000;  // seconds; so long that the AI looks for something to do in its next step
  GameBehaviour::OnClick();
  if (CurActStateMachine.IsIn(SleepingState)) {
    CurActStateMachine.ChangeState(IdleState);
    CurIdlingTime = LongIdle;
  }
  PlaySound(AudioOnClick, /*loop=*/false);
  if (BattleManager::Instance) return BattleManager::Instance->TryUpdateBindingCamera(this, /*seconds=*/0.5f);
  if (AvatarTalk* talk = CurAvatarTalk()) talk->RandomTalk();
  if (WorldManager::Instance) WorldManager::Instance->SetBindingCamera(*this, /*move_time=*/1);
}

void Avatar::CloseUI() {
  if (m_cur_ui_obj) m_cur_ui_obj->Object().Destroy();
}

// Shows the player that something has happened to this avatar, such as an upgrade. After `duration` seconds, the camera
// moves on to last_place.
void Avatar::PlayAndTalk(bool cheer, const std::string& words, float duration, GameBehaviour* last_place) {
  constexpr int BubbleWidth = 200;
  const auto look_at = [](GameBehaviour* target) {
    if (target && WorldManager::Instance) WorldManager::Instance->MoveCameraToTarget(*target);
  };
  if (cheer) {
    StartCheering(duration);
  } else {
    Common::PlaySound(AudioOnClick);
  }
  if (AvatarTalk* talk = CurAvatarTalk()) talk->Talk(/*stop_walk=*/false, words, BubbleWidth, duration);
  if (!OnlyForDisp) look_at(this);  // a figure on a panel (OnlyForDisp) is not in the world
  if (last_place) After(duration, [look_at, place = Ref<GameBehaviour>(last_place)] { look_at(place.Get()); });
}

void Avatar::StartCheering(float duration) {
  Common::PlaySound(AudioOnInvite);
  CurActStateMachine.ChangeState(CheerState);
  m_cheering = After(duration, [this] {
    if (CurActStateMachine.IsIn(CheerState)) CurActStateMachine.RevertToPrevState();
  });
}
