/*
 * Hands the same closure to two events and to Opened, so whichever calls it first destroys the
 * object.
 */
#include "ui/common/UIOnDragClose.h"

#include "app/panels/Opened.h"
#include "app/panels/UIGameBehavier.h"
#include "world/DragController.h"

COMPONENT(UIOnDragClose)

void UIOnDragClose::Start() {
  const auto close = [this] { Object().Destroy(); };
  Listen(DragController::OnDragControlDrag, close);
  Listen(UIGameBehavier::OnUIBehavierOpened, close);
  Opened::Add(*this, close);
}
