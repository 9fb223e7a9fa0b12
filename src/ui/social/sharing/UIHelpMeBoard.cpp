#include "ui/social/sharing/UIHelpMeBoard.h"

#include "app/panels/UIManager.h"

COMPONENT(UIHelpMeBoard)

void UIManager::ShowHelpMeBoard() { Show<UIHelpMeBoard>(); }
