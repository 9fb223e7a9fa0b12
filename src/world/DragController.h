#pragma once

#include "platform/scene/Component.h"

// Handles touches outside of all panels. A drag moves the camera along the strip of land with the buildings.
class DragController : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // Raised for a tap, before the tapped object reacts to it. The argument is null if the player has tapped on no
  // object.
  static inline Event<SceneObject*> OnDragControlClick;
  static inline Event<SceneObject*> OnDragControlDrag;  // raised when the player begins to drag the camera

  bool Draggable = true;
  bool CanDragCamera() const;

 private:
  void Created() override;
  void OnPress(SceneObject* pressed, bool press);
  void OnDrag(SceneObject* dragged, Vec2 delta);
  void OnClick(SceneObject* clicked);
  void Step(float) override;

  bool m_is_dragging = false;
  float m_since_fast_drag = 0;  // seconds since the finger has last moved fast

  FIELDS(DragController, Draggable)
};

// A button with this component also moves the camera when the player drags it.
class StripDrag : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Pressed(bool pressed) override;
  void Dragged(Vec2 pixels) override;
};
