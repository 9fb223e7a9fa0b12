#pragma once

#include "platform/scene/Component.h"

// Hears the fingers on all that hangs in no panel, and drags the world's camera with them.
class DragController : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // With the object that was touched; null for the bare world. A tap is told before that object hears it.
  static inline Event<SceneObject*> OnDragControlClick;
  static inline Event<SceneObject*> OnDragControlDrag;  // a drag begins

  bool Draggable = true;
  bool CanDragCamera() const;

 private:
  void Created() override;
  void OnPress(SceneObject* pressed, bool press);
  void OnDrag(SceneObject* dragged, Vec2 delta);
  void OnClick(SceneObject* clicked);
  void Step(float) override;

  bool m_is_dragging = false;
  float m_since_strong_drag = 0;  // seconds of real time

  FIELDS(DragController, Draggable)
};

// On a button in a panel over the strip: who drags from there moves the camera, too, and presses nothing.
class StripDrag : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Pressed(bool pressed) override;
  void Dragged(Vec2 pixels) override;
};
