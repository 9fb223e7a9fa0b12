#pragma once

#include "platform/scene/BoundEvent.h"
#include "platform/scene/Component.h"
#include "platform/ui/widgets/ProgressBar.h"

ENUM(ScrollAxis, Vertical, Horizontal, Both)

// Moves what hangs below a clipping panel, on whose object it is. Whatever the finger touches in there drags the view;
// after the release it glides on. The content stays inside the view, and does not move while it fits.
//
// Scrolling moves the object and, by as much the other way, the panel's clip offset.
class ScrollView : public Component {
 public:
  ScrollAxis Axis;
  bool StaysInside = true;

  BoundEvent<> OnDragStarted;
  BoundEvent<> OnDragFinished;  // at the release, and again when the content has come to rest
  Event<> OnRest;               // a motion is over, of whatever kind

  // Back to the beginning, at once.
  void Reset();
  // At once, and no farther than the content goes.
  void MoveBy(Vec2 units);
  // The same as a motion in real time.
  void GlideBy(Vec2 units, float strength = 9);
  void Stop();

  // What there is to see, in the measure of the view's object.
  Rect Content() const;

  // By steps of the mouse wheel; up, which is positive, leads to the beginning.
  void Roll(float steps);

  // The views that a finger on the object may drag, the innermost first; and the one that it does drag: the first that
  // can move that way.
  static std::vector<ScrollView*> Around(const SceneObject& object);
  static ScrollView* Around(const SceneObject& object, Vec2 way);

 private:
  void Created() override;
  void Pressed(bool pressed) override;
  void Dragged(Vec2 pixels) override;
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder; }
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;

  struct Range {
    Vec2 Low, High;
    bool IsUpright() const { return Low.y != High.y; }
    bool IsLevel() const { return Low.x != High.x; }
  };
  Range Allowed() const;  // how far the content can still be moved
  Vec2 Along(Vec2 units) const;
  void UpdateScrollBar();
  void FollowScrollBar(float value);

  bool m_is_held = false;
  bool m_is_dragged = false;
  bool m_is_moving = false;
  bool m_was_dragged = false;  // and has not come to rest since
  Vec2 m_moved;                // by the finger, since the last step
  Vec2 m_speed;                // units a second
  Vec2 m_rest;                 // of the way of GlideBy
  float m_strength = 0;
  Ref<Slider> m_scroll_bar;
  bool m_follows_bar = false;

  FIELDS(ScrollView, Axis, StaysInside, OnDragStarted, OnDragFinished)
  OPTIONAL_FIELDS(ScrollView, m_scroll_bar)
};

// Lets its object drag a scroll view in which it does not stand.
class ScrollHandle : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  Ref<ScrollView> View;

 private:
  void Created() override;
  OPTIONAL_FIELDS(ScrollHandle, View)
};

// Brings children of its object into the middle of the scroll view around it. While it is on, a drag ends with the
// nearest of them in the middle.
class Centering : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  void Center(SceneObject& child);
  void CenterNearest();
  // Puts the child's place, moved by the offset, on an edge of the view; in a horizontal one the top is on the right.
  void AlignTop(SceneObject& child, const Vec3& offset = {});
  void AlignBottom(SceneObject& child, const Vec3& offset = {});

  // The child that is in the middle, or on its way there.
  SceneObject* Centered() const { return m_centered.Get(); }
  // When the motion is over; also when there was no way to go. Not before the next frame.
  BoundEvent<> OnEnd;

 private:
  // `edge`: -1 for the bottom or left of the view, 0 for its middle, 1 for the top or right.
  void Bring(SceneObject& child, float edge, const Vec3& offset);
  Vec2 WayTo(const ScrollView& view, const SceneObject& child, float edge, const Vec3& offset) const;
  void Finish() { OnEnd(Object()); }

  Ref<SceneObject> m_centered;
  FIELDS(Centering, OnEnd)
};
