#include <algorithm>
#include <cmath>

#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"
#include "platform/sound/Sound.h"
#include "platform/ui/Camera.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

float WorldManager::CurAspect() { return Screen::UnitsPerPixel(); }
float WorldManager::ScreenWidth() { return Screen::Units().x; }

// Moves the camera if it is gliding to a place, following a target, or slowing down after a drag.
void WorldManager::Step(float seconds) {
  if (Screen::Units() != m_screen) FitToScreen();
  if (MainCamera) {
    const Vec3 place = MainCamera->Object().WorldPosition();
    Sound::SetListener({place.x, place.y}, ScreenWidth());  // sounds at the edge of the screen are half as loud
  }
  if (!HasCamera()) return;  // there is no camera, or the sea map is using it
  // If the camera follows a target, it has to glide to where the target is now. StepGlide below does the next step.
  if (m_cur_bind_target) {
    MoveCameraToTarget(*m_cur_bind_target, m_binding_delta_x, m_binding_moving_time,
                       /*check_bound=*/m_moving_check_bound);
  }
  if (m_moving_camera) {
    StepGlide(seconds);
  } else if (!m_press_camera) {  // no finger holds the camera
    StepCoasting();
  }
}

// --- position of the camera ---

Vec3 WorldManager::CameraPos() const { return MainCamera ? MainCamera->Object().Position : Vec3(); }

void WorldManager::UpdateCameraLimits() {
  m_left_point_magin = StartLine.x + ScreenWidth() / 2 - std::max(CameraMargin, RoomBeforeStart);
  ReCalcRightMargin();
}

void WorldManager::ReCalcRightMargin() { m_right_point_magin = EndLine.x - ScreenWidth() / 2 + CameraMargin; }

Vec3 WorldManager::CheckPositionBounds(Vec3 point) const {
  // Not std::clamp: if the village or the battlefield is narrower than the screen, the left limit can be greater than
  // the right one.
  point.x = std::max(std::min(point.x, m_right_point_magin), m_left_point_magin);
  return point;
}

void WorldManager::UpdateCameraPos(Vec3 point, bool check_bound) {
  if (!HasCamera()) return;
  MainCamera->Object().Position = check_bound ? CheckPositionBounds(point) : point;
  UpdateSceneBG();
}

// Whether an object at `point` should be shown. The margin is wider for objects that are visible already, so that they
// do not flicker at the edge.
bool WorldManager::IsInsideScreen(Vec3 point, const GameBehaviour* target, bool cur_visible) const {
  constexpr float MarginToAppear = 300, MarginToVanish = 500;
  float distance = std::abs(CameraPos().x - point.x);
  if (dynamic_cast<const Building*>(target) && point.x < CameraPos().x) distance -= target->BodyRect.x;
  return distance < (cur_visible ? MarginToVanish : MarginToAppear) + ScreenWidth() / 2;
}

// Gives the camera to the sea map.
void WorldManager::LendCamera(SceneObject& parent, Vec3 position) {
  if (!MainCamera) return;
  StopBindingCamera();
  m_is_camera_lent = true;
  if (WorldBGRoot) WorldBGRoot->Show(false);
  MainCamera->Object().SetParent(&parent);
  MainCamera->Object().Position = position;
}

// Takes the camera back from the sea map, and shows the village around x.
void WorldManager::RecallCamera(float x) {
  if (!MainCamera) return;
  StopBindingCamera();
  ResetMomentum();
  m_is_camera_lent = m_moving_camera = false;
  if (WorldBGRoot) WorldBGRoot->Show(true);
  MainCamera->Object().SetParent(m_camera_parent.Get());
  UpdateCameraPos({x, 0, 0}, /*check_bound=*/true);
}

// --- gliding and following ---

// Starts a movement that StepGlide continues in each frame. If `time` is 0, the camera does not move.
void WorldManager::MoveCameraToPos(Vec3 point, float time, bool check_bound) {
  m_total_move_time = time;
  m_cur_move_time = 0;
  m_tar_cam_x = check_bound ? CheckPositionBounds(point).x : point.x;
  m_moving_camera = true;
  m_moving_check_bound = check_bound;
  ResetMomentum();
}

