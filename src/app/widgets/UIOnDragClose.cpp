/*
 * Destroys its object as soon as a control is dragged or a UIGameBehavier opens.
 */
#include "app/widgets/UIOnDragClose.h"

#include "app/HigherEvents.h"
#include "app/panels/UIGameBehavier.h"

COMPONENT(UIOnDragClose)

void UIOnDragClose::Start() {
  Listen(DragEvents::OnDragControlDrag, [this] { Object().Destroy(); });
  Listen(UIGameBehavier::OnUIBehavierOpened, [this] { Object().Destroy(); });
}
