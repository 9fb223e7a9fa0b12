#include "world/DragController.h"

#include <cmath>

#include "app/Common.h"
#include "app/panels/UIManager.h"
#include "platform/scene/Engine.h"
#include "platform/ui/touch/Touches.h"
#include "world/WorldManager.h"

COMPONENT(DragController)
COMPONENT(StripDrag)

void DragController::Created() {
  Listen(Touches::OnWorldPress, &DragController::OnPress);
  Listen(Touches::OnWorldDrag, &DragController::OnDrag);
  Listen(Touches::OnWorldClick, &DragController::OnClick);
}

void DragController::Step(float) { m_since_fast_drag += Engine::RealFrameTime(); }

bool DragController::CanDragCamera() const {
  const WorldManager* world = WorldManager::Instance.Get();
  return Draggable && world && world->HasCamera() && !world->StaticCamera() && !Common::IsStoryTipShown;
}

// Lets the camera glide on after a drag, unless the finger has rested or moved slowly at the end.
void DragController::OnPress(SceneObject*, bool press) {
  constexpr float MaxRest = 0.2f;
  WorldManager* world = WorldManager::Instance.Get();
  if (!world) return;
  if (!press || CanDragCamera()) world->PressDragCamera(press);
  const bool has_drag_ended = !press && m_is_dragging;
  if (!press) m_is_dragging = false;
  if (has_drag_ended && m_since_fast_drag > MaxRest) world->ResetMomentum();
}

// Moves the camera with the finger. When the finger has moved slowly for a while, the camera loses its momentum.
void DragController::OnDrag(SceneObject* dragged, Vec2 delta) {
  constexpr float FastMove = 5, MaxRest = 0.1f;
  if (!CanDragCamera()) return;
  if (!m_is_dragging) {
    m_is_dragging = true;
    OnDragControlDrag(dragged);
  }
  const bool is_fast = std::abs(delta.x) + std::abs(delta.y) > FastMove;
  if (is_fast) {
    m_since_fast_drag = 0;
  } else if (m_since_fast_drag > MaxRest) {
    WorldManager::Instance->ResetMomentum();
  }
  WorldManager::Instance->DragCamera(delta);
}

void DragController::OnClick(SceneObject* clicked) {
  m_is_dragging = false;
  UIManager::WorldClicked(clicked);
  OnDragControlClick(clicked);
}

void StripDrag::Pressed(bool pressed) { Touches::OnWorldPress(&Object(), pressed); }
void StripDrag::Dragged(Vec2 pixels) { Touches::OnWorldDrag(&Object(), pixels); }
