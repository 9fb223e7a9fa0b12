#pragma once

#include <string>

#include "data/rows/ActivityRows.h"
#include "missions/MissionBase.h"

class Building;
class UIBuildingPopMenu;
struct BuildingType;

// Base of the kinds outside battle: the ways that their hand takes through the display, its menus and the buildings.
class GuidedMission : public MissionBase {
 protected:
  void Created() override;
  bool HasToWait() const override;

  // They go on with the guidance. The first says whether it has.
  virtual bool OnBuildingPopOpened(UIBuildingPopMenu& menu);
  virtual void OnPromotionListChanged(PromotionType type, bool opened);

  static bool IsOnMap();
  // True on the sea map, where it shows the way home; there UpdateIndicator is called again.
  bool TryPointBackToHome();
  bool TryPointBackToHomeAtOnce();  // without waiting for a chapter's board to close
  // At the building, and then at the operation button of its menu.
  void TryPointBuildingOperation(int building_id);
  void TryPointBuildingOperation(BuildingType type);  // the first that holds no fighter
  void PointAtOperation(const UIBuildingPopMenu& menu);
  // At the button of the display that has this name, as soon as there is one.
  void TryPoinToTribeButton(const std::string& name, bool point_to_left);
  // At the entry of a menu whose row names a template with this word in its name.
  void TryPointToPromotionBtn(PromotionType type, const std::string& name);

  // For a kind that lets the player close a panel first: its DoFinishMission sets m_wait_to_finish, and the closing of
  // the panel calls this.
  void FinishIfWaiting();

  bool m_wait_to_finish = false;
  int m_point_building_id = 0;  // whose menu is awaited

 private:
  Routine PointBackToHome();
  void PointAtBuilding(Building& building);
  void OnTribeInfoOpened();

  PromotionType m_cur_prom_btn_type;
  std::string m_cur_tribe_btn_name;  // that is awaited
  bool m_cur_btn_point_left = true;
};
