#pragma once

#include "ui/common/UIBuilding.h"

class UIButtonBase;
class UIPriceItem;
class UIPromotionBtn;

// The menu that a tap on most buildings opens, with buttons such as "upgrade" and "move".
class UIBuildingPopMenu : public UIBuilding {
 public:
  static inline Event<UIBuildingPopMenu&> OnBuildingPopOpened;

  void Create(Building& owner) override;
  void CloseUI() override;

  // The button that opens the building's own panel, such as a factory's list of products. Can be null.
  UIPromotionBtn* UIBtnOperation() const { return m_btn_operation.Get(); }

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;
  void OnDragControlClick(SceneObject*) override {}  // Building::OnDragControlClick closes the menu

  void ShowUpgrade(const BuildingInst& inst);
  void ShowFinishing(const BuildingInst& inst);
  void ShowPriceOfFinishing();
  void CreatePanelButton();
  void OnClickOperation();
  void OnClickFinishBuildImmediately();
  void OnClickCancelBuild();

  Ref<Label> UILabelName, UILabelGrade, UILabelUpgradeBtn, UILabelTips;
  Ref<Button> UIBtnFinish;
  Ref<UIPriceItem> UIPriceItemUpgrade, UIPriceItemFinish;
  Ref<SceneObject> OperationRoot;
  Ref<Grid> ButtonRoot;  // arranges the visible buttons without gaps

  Ref<UIPromotionBtn> m_btn_operation;

  FIELDS(UIBuildingPopMenu, UILabelName, UILabelGrade, UILabelUpgradeBtn, UILabelTips, UIPriceItemUpgrade, UIBtnFinish,
         UIPriceItemFinish, OperationRoot)
  OPTIONAL_FIELDS(UIBuildingPopMenu, ButtonRoot)
  OPERATIONS(UIBuildingPopMenu, OnClickOperation, OnClickFinishBuildImmediately, OnClickCancelBuild)
};

// A menu with buttons that move or remove a building.
class UIRigthClickMenu : public UIBuilding {
 private:
  void Start() override;
  Button* AddButton(std::string_view caption_key, float x);
  void AddMoveButton(std::string_view caption_key, float x, std::string_view operation);

  Ref<SceneObject> ItemRoot;
  Template<UIButtonBase> PrefabRightClickButton;

  FIELDS(UIRigthClickMenu, ItemRoot, PrefabRightClickButton)
};
