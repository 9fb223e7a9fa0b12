#pragma once

#include "ui/common/UIBuilding.h"

// Lets the player move a building, and confirm the place of a new one. Closing the panel does not undo the moves.
class UIBuildingMove : public UIBuilding {
 public:
  // Panels that open by themselves ignore the first taps. This panel counts as opened by the player.
  static constexpr bool IsAskedFor = true;
  // Raised with true when the panel opens, and with false if the panel closes before the place of a new building is
  // confirmed.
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
