#include "ui/home/boards/UIBossList.h"

#include "app/panels/UIManager.h"

COMPONENT(UIBossList)

UIGameBehavier* UIManager::ShowBossList(GameBehaviour*) { return Show<UIBossList>(); }
