#pragma once

#include <string>

#include "data/rows/ActivityRows.h"
#include "missions/MissionBase.h"

class Building;
class UIBuildingPopMenu;
struct BuildingType;

// Base class of missions outside battles. It can lead the guide hand to the buttons at the edges of the screen, to
// their menus, and to buildings.
class GuidedMission : public MissionBase {
 protected:
  void Created() override;
  bool HasToWait() const override;

  // Called when the menu of a building has opened. Returns whether the mission has reacted to the menu. At present,
  // nothing uses this result.
  virtual bool OnBuildingPopOpened(UIBuildingPopMenu& menu);
  virtual void OnPromotionListChanged(PromotionType type, bool opened);

  static bool IsOnMap();
  // If the player is on the sea map, lets the guide hand point at the button that leads home, and returns true.
  bool TryPointBackToHome();
  // Points at the button that leads from the sea map to the village, even if a panel is still open.
  bool TryPointBackToHomeAtOnce();
  // Points at the oldest building with this row ID. When its menu opens, OnBuildingPopOpened continues the guidance.
  void TryPointBuildingOperation(int building_id);
  // Like the function above, but for the first building of this type to which no boss is assigned.
  void TryPointBuildingOperation(BuildingType type);
  void PointAtOperation(const UIBuildingPopMenu& menu);
  // Points at the button of this name at the edge of the screen, as soon as the button is visible.
  void TryPoinToTribeButton(const std::string& name, bool point_to_left);
  // Points at the menu entry that opens a certain panel. `name` is a part of the panel's name, such as "DailyMission".
  void TryPointToPromotionBtn(PromotionType type, const std::string& name);

  // Some missions finish only when the player closes a panel. Their DoFinishMission only sets m_wait_to_finish, and
  // this function is called when the panel closes.
  void FinishIfWaiting();

  bool m_wait_to_finish = false;
  int m_point_building_id = 0;  // row id of the building at which the hand points; its menu has to open next

 private:
  Routine PointBackToHome();
  void PointAtBuilding(Building& building);
  void OnTribeInfoOpened();

  // The button at which the hand points as soon as the button appears. m_menu_of_awaited_button is None if the button
  // is not part of a menu.
  PromotionType m_menu_of_awaited_button;
  std::string m_awaited_button;
  bool m_awaited_points_left = true;  // true: the guide hand will point to the left; false: to the right
};
