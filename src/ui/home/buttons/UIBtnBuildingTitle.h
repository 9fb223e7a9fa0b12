#pragma once

#include <string>

#include "model/buildings/BuildingInst.h"
#include "ui/common/UIPromotionBtn.h"

class Building;

// The title above a building, or a button in a menu. The derived classes in BuildingTitles.cpp decide what its badge
// counts.
class UIBtnBuildingTitle : public UIPromotionBtn {
 public:
  // Some titles can show an arrow that means "can be upgraded". Raised when such a title is created or destroyed.
  static inline Event<UIBtnBuildingTitle&, bool /*created*/> OnUIBtnBuildingTitleCreated;
  // Raised after a building's title was updated because the tribe has reached a new grade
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

  // Called when the player taps the button, unless its building belongs to another tribe or raiders are in the village.
  virtual void OnClickOwn() { UIPromotionBtn::OnClickIcon(); }

  BuildingInst* Record() const;
  // Opens this button's panel if the village has a building of this kind. Otherwise warns the player.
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
  // The two ends of the background. The left one holds the building's grade or a lock, the right one the badge with a
  // number (UINumsIcon).
  Ref<SceneObject> LeftEnd, RightEnd;

  Ref<Building> m_building;

  OPTIONAL_FIELDS(UIBtnBuildingTitle, UILabelOperation, UILabelGrade, UISpriteBG, UISpriteLock, UISpriteUpgrade,
                  LeftEnd, RightEnd)
};
