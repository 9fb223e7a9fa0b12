#pragma once

#include <string>

#include "model/buildings/BuildingInst.h"
#include "ui/common/UIPromotionBtn.h"

class Building;

// The plate over a building: its name and grade, a lock, the gold arrow, and a count of what can be done there. From
// another template it is the button of the building's menu. It counts for the player's tribe, whoever's building it is.
class UIBtnBuildingTitle : public UIPromotionBtn {
 public:
  static inline Event<UIBtnBuildingTitle&, bool /*created*/> OnUIBtnBuildingTitleCreated;  // of those with an arrow
  static inline Event<UIBtnBuildingTitle&> OnUIBtnBuildingTitleStatusChange;

  // A title that hangs on a building does this by itself, and follows the building from then on.
  virtual void Create(Building* building);
  Building* OwnerBuilding() const { return m_building.Get(); }

  void SetTitle(BuildingInstState state);
  void SetTitle(const std::string& title);  // in brackets behind the name
  void SetTitleOverride(const std::string& title);
  void SetUpgradeStatus(bool can_upgrade);

  void OnClickIcon() override;  // a neighbour's building says what it is
  void UpdateTotalNums() override;

 protected:
  void Created() override;
  void Destroyed() override;

  virtual void OnClickOwn() { UIPromotionBtn::OnClickIcon(); }

  BuildingInst* Record() const;
  // The click of the base, or a warning where that building does not stand.
  void ClickIfStanding(int building_id);

  Ref<Sprite> UISpriteBG;

 private:
  void FollowBuilding();
  void ShowName(const std::string& name);
  void ShowGrade();
  std::string BuildingName() const;
  bool HasArrow() const;

  Ref<Label> UILabelOperation, UILabelGrade;
  Ref<Sprite> UISpriteLock, UISpriteUpgrade;
  Ref<SceneObject> LeftEnd, RightEnd;  // stay at the ends of the background

  Ref<Building> m_building;

  OPTIONAL_FIELDS(UIBtnBuildingTitle, UILabelOperation, UILabelGrade, UISpriteBG, UISpriteLock, UISpriteUpgrade,
                  LeftEnd, RightEnd)
};
