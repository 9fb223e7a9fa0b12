/*
 * Declares functions that open the mission panels; MissionType is passed by value, so callers of
 * ShowUIMissionBoard need its full definition.
 */
#pragma once

class MissionBase;
class UIMissionBoard;
struct MissionType;

// Opens the panels for missions.
namespace UIManager {

UIMissionBoard* ShowMission();
UIMissionBoard* ShowUIMissionBoard(MissionType type);
void ShowUIDailyReward();
void ShowUIUpgradeMissionBoard();
void ShowUIPayMissionBoard();
void CloseUIMissionBoard();
void ShowUIAceMissionContent(MissionBase& mission);
void ShowEventBoard();
void ShowUIMissionFirstPay();

}  // namespace UIManager
