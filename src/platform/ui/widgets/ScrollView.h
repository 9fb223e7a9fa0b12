#pragma once

#include "platform/scene/BoundEvent.h"
#include "platform/scene/Component.h"
#include "platform/ui/widgets/ProgressBar.h"

ENUM(ScrollAxis, Vertical, Horizontal, Both)

// Lets the player scroll the panel of this object. Scrolling moves the object, and moves the panel's clip area back, so
// that the visible area stays in place.
class ScrollView : public Component {
 public:
  ScrollAxis Axis;
  bool StaysInside = true;  // false: the content can be scrolled beyond its ends

  BoundEvent<> OnDragStarted;
  BoundEvent<> OnDragFinished;  // raised when the finger is lifted, and again when the content has come to rest
  Event<> OnRest;               // the content has come to rest after a drag or GlideBy

  void Reset();             // jumps back to the beginning
  void MoveBy(Vec2 units);  // jumps by a distance; with StaysInside, not beyond the ends
  // Moves the content smoothly: the higher the strength, the faster. The speed of the game (Engine::TimeScale) does not
  // change this motion.
  void GlideBy(Vec2 units, float strength = 9);
  void Stop();

  // The area that the content covers, in coordinates of the view's object.
  Rect Content() const;

  // Scrolls by steps of the mouse wheel: towards the beginning if they are positive.
  void Roll(float steps);

  // The active views that a finger on the object can drag, the innermost first.
  static std::vector<ScrollView*> Around(const SceneObject& object);
  // Returns the view that is dragged when a finger on the object moves in this direction, or null.
  static ScrollView* Around(const SceneObject& object, Vec2 direction);

 private:
  void Created() override;
  void Pressed(bool pressed) override;
  void Dragged(Vec2 pixels) override;
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder; }
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;

  struct Range {  // how far the content can be moved
    Vec2 Low, High;
    bool AllowsVertical() const { return Low.y != High.y; }
    bool AllowsHorizontal() const { return Low.x != High.x; }
  };
  Range AllowedMoves() const;
  Vec2 ScrollablePartOf(Vec2 units) const;
  bool GlideToGoal(float seconds);
  bool GlideOn(float seconds);
  void UpdateScrollBar();
  void FollowScrollBar(float value);

  bool m_is_held = false;            // a finger presses the content
  bool m_is_dragged = false;         // the press has become a drag
  bool m_is_gliding = false;         // true after a drag or GlideBy, until OnRest is raised
  bool m_glides_after_drag = false;  // true from the end of a drag until the content has stopped
  Vec2 m_moved;                      // how far the finger has moved since the last step
  Vec2 m_speed;                      // units per second
  Vec2 m_way_left;                   // how far GlideBy still has to move the content
  float m_strength = 0;              // how fast GlideBy moves the content; 0 while GlideBy does not move it
  Ref<Slider> m_scroll_bar;
  bool m_is_syncing_bar = false;  // prevents that the view and the scroll bar update each other endlessly

  FIELDS(ScrollView, Axis, StaysInside, OnDragStarted, OnDragFinished)
  OPTIONAL_FIELDS(ScrollView, m_scroll_bar)
};

// Lets the player drag a scroll view by an object outside of it.
class ScrollHandle : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  Ref<ScrollView> View;

 private:
  void Created() override;
  OPTIONAL_FIELDS(ScrollHandle, View)
};

// Scrolls a list to bring a child of this object to the middle of the view. While this component is on, the nearest
// child is centred after each drag.
class Centering : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  void Center(SceneObject& child);
  void CenterNearest();
  // Scrolls the child to the top of the view. In a horizontal view, the right end counts as the top.
  void AlignTop(SceneObject& child, const Vec3& offset = {});
  // Scrolls the child to the bottom of the view. In a horizontal view, the left end counts as the bottom.
  void AlignBottom(SceneObject& child, const Vec3& offset = {});

  // The child to which the view has scrolled last, or is scrolling.
  SceneObject* Centered() const { return m_centered.Get(); }
  // Raised when the motion is over. If the child is at its goal from the start, this is still raised, but only after
  // the function that starts the motion has returned.
  BoundEvent<> OnEnd;

 private:
  // The place in the view to which the child is moved.
  enum class Goal { BottomLeft = -1, Middle = 0, TopRight = 1 };
  void ScrollTo(SceneObject& child, Goal goal, const Vec3& offset);
  static Vec2 WayTo(const ScrollView& view, const SceneObject& child, Goal goal, const Vec3& offset);
  void Finish() { OnEnd(Object()); }

  Ref<SceneObject> m_centered;
  FIELDS(Centering, OnEnd)
};
