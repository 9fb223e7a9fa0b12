#include "ui/avatars/heroes/UIHeroHorseBase.h"

#include "app/panels/UIManager.h"

COMPONENT(UIHeroHorseBase)

UIGameBehavier* UIManager::ShowUIHeroHorseBoard() { return Show<UIHeroHorseBase>(); }
