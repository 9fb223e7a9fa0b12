#pragma once

#include <optional>

#include "platform/ui/Ui.h"

// The player's view of the sea map: it is dragged and glides on, is pinched or rolled, pans by itself and follows a
// boat. Places are those of the map. It runs in real time.
class UITaskDrag : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static constexpr Vec2 PicSizeHalf{3000, 3000};

  static inline Event<bool /*ondrag*/> OnTaskBoardOnDrag;
  static inline Event<> OnTaskBoardOnClick;  // on the open sea

  void OnPress(bool is_down);
  void OnDrag(Vec2 pixels);
  void OnRoll(float steps);
  bool WasPinched() const { return m_was_pinched; }  // the present touch, or the last

  void MoveTo(Vec2 place);
  void Switch2Pos(Vec2 place, float strength);
  bool IsPanning() const { return m_pan_target.has_value(); }
  void StopMove();
  bool ScaleMap(float scale);                // within its limits; false for too small a change
  void UpdateRectBorders(const Rect& area);  // the view stays inside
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
  int StepOrder() const override { return MotionOrder + 1; }  // after the boat that it follows
  void Pressed(bool pressed) override { OnPress(pressed); }
  void Dragged(Vec2 pixels) override { OnDrag(pixels); }
  void Clicked() override;

  void Pan(Vec2 units);
  void Pinch();
  void Glide(float seconds);
  void FollowPan(float seconds);
  Vec2 WithinBorders(Vec2 center, float margin) const;
  void ApplyView();

  float m_max_scale = 1.5f, m_min_scale = 0.75f;
  float HandZoomSpeed = 0.003f;    // for each pixel between the fingers
  float MouseScrollSpeed = 0.25f;  // for each step of the wheel
  float momentumAmount = 35;
  Ref<SceneObject> ScaleTransform;  // all that lies on the map

  Vec2 m_center;
  float m_cur_scale = 1, m_shown_scale = 1;  // the second one catches up
  Rect m_borders{-PicSizeHalf.x, -PicSizeHalf.y, 2 * PicSizeHalf.x, 2 * PicSizeHalf.y};
  Vec2 m_momentum;
  Vec2 m_unmeasured_distance;  // dragged since the speed was last taken
  float m_time_since_move = 0;
  int m_pressed_count = 0;
  bool m_is_dragging = false, m_was_pinched = false;
  float m_last_pinch_distance = 0;  // between the fingers at the last zoom; 0 without a pinch
  float m_pending_wheel_steps = 0;  // steps that have not zoomed yet
  std::optional<Vec2> m_pan_target;
  float m_pan_strength = 0;
  Ref<SceneObject> m_followed_object;

  FIELDS(UITaskDrag, m_max_scale, m_min_scale, HandZoomSpeed, MouseScrollSpeed, momentumAmount, ScaleTransform)
  OPERATIONS(UITaskDrag, OnRoll)
};

// Beside a button on the map: what is no tap of it moves the map.
class OnChildDrag : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Pressed(bool pressed) override;
  void Dragged(Vec2 pixels) override;
  void OnRoll(float steps);

  OPERATIONS(OnChildDrag, OnRoll)
};

// Base of what stands on the map. While it is out of sight, drawing passes over all that hangs on it.
class MapObject : public Component {
 private:
  void AddToStage(Stage& stage) override;
};
