#include "ui/battle/prepare/UIBattleGroup.h"

#include "app/panels/UIManager.h"

COMPONENT(UIBattleGroup)

UIBattleGroup* UIManager::ShowUIBattleGroup() { return Show<UIBattleGroup>(); }
UIBattleGroup* UIManager::ShowUIBattleGroupHero() { return Show<UIBattleGroup>(); }
