#include "world/DragController.h"

#include <cmath>
#include <utility>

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

void DragController::Step(float) { m_since_strong_drag += Engine::RealFrameTime(); }

bool DragController::CanDragCamera() const {
  const WorldManager* world = WorldManager::Instance.Get();
  return Draggable && world && world->HasCamera() && !world->StaticCamera() && !Common::IsStoryTipShown;
}

void DragController::OnPress(SceneObject*, bool press) {
  constexpr float RestBeforeLifting = 0.2f;  // after which the camera does not coast
  WorldManager* world = WorldManager::Instance.Get();
  if (!world) return;
  if (!press || CanDragCamera()) world->PressDragCamera(press);
  if (press || !std::exchange(m_is_dragging, false)) return;
  if (m_since_strong_drag > RestBeforeLifting) world->ResetMomentum();
}

void DragController::OnDrag(SceneObject* dragged, Vec2 delta) {
  constexpr float StrongDrag = 5, RestWhileDragging = 0.1f;
  if (!CanDragCamera()) return;
  if (!std::exchange(m_is_dragging, true)) OnDragControlDrag(dragged);
  if (std::abs(delta.x) + std::abs(delta.y) > StrongDrag) {
    m_since_strong_drag = 0;
  } else if (m_since_strong_drag > RestWhileDragging) {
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
