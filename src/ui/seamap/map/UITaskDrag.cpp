#include "ui/seamap/map/UITaskDrag.h"

#include "platform/draw/Screen.h"
#include "platform/ui/Stage.h"
#include "platform/ui/touch/Touches.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"

COMPONENT(UITaskDrag)
COMPONENT(OnChildDrag)
COMPONENT(MapObject)

namespace {

// The view keeps this distance from m_borders, in UI units, when it glides to a place.
constexpr float PanMargin = 10;
constexpr float SmallestZoomStep = 0.1f;
constexpr float FlingTime = 0.2f;  // seconds; if the finger rests longer before the release, the map does not glide on
// The higher these values are, the faster the map glides and zooms.
constexpr float GlideStrength = 9, ZoomStrength = 18;
constexpr float MomentumPerSpeed = 0.05f, MaxMomentum = 100, MinMomentum = 0.01f;
constexpr float GlidePerMomentum = 6.64f;

// Like std::clamp, but if `low` is greater than `high`, returns the middle between them.
float ClampOrCenter(float value, float low, float high) {
  return low > high ? (low + high) / 2 : std::clamp(value, low, high);
}

}  // namespace

// --- fingers and the wheel ---

// Called when a finger presses or releases the map or a button on it.
void UITaskDrag::OnPress(bool is_down) {
  m_last_pinch_distance = 0;  // a new pinch begins when the number of fingers changes
  if (is_down) {
    ++m_pressed_count;
    m_was_pinched = m_pressed_count > 1;  // then the release is no tap
    // Begins to measure the speed of the finger anew.
    m_time_since_move = 0;
    m_unmeasured_distance = {};
    StopMove();
  } else {
    m_pressed_count = std::max(m_pressed_count - 1, 0);
    if (m_is_dragging) EndDrag();
  }
}

// Lets the map glide on, unless the finger has rested before the release.
void UITaskDrag::EndDrag() {
  m_is_dragging = false;
  if (m_time_since_move > FlingTime) m_momentum = {};
  OnTaskBoardOnDrag(false);
}

// One finger moves the map, two fingers zoom it. A drag stops all automatic movements.
void UITaskDrag::OnDrag(Vec2 pixels) {
  if (!m_is_dragging) {  // the first movement only begins the drag
    m_is_dragging = true;
    StopBindCamera();  // the view no longer follows a boat
    return OnTaskBoardOnDrag(true);
  }
  m_pan_target.reset();  // the view no longer glides to a place
  if (Touches::Count() >= 2) {
    Pinch();
  } else {
    Pan(pixels * Screen::UnitsPerPixel());
  }
}

void UITaskDrag::Clicked() {
  if (!m_was_pinched) OnTaskBoardOnClick();
}

// Moves the map with the finger.
void UITaskDrag::Pan(Vec2 units) {
  m_center = m_center - units * (1 / m_shown_scale);
  ApplyView();
  m_unmeasured_distance = m_unmeasured_distance + units;
  // The finger's speed cannot be measured if no time has passed since its last movement.
  if (m_time_since_move > 0) UpdateMomentum(units);
}

// Turns the speed of the finger into the momentum with which the map glides on after the release.
void UITaskDrag::UpdateMomentum(Vec2 latest_movement) {
  m_momentum = m_unmeasured_distance * (MomentumPerSpeed / m_time_since_move);
  m_unmeasured_distance = {};
  m_time_since_move = 0;
  if (m_momentum.Length() > MaxMomentum) m_momentum = m_momentum * (MaxMomentum / m_momentum.Length());
  m_momentum = Lerp(m_momentum, m_momentum + latest_movement * (momentumAmount * 0.01f), 0.67f);
}

// Zooms the map as two fingers move apart or together. Small movements add up until they change the scale.
void UITaskDrag::Pinch() {
  m_momentum = {};
  const float distance = (Touches::Position(0) - Touches::Position(1)).Length();
  const float change = (distance - m_last_pinch_distance) * HandZoomSpeed;
  if (m_last_pinch_distance <= 0 || ScaleMap(m_cur_scale + change)) m_last_pinch_distance = distance;
}

void UITaskDrag::OnRoll(float steps) {
  m_pending_wheel_steps += steps;
  if (ScaleMap(m_cur_scale + m_pending_wheel_steps * MouseScrollSpeed)) m_pending_wheel_steps = 0;
}

// --- automatic movements ---

void UITaskDrag::MoveTo(Vec2 place) {
  StopMove();
  m_center = place;
  ApplyView();
}

void UITaskDrag::Switch2Pos(Vec2 place, float strength) {
  StopMove();
  m_pan_target = place;
  m_pan_strength = strength;
}

void UITaskDrag::StopMove() {
  m_momentum = {};
  m_pan_target.reset();
}

// Sets the scale, within its limits. Returns false, and does nothing, if the change is too small.
bool UITaskDrag::ScaleMap(float scale) {
  if (std::abs(scale - m_cur_scale) < SmallestZoomStep) return false;
  m_cur_scale = ClampOrCenter(scale, MinScale(), m_max_scale);
  return true;
}

