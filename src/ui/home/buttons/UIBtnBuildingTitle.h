#pragma once

#include <string>

#include "model/buildings/BuildingInst.h"
#include "ui/common/UIPromotionBtn.h"

class Building;

// The title above a building: its name and grade, a lock while it is locked, a golden arrow if it can be upgraded, and
// a badge that counts the things that the player can do there. With another template, the same class is the button in
// the building's menu that opens the panel of the building.
//
// Kinds of buildings whose badge counts something have a class of their own, in BuildingTitles.cpp.
class UIBtnBuildingTitle : public UIPromotionBtn {
 public:
  // Raised with true when a title gets its building, and with false when the title is destroyed. Only raised if the
  // building belongs to the player, and if the title contains the arrow that means "can be upgraded" (UISpriteUpgrade).
  static inline Event<UIBtnBuildingTitle&, bool /*created*/> OnUIBtnBuildingTitleCreated;
  // Raised by each title when the tribe has reached a new grade
  static inline Event<UIBtnBuildingTitle&> OnUIBtnBuildingTitleStatusChange;

  // Binds the title to its building. If the title is a child of the building, that happens automatically.
  virtual void Create(Building* building);
  Building* OwnerBuilding() const { return m_building.Get(); }

  void SetTitle(BuildingInstState state);           // shows the building as locked or unlocked
  void SetTitle(const std::string& title);          // shows the text in brackets after the name; "" shows only the name
  void SetTitleOverride(const std::string& title);  // shows the text instead of the name; "" shows the name
  void SetUpgradeStatus(bool can_upgrade);          // shows or hides the arrow that means "can be upgraded"

  void OnClickIcon() override;
  void UpdateTotalNums() override;

 protected:
  void Created() override;
  void Destroyed() override;

  // Called at a tap, unless the building belongs to another tribe or raiders are in the village.
  virtual void OnClickOwn() { UIPromotionBtn::OnClickIcon(); }

  BuildingInst* Record() const;
  // Opens the panel of this button if the village has a building of the kind `building_id` (the ID of its table row).
  // Otherwise warns the player that he needs such a building.
  void ClickIfBuildingExists(int building_id);

  Ref<Sprite> UISpriteBG;

 private:
  void UpdateTitle();
  void ShowName(const std::string& name);
  void ShowGrade();
  std::string BuildingName() const;
  bool HasArrow() const;

  Ref<Label> UILabelOperation, UILabelGrade;
  Ref<Sprite> UISpriteLock, UISpriteUpgrade;
  // The two ends of the background. The left one holds the building's grade or a lock, and the right one the badge.
  Ref<SceneObject> LeftEnd, RightEnd;

  Ref<Building> m_building;

  OPTIONAL_FIELDS(UIBtnBuildingTitle, UILabelOperation, UILabelGrade, UISpriteBG, UISpriteLock, UISpriteUpgrade,
                  LeftEnd, RightEnd)
};
