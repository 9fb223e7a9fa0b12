#pragma once

#include "ui/common/UIBuilding.h"

// The arrows that let a lifted building change places with its neighbours. Closing them puts it down. For a new one
// that is no word yet about its place: they come back, unless the player leaves the strip.
class UIBuildingMove : public UIBuilding {
 public:
  static constexpr bool IsAskedFor = true;  // although a server has to agree to a new building first
  static inline Event<UIBuildingMove&, bool /*opened*/> OnUIBuildingMoveOpened;  // false only for one not yet built

  void CloseUI() override;
  void OnClickBtnClose() override { OnClickMoveOK(); }
  void OnDragControlClick(SceneObject* clicked) override;

  Ref<Button> UIBtnMoveOK;

 private:
  void Start() override;
  void Destroyed() override;
  void UpdateState();
  void MoveStep(bool to_left);
  void Hold(bool pressed, bool to_left);

  void OnPressMoveLeft(bool pressed) { Hold(pressed, true); }
  void OnPressMoveRight(bool pressed) { Hold(pressed, false); }
  void OnClickMoveLeft();
  void OnClickMoveRight();
  void OnClickMoveOK();

  Ref<Button> UIBtnMoveLeft, UIBtnMoveRight;

  LongPress m_hold;

  FIELDS(UIBuildingMove, UIBtnMoveLeft, UIBtnMoveRight, UIBtnMoveOK)
  OPERATIONS(UIBuildingMove, OnPressMoveLeft, OnPressMoveRight, OnClickMoveLeft, OnClickMoveRight, OnClickMoveOK)
};
