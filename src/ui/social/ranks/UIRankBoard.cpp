#include "ui/social/ranks/UIRankBoard.h"

#include "app/panels/UIManager.h"

COMPONENT(UIRankBoard)

UIRankBoard* UIManager::ShowUIRankBoard(bool) { return Show<UIRankBoard>(); }