void WorldManager::MoveCameraToTarget(GameBehaviour& target, float delta_x, float time, bool check_bound) {
  if (m_cur_bind_target.Get() != &target) m_cur_bind_target = nullptr;
  MoveCameraToPos({target.CurWorldPos().x + delta_x, 0, 0}, time, check_bound);
}

void WorldManager::GlideTo(GameBehaviour& target, float time) {
  StopBindingCamera();
  MoveCameraToTarget(target, time);
}

// Lets the camera follow the target, at a distance of delta_x.
void WorldManager::SetBindingCamera(GameBehaviour& target, float delta_x, float move_time, bool check_bound) {
  const bool is_unchanged =
      m_cur_bind_target.Get() == &target && check_bound == m_moving_check_bound && delta_x == m_binding_delta_x;
  if (is_unchanged) return;
  m_cur_bind_target = &target;
  m_binding_delta_x = delta_x;
  m_binding_moving_time = move_time;
  MoveCameraToTarget(target, delta_x, move_time, check_bound);
}

void WorldManager::StopBindingCamera() {
  if (!m_cur_bind_target) return;
  m_cur_bind_target = nullptr;
  m_binding_delta_x = 0;
  m_moving_camera = false;
  m_moving_check_bound = true;
  OnCameraStopBind();
}

// Moves the camera towards its goal, in each frame by a part of the remaining distance.
void WorldManager::StepGlide(float seconds) {
  constexpr float NearEnough = 5;
  Vec3 goal{m_tar_cam_x, 0, 0};
  // MoveCameraToPos has already kept the goal within the camera's limits. But the limits change when the window is
  // resized.
  if (m_moving_check_bound) goal = CheckPositionBounds(goal);
  const bool has_arrived = std::abs(CameraPos().x - goal.x) <= NearEnough;
  if (has_arrived) {
    m_moving_camera = false;
    return;
  }
  m_cur_move_time = std::min(m_cur_move_time + seconds, m_total_move_time);
  const float part = m_total_move_time > 0 ? m_cur_move_time / m_total_move_time : 0;
  UpdateCameraPos(Lerp(CameraPos(), goal, part), m_moving_check_bound);
}

// --- dragging ---

void WorldManager::SetStaticCamera(bool static_camera) {
  if (std::exchange(m_static_camera, static_camera) != static_camera) OnChangeCameraStatus(static_camera);
}

// The player has put a finger on the DragController, or lifted it.
void WorldManager::PressDragCamera(bool press) {
  m_press_camera = press;
  m_drag_started = false;
  if (!press) return;
  ResetMomentum();
  m_moving_camera = false;
  m_moving_check_bound = true;
  if (HomeManager::Instance) StopBindingCamera();
}

// Moves the camera with the player's finger.
void WorldManager::DragCamera(Vec2 pixels) {
  constexpr float MomentumPerUnit = 0.0067f;  // is multiplied by momentumAmount, which the scene file can change
  if (!HasCamera()) return;
  const bool is_first_move = !m_drag_started;
  m_drag_started = true;
  // The first move is reported only when the finger has already moved some distance. Without this line, the camera
  // would jump.
  if (is_first_move) return;
  StopBindingCamera();  // the player no longer wants to follow a target
  const float units = pixels.x * Screen::UnitsPerPixel();
  UpdateCameraPos(CameraPos() - Vec3{units, 0, 0}, /*check_bound=*/true);
  m_momentum -= units * MomentumPerUnit * momentumAmount;
}

// After a fast drag, the camera moves on and slows down gradually. The formula does not depend on the frame rate.
void WorldManager::StepCoasting() {
  constexpr float MinMomentum = 0.01f, LeftPerMillisecond = 0.991f, UnitsPerMillisecond = 0.06f;
  if (std::abs(m_momentum) <= MinMomentum) return;
  const float milliseconds = std::round(std::min(Engine::RealFrameTime(), 1.0f) * 1000);
  const float part_left = std::pow(LeftPerMillisecond, milliseconds);
  const float distance = m_momentum * (part_left - 1) / std::log(LeftPerMillisecond) * UnitsPerMillisecond;
  m_momentum *= part_left;
  UpdateCameraPos(CameraPos() + Vec3{distance, 0, 0}, /*check_bound=*/true);
}
