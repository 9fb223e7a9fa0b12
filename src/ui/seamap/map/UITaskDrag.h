#pragma once

#include <optional>

#include "platform/ui/Ui.h"

// Moves and zooms the sea map. Places are given in the coordinates of the map, not of the screen.
class UITaskDrag : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static constexpr Vec2 PicSizeHalf{3000, 3000};

  static inline Event<bool /*is_dragging*/> OnTaskBoardOnDrag;  // true when a drag begins, false when it ends
  static inline Event<> OnTaskBoardOnClick;                     // a tap that hits no button

  void OnPress(bool is_down);
  void OnDrag(Vec2 pixels);
  void OnRoll(float steps);
  bool WasPinched() const { return m_was_pinched; }  // two fingers were down during the latest touch

  void MoveTo(Vec2 place);                      // the view jumps there
  void Switch2Pos(Vec2 place, float strength);  // the view glides there; a greater strength is faster
  bool IsPanning() const { return m_pan_target.has_value(); }
  void StopMove();
  bool ScaleMap(float scale);                // returns false, and does nothing, if `scale` is almost the present scale
  void UpdateRectBorders(const Rect& area);  // the view cannot leave this area
  void BindCameraToTarget(SceneObject& target) { m_followed_object = target; }
  void StopBindCamera() { m_followed_object = nullptr; }

  Vec2 Center() const { return m_center; }
  Rect View() const;
  float CurScale() const { return m_cur_scale; }
  float MinScale() const;

 private:
  void Created() override { ApplyView(); }
  void Disabled() override { m_is_dragging = false; }
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder + 1; }  // after the boat that the view follows
  void Pressed(bool pressed) override { OnPress(pressed); }
  void Dragged(Vec2 pixels) override { OnDrag(pixels); }
  void Clicked() override;

  void EndDrag();
  void Pan(Vec2 units);
  void UpdateMomentum(Vec2 latest_movement);
  void Pinch();
  void Zoom(float seconds);
  void Glide(float seconds);      // glides on after a drag
  void FollowPan(float seconds);  // glides to the place m_pan_target
  Vec2 WithinBorders(Vec2 center, float margin) const;
  void ApplyView();

  float m_max_scale = 1.5f, m_min_scale = 0.75f;
  float HandZoomSpeed = 0.003f;     // change of scale for each pixel that the fingers move apart
  float MouseScrollSpeed = 0.25f;   // change of scale for each step of the wheel
  float momentumAmount = 35;        // how strongly the finger's latest movement changes the momentum
  Ref<SceneObject> ScaleTransform;  // the parent of everything on the map

  Vec2 m_center;
  // m_cur_scale is the scale that the player has chosen. The map is drawn with m_shown_scale, which approaches
  // m_cur_scale smoothly.
  float m_cur_scale = 1, m_shown_scale = 1;
  Rect m_borders{-PicSizeHalf.x, -PicSizeHalf.y, 2 * PicSizeHalf.x, 2 * PicSizeHalf.y};
  Vec2 m_momentum;
  Vec2 m_unmeasured_distance;  // dragged since the finger's speed was last measured
  float m_time_since_move = 0;
  int m_pressed_count = 0;  // how many fingers press the map or a button on it
  bool m_is_dragging = false, m_was_pinched = false;
  // The distance between two fingers when they began to pinch the map, or when they last changed the scale. 0 while no
  // pinch has begun.
  float m_last_pinch_distance = 0;
  float m_pending_wheel_steps = 0;  // turns of the wheel that were too small to change the scale
  std::optional<Vec2> m_pan_target;
  float m_pan_strength = 0;
  Ref<SceneObject> m_followed_object;

  FIELDS(UITaskDrag, m_max_scale, m_min_scale, HandZoomSpeed, MouseScrollSpeed, momentumAmount, ScaleTransform)
  OPERATIONS(UITaskDrag, OnRoll)
};

// Attached to the buttons on the map. A drag or pinch that begins on a button moves or zooms the map.
class OnChildDrag : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Pressed(bool pressed) override;
  void Dragged(Vec2 pixels) override;
  void OnRoll(float steps);

  OPERATIONS(OnChildDrag, OnRoll)
};

// Base of the tasks, islands, boats, boxes and route points on the map. While such an object is outside of the screen,
// its children are not drawn.
class MapObject : public Component {
 private:
  void AddToStage(Stage& stage) override;
};
