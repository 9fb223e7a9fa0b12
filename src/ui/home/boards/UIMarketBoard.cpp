#include "ui/home/boards/UIMarketBoard.h"

#include "app/panels/UIManager.h"
#include "data/rows/StoreRows.h"

COMPONENT(UIMarketBoard)

UIGameBehavier* UIManager::ShowUIMarketBoard(StoreTypeEnum, int) { return Show<UIMarketBoard>(); }
