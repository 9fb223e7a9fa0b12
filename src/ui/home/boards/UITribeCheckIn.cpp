#include "ui/home/boards/UITribeCheckIn.h"

#include "app/panels/UIManager.h"

COMPONENT(UITribeCheckIn)

UITribeCheckIn* UIManager::ShowUICheckInBoard() { return Show<UITribeCheckIn>(); }
void UIManager::CloseUICheckInBoard() { Close<UITribeCheckIn>(); }
