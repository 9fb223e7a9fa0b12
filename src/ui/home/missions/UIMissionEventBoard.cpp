#include "ui/home/missions/UIMissionEventBoard.h"

#include "app/panels/UIManager.h"

COMPONENT(UIMissionEventBoard)

void UIManager::ShowEventBoard() { Show<UIMissionEventBoard>(); }
