#include "ui/home/goods/UIFactory.h"

#include "app/panels/UIManager.h"

COMPONENT(UIFactory)

UIGameBehavier* UIManager::ShowFactory(Building&) { return Show<UIFactory>(); }
