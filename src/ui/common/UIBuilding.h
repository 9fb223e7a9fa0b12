#pragma once

#include "app/panels/UIGameBehavier.h"
#include "platform/ui/touch/LongPress.h"

class Building;
class BuildingInst;

// Base of the panels that can belong to a building. Such a panel closes when its building reaches a new grade.
class UIBuilding : public UIGameBehavier {
 public:
  virtual void Create(Building& owner);

  // Each of these functions closes the panel first.
  virtual void OnClickDoUpgrade();  // starts the upgrade if the tribe can pay for it
  virtual void OnClickUpgrade();    // opens a panel that shows what an upgrade would change
  virtual void OnClickInfo();
  virtual void OnClickDestroy();  // destroys the building only in the scene; the server still has it
  virtual void OnClickMove();

  Ref<Building> OwnerBuilding;
  Ref<Button> UIBtnUpgrade, UIBtnInfo, UIBtnMove;

 protected:
  void Created() override;
  virtual void OnBuildingInstUpgrade(BuildingInst& inst);  // `inst` can be any building, not only the panel's own

  BuildingInst* OwnerInst() const;  // null if the building or its record is gone
  bool IsOwnerInst(int building_inst_id) const;

 private:
  Ref<Label> UILabelOperationName;

  OPTIONAL_FIELDS(UIBuilding, UIBtnUpgrade, UIBtnInfo, UIBtnMove, UILabelOperationName)
  OPERATIONS(UIBuilding, OnClickUpgrade, OnClickInfo, OnClickMove)
};

// Base of the icons and rows in a panel that belongs to a building.
class UIBuildingItem : public Component {
 public:
  // Raised when a long press on an item begins. The end of the press raises no event, so `hold` is never false.
  static inline Event<bool /*hold*/, int /*id*/> OnHoldPressItem;

  virtual void Create(Building* owner, UIBuilding* owner_ui, int id);

  bool Enable() const { return m_cur_enable; }
  void SetEnable(bool enable);  // a disabled item is dark; it reacts to taps, but not to long presses
  virtual void SetVisible(bool visible);
  virtual void DoFlashing();  // lets the building flash, not the item
  virtual void FinishFlashing();

  int ObjectID = 0;  // the id of the thing that the item shows, such as a product
  bool Visible = true;
  Ref<Button> UIBtnMsgClick;  // the button on the item's own object, unless the template names another one

 protected:
  void Created() override;
  void Pressed(bool pressed) override;
  virtual void DoHoldItemAction(bool hold);
  virtual void OnClickButton() {}

  Ref<Building> OwnerBuilding;
  Ref<UIBuilding> OwnerUI;
  Ref<Sprite> UISpriteIcon;
  Ref<Label> UILabelName;
  Ref<SceneObject> m_cur_mesh_obj;  // would be shown instead of the icon, but no code sets it

 private:
  bool m_cur_enable = true;
  LongPress m_hold;

  OPTIONAL_FIELDS(UIBuildingItem, UIBtnMsgClick, UISpriteIcon, UILabelName)
};
