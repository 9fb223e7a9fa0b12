#pragma once

#include "app/scenes/SceneController.h"
#include "platform/ui/Ui.h"

// Runs the scene "home": shows a tribe at home, the player's own or another.
class HomeManager : public SceneController {
 public:
  static inline Ref<HomeManager> Instance;
  static inline Event<> OnHomeLoadTribeFinish;  // a tribe stands on the home strip

  int TribeInstID() const { return m_tribe_id; }  // of the tribe that is shown
  TribeInst* ShownTribe() const override;
  void ReloadTribe(int tribe_inst_id);

  UIFogBoard* LayFogBoard() override;
  BGMusic::BGMType Music() const override;

 private:
  void Created() override;
  void Start() override;
  void OnFillFogFinish();
  void ShowTribe();
  void OnClickOption();

  int m_tribe_id = 0;

  Ref<Label> UILabelTribeName, UILabelGrade;
  FIELDS(HomeManager, UILabelTribeName, UILabelGrade)
  OPERATIONS(HomeManager, OnClickOption)
};
