#pragma once

#include "ui/common/UIBuilding.h"

// The panel for moving a building: two arrows and an OK button. Each arrow lets the building change places with its
// neighbour on that side. Closing the panel does not undo these moves, even if the player has not tapped OK.
//
// The panel also appears for a new building, because the player has to confirm the place of the building before its
// construction starts. If the panel closes without that, it appears again. If the player leaves the village, the place
// counts as confirmed.
class UIBuildingMove : public UIBuilding {
 public:
  // Lets this panel react to taps immediately. After the player has bought a building, some time can pass before the
  // panel appears. Without this line, it would then count as a panel that opens by itself. Such panels ignore taps at
  // first.
  static constexpr bool IsAskedFor = true;
  // Raised with true when the panel opens. Raised with false when it closes before the player has confirmed the place
  // of a new building. Not raised when it closes in any other case.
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
