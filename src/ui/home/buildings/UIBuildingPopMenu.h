#pragma once

#include "ui/common/UIBuilding.h"

class UIButtonBase;
class UIPriceItem;
class UIPromotionBtn;

// What a tap on a building opens. It hangs on the building, which flashes meanwhile, and closes when the world is
// dragged or another panel opens.
class UIBuildingPopMenu : public UIBuilding {
 public:
  static inline Event<UIBuildingPopMenu&> OnBuildingPopOpened;

  void Create(Building& owner) override;
  void CloseUI() override;

  UIPromotionBtn* UIBtnOperation() const { return m_btn_operation.Get(); }  // leads to the panel of the building's kind

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;
  void OnDragControlClick(SceneObject*) override {}  // the building decides

  void ShowUpgrade(const BuildingInst& inst);
  void ShowPriceOfFinishing();
  void CreateOperationButton();
  void OnClickOperation();
  void OnClickFinishBuildImmediately();
  void OnClickCancelBuild();

  Ref<Label> UILabelName, UILabelGrade, UILabelUpgradeBtn, UILabelTips;
  Ref<Button> UIBtnFinish;
  Ref<UIPriceItem> UIPriceItemUpgrade, UIPriceItemFinish;
  Ref<SceneObject> OperationRoot;
  Ref<Grid> ButtonRoot;  // closes the gaps of those that are hidden

  Ref<UIPromotionBtn> m_btn_operation;

  FIELDS(UIBuildingPopMenu, UILabelName, UILabelGrade, UILabelUpgradeBtn, UILabelTips, UIPriceItemUpgrade, UIBtnFinish,
         UIPriceItemFinish, OperationRoot)
  OPTIONAL_FIELDS(UIBuildingPopMenu, ButtonRoot)
  OPERATIONS(UIBuildingPopMenu, OnClickOperation, OnClickFinishBuildImmediately, OnClickCancelBuild)
};

// A menu that makes its buttons itself. The moves are for whoever on its object knows them.
class UIRigthClickMenu : public UIBuilding {
 private:
  void Start() override;
  Button* AddButton(std::string_view caption_key, float x);

  Ref<SceneObject> ItemRoot;
  Template<UIButtonBase> PrefabRightClickButton;

  FIELDS(UIRigthClickMenu, ItemRoot, PrefabRightClickButton)
};
