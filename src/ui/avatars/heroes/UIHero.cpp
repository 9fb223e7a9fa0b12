#include "ui/avatars/heroes/UIHero.h"

#include "app/panels/UIManager.h"

COMPONENT(UIHero)

UIGameBehavier* UIManager::ShowUIHero() { return Show<UIHero>(); }
