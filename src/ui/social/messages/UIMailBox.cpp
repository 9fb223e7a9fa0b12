#include "ui/social/messages/UIMailBox.h"

#include "app/panels/UIManager.h"

COMPONENT(UIMailBox)

void UIManager::ShowUIMailBoxBoard() { Show<UIMailBox>(); }
void UIManager::CloseUIMailBoxBoard() { Close<UIMailBox>(); }
