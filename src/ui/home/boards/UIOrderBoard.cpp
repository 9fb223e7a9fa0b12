#include "ui/home/boards/UIOrderBoard.h"

#include "app/panels/UIManager.h"

COMPONENT(UIOrderBoard)

UIGameBehavier* UIManager::ShowOrder() { return Show<UIOrderBoard>(); }
