#include "ui/home/missions/UIMissionBoard.h"

#include "app/panels/UIManager.h"
#include "data/rows/MissionRows.h"

COMPONENT(UIMissionBoard)

UIMissionBoard* UIManager::ShowMission() { return Show<UIMissionBoard>(); }
UIMissionBoard* UIManager::ShowUIMissionBoard(MissionType) { return Show<UIMissionBoard>(); }
void UIManager::ShowUIDailyReward() { Show<UIMissionBoard>(); }
void UIManager::ShowUIUpgradeMissionBoard() { Show<UIMissionBoard>(); }
void UIManager::ShowUIPayMissionBoard() { Show<UIMissionBoard>(); }
void UIManager::CloseUIMissionBoard() { Close<UIMissionBoard>(); }
