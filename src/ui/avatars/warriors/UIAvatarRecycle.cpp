/*
 * Registers the recycle panel as a component and lets UIManager show it.
 */
#include "ui/avatars/warriors/UIAvatarRecycle.h"

#include "app/panels/UIManager.h"

COMPONENT(UIAvatarRecycle)

UIGameBehavier* UIManager::ShowUIAvatarRecycle() { return Show<UIAvatarRecycle>(); }
