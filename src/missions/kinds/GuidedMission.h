#pragma once

#include <string>

#include "data/rows/ActivityRows.h"
#include "missions/MissionBase.h"

class Building;
class UIBuildingPopMenu;
struct BuildingType;

// Base of all missions outside battles. Leads the guide hand through the HUD of the home, its menus and the buildings.
class GuidedMission : public MissionBase {
 protected:
  void Created() override;
  bool HasToWait() const override;

  // Called when the menu of a building has opened. Returns whether the guidance has gone on.
  virtual bool OnBuildingPopOpened(UIBuildingPopMenu& menu);
  virtual void OnPromotionListChanged(PromotionType type, bool opened);

  static bool IsOnMap();
  // If the player is on the sea map, points at the button that leads home, and returns true. UpdateIndicator is called
  // again at home.
  bool TryPointBackToHome();
  bool TryPointBackToHomeAtOnce();  // does not wait until the board of a chapter is closed
  // Point at a building, and then at the operation button of its menu.
  void TryPointBuildingOperation(int building_id);
  void TryPointBuildingOperation(BuildingType type);  // the first building without a fighter in it
  void PointAtOperation(const UIBuildingPopMenu& menu);
  // Points at the HUD button of this name, as soon as it exists.
  void TryPoinToTribeButton(const std::string& name, bool point_to_left);
  // Points at an entry of a HUD menu, the first whose template name contains `name`. Opens the menu first.
  void TryPointToPromotionBtn(PromotionType type, const std::string& name);

  // Some missions finish only after the player has closed a panel. Their DoFinishMission sets m_wait_to_finish, and
  // when the panel closes, they call FinishIfWaiting.
  void FinishIfWaiting();

  bool m_wait_to_finish = false;
  int m_point_building_id = 0;  // row of the building whose menu has to open next

 private:
  Routine PointBackToHome();
  void PointAtBuilding(Building& building);
  void OnTribeInfoOpened();

  // The HUD button that has to appear before the hand can point at it. The type is None for a button outside the menus.
  PromotionType m_cur_prom_btn_type;
  std::string m_cur_tribe_btn_name;
  bool m_cur_btn_point_left = true;
};
