#include "ui/battle/arena/UIChallengeBoard.h"

#include "app/panels/UIManager.h"

COMPONENT(UIChallengeBoard)

UIGameBehavier* UIManager::ShowUIChallengeBoard(Building*) { return Show<UIChallengeBoard>(); }
