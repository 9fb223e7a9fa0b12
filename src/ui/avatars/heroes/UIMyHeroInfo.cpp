#include "ui/avatars/heroes/UIMyHeroInfo.h"

#include "app/panels/UIManager.h"

COMPONENT(UIMyHeroInfo)

UIGameBehavier* UIManager::ShowUIMyHero() { return Show<UIMyHeroInfo>(); }