// Continues all movements of the map: zooming, following a boat, gliding to a place, and gliding on after a drag.
void UITaskDrag::Step(float) {
  const float seconds = Engine::RealFrameTime();  // does not depend on the speed of the game
  m_time_since_move += seconds;
  const bool was_release_missed = m_pressed_count > 0 && Touches::Count() == 0;
  if (was_release_missed) OnPress(/*is_down=*/false);

  Zoom(seconds);
  if (m_followed_object) Switch2Pos(SeaMap::PlaceOf(*m_followed_object), GlideStrength);  // sets m_pan_target
  const bool is_held = m_pressed_count > 0;
  if (!is_held && m_pan_target) {
    FollowPan(seconds);  // glides to the place m_pan_target
  } else if (!is_held) {
    Glide(seconds);  // glides on after a drag
  }
  ApplyView();
}

// Brings the shown scale smoothly closer to the scale that the player has chosen.
void UITaskDrag::Zoom(float seconds) {
  constexpr float Invisible = 0.002f;               // a smaller difference need not be animated
  m_cur_scale = std::max(m_cur_scale, MinScale());  // a very wide window raises the smallest scale
  m_shown_scale = Lerp(m_cur_scale, m_shown_scale, Spring::Rest(ZoomStrength, seconds));
  if (std::abs(m_shown_scale - m_cur_scale) < Invisible) m_shown_scale = m_cur_scale;
}

// Lets the map glide on after the player has released it, slower and slower.
void UITaskDrag::Glide(float seconds) {
  if (m_momentum.Length() <= MinMomentum) return;
  const Vec2 spent = m_momentum * (1 - Spring::Rest(GlideStrength, seconds));
  m_momentum = m_momentum - spent;
  m_center = m_center - spent * (GlidePerMomentum / m_shown_scale);
}

// Moves the view towards m_pan_target, as far as the borders allow, and stops there.
void UITaskDrag::FollowPan(float seconds) {
  const Vec2 target = WithinBorders(*m_pan_target, PanMargin);
  m_center = Lerp(target, m_center, Spring::Rest(m_pan_strength, seconds));
  if ((m_center - target).Length() > 0.5f) return;
  m_center = target;
  m_pan_target.reset();
}

// --- the view ---

// Returns the smallest scale that the player can choose. The map is still wider than the screen then.
float UITaskDrag::MinScale() const {
  constexpr float Margin = PanMargin + 50;
  return std::max(m_min_scale, Screen::Units().x / 2 / (PicSizeHalf.x - Margin));
}

// Returns the visible part of the map. While the map is being zoomed out, returns the larger part that will be visible
// at the end.
Rect UITaskDrag::View() const {
  const Vec2 size = Screen::Units() * (1 / std::min(m_shown_scale, m_cur_scale));
  return {m_center.x - size.x / 2, m_center.y - size.y / 2, size.x, size.y};
}

void UITaskDrag::UpdateRectBorders(const Rect& area) {
  m_borders = Intersection(area, {-PicSizeHalf.x, -PicSizeHalf.y, 2 * PicSizeHalf.x, 2 * PicSizeHalf.y});
}

// Returns the place closest to `center` at which the view stays at least `margin` inside the borders.
Vec2 UITaskDrag::WithinBorders(Vec2 center, float margin) const {
  const Vec2 half = (Screen::Units() * 0.5f + Vec2{margin, margin}) * (1 / m_shown_scale);
  const Rect& area = m_borders;
  return {ClampOrCenter(center.x, area.x + half.x, area.x + area.width - half.x),
          ClampOrCenter(center.y, area.y + half.y, area.y + area.height - half.y)};
}

// Moves the map instead of the camera, so that panels and buttons stay in their places on the screen.
void UITaskDrag::ApplyView() {
  m_center = WithinBorders(m_center, 0);
  if (!ScaleTransform) return;
  ScaleTransform->Scale = {m_shown_scale, m_shown_scale, 1};
  ScaleTransform->Position = SeaMap::ToPosition(m_center * -m_shown_scale);
}

// --- things on the map ---

// Tells the map about fingers on this button, because a drag or pinch may begin here.
void OnChildDrag::Pressed(bool pressed) {
  UITaskDrag& view = *TaskBoard().DragMapControler;
  view.OnPress(pressed);
  Button* button = Get<Button>();
  if (pressed || !view.WasPinched() || !button) return;
  // If one finger of a pinch has not moved, its release would count as a tap on this button.
  button->SetOn(false);
  After(0, [button] { button->SetOn(true); });
}

void OnChildDrag::Dragged(Vec2 pixels) { TaskBoard().DragMapControler->OnDrag(pixels); }

void OnChildDrag::OnRoll(float steps) { TaskBoard().DragMapControler->OnRoll(steps); }

// Draws the object's children only while the object is on the screen.
void MapObject::AddToStage(Stage& stage) {
  constexpr float LargestRadius = 300;  // the icons on the map do not reach farther from their centers
  const float scale = stage.Place.Up.y;
  const Vec2 limit = Screen::Units() * 0.5f + Vec2{LargestRadius, LargestRadius} * scale;
  const bool is_off_screen = std::abs(stage.Place.Origin.x) > limit.x || std::abs(stage.Place.Origin.y) > limit.y;
  if (is_off_screen) stage.AlphaBelow = 0;
}
