#include "ui/home/boards/UIBombBoard.h"

#include "app/panels/UIManager.h"

COMPONENT(UIBombBoard)

UIGameBehavier* UIManager::ShowUIBombBoard(GameBehaviour*) { return Show<UIBombBoard>(); }
