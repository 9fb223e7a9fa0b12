#include "ui/avatars/warriors/UIWarriorUpgrade.h"

#include "app/panels/UIManager.h"
#include "data/rows/AvatarRows.h"

COMPONENT(UIWarriorUpgrade)

UIWarriorUpgrade* UIManager::ShowWarriorUpgrade(Building*, AvatarType) { return Show<UIWarriorUpgrade>(); }
UIWarriorUpgrade* UIManager::ShowWarriorUpgrade(Building*, UIGameBehavier*, AvatarInst&) {
  return Show<UIWarriorUpgrade>();
}
UIWarriorUpgrade* UIManager::ShowWarriorUpgrade(Building*, UIGameBehavier*, const AvatarData&) {
  return Show<UIWarriorUpgrade>();
}
