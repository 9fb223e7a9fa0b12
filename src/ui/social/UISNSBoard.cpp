#include "ui/social/UISNSBoard.h"

#include "app/panels/UIManager.h"
#include "ui/social/SNSType.h"

COMPONENT(UISNSBoard)

UISNSBoard* UIManager::ShowUISNSBoard(SNSType) { return Show<UISNSBoard>(); }
