#include "ui/common/UIOnDragClose.h"

#include "app/panels/UIGameBehavier.h"
#include "world/DragController.h"

COMPONENT(UIOnDragClose)

void UIOnDragClose::Start() {
  Listen(DragController::OnDragControlDrag, [this] { Object().Destroy(); });
  Listen(UIGameBehavier::OnUIBehavierOpened, [this] { Object().Destroy(); });
}
