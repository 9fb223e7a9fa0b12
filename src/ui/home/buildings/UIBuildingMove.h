#pragma once

#include "ui/common/UIBuilding.h"

// Two arrows and an OK button for a building that the player has lifted to move it. Each arrow lets the building change
// places with its neighbour on that side. Closing the arrows puts the building down. For a new building, the arrows
// appear again until the player confirms its place or leaves the village. Either of these starts its construction.
class UIBuildingMove : public UIBuilding {
 public:
  // Lets the arrows react to taps immediately, even if they appear some time after the player has bought the building.
  static constexpr bool IsAskedFor = true;
  // Raised with true when the arrows appear. Raised with false only if the arrows of a new building close before the
  // player has confirmed its place.
  static inline Event<UIBuildingMove&, bool /*opened*/> OnUIBuildingMoveOpened;

  void CloseUI() override;
  void OnClickBtnClose() override { OnClickMoveOK(); }
  void OnDragControlClick(SceneObject* clicked) override;

  Ref<Button> UIBtnMoveOK;

 private:
  void Start() override;
  void Destroyed() override;
  void UpdateState();
  void MoveStep(bool to_left);
  void OnPressArrow(bool pressed, bool to_left);

  void OnPressMoveLeft(bool pressed) { OnPressArrow(pressed, /*to_left=*/true); }
  void OnPressMoveRight(bool pressed) { OnPressArrow(pressed, /*to_left=*/false); }
  void OnClickMoveLeft();
  void OnClickMoveRight();
  void OnClickMoveOK();

  Ref<Button> UIBtnMoveLeft, UIBtnMoveRight;

  LongPress m_long_press;

  FIELDS(UIBuildingMove, UIBtnMoveLeft, UIBtnMoveRight, UIBtnMoveOK)
  OPERATIONS(UIBuildingMove, OnPressMoveLeft, OnPressMoveRight, OnClickMoveLeft, OnClickMoveRight, OnClickMoveOK)
};
