#include "ui/social/messages/UIChatBoard.h"

#include "app/panels/UIManager.h"

COMPONENT(UIChatBoard)

UIChatBoard* UIManager::ShowUIChatBoard(bool) { return Show<UIChatBoard>(); }
UIChatBoard* UIManager::ShowUIChatP2p(int, const std::string&) { return Show<UIChatBoard>(); }
