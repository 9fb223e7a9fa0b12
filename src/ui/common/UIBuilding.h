#pragma once

#include "app/panels/UIGameBehavier.h"
#include "platform/ui/touch/LongPress.h"

class Building;
class BuildingInst;

// Base of the panels of one building, which is their owner. They close when it rises a grade.
class UIBuilding : public UIGameBehavier {
 public:
  virtual void Create(Building& owner);

  // Each closes the panel first.
  virtual void OnClickDoUpgrade();
  virtual void OnClickUpgrade();  // only shows what an upgrade brings
  virtual void OnClickInfo();
  virtual void OnClickDestroy();  // without a question, and without telling the server
  virtual void OnClickMove();

  Ref<Building> OwnerBuilding;
  Ref<Button> UIBtnUpgrade, UIBtnInfo, UIBtnMove;

 protected:
  void Created() override;
  virtual void OnBuildingInstUpgrade(BuildingInst& inst);  // of any building

  BuildingInst* OwnerInst() const;  // null without a building or its record
  bool IsOwnerInst(int building_inst_id) const;

 private:
  Ref<Label> UILabelOperationName;

  OPTIONAL_FIELDS(UIBuilding, UIBtnUpgrade, UIBtnInfo, UIBtnMove, UILabelOperationName)
  OPERATIONS(UIBuilding, OnClickUpgrade, OnClickInfo, OnClickMove)
};

// Base of what such a panel shows many of: an icon, a row.
class UIBuildingItem : public Component {
 public:
  static inline Event<bool /*hold*/, int /*id*/> OnHoldPressItem;  // only the beginning is told

  virtual void Create(Building* owner, UIBuilding* owner_ui, int id);

  bool Enable() const { return m_cur_enable; }
  void SetEnable(bool enable);  // a disabled item is black, and cannot be held
  virtual void SetVisible(bool visible);
  virtual void DoFlashing();  // of its building
  virtual void FinishFlashing();

  int ObjectID = 0;  // what the item stands for
  bool Visible = true;
  Ref<Button> UIBtnMsgClick;  // its own, unless the template names another

 protected:
  void Created() override;
  void Pressed(bool pressed) override;
  virtual void DoHoldItemAction(bool hold);
  virtual void OnClickButton() {}

  Ref<Building> OwnerBuilding;
  Ref<UIBuilding> OwnerUI;
  Ref<Sprite> UISpriteIcon;
  Ref<Label> UILabelName;
  Ref<SceneObject> m_cur_mesh_obj;  // a model in place of the icon

 private:
  bool m_cur_enable = true;
  LongPress m_hold;

  OPTIONAL_FIELDS(UIBuildingItem, UIBtnMsgClick, UISpriteIcon, UILabelName)
};
