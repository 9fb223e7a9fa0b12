#include "ui/social/friends/UIFriendshipBoard.h"

#include "app/panels/UIManager.h"

COMPONENT(UIFriendshipBoard)

void UIManager::ShowFriendshipBoard() { Show<UIFriendshipBoard>(); }
