#pragma once

#include <string>

#include "app/scenes/SceneController.h"
#include "platform/ui/Ui.h"

// Runs the scene "loading", which is shown while the next scene and the tribe for it are loaded.
class Loading : public SceneController {
 private:
  void Created() override;
  void Start() override;
  void Step(float seconds) override;

  Routine Prepare();
  void AskForTribe();
  void OnGetTribeInstData(TribeInst& tribe);
  void LoadNext();
  void ShowProgress(float progress);

  int m_requested_tribe_id = 0;  // id of the tribe that the next scene is waiting for; 0 if there is none
  TimedCall m_ask_again;
  float m_waited = 0;                                // seconds spent waiting for the tribe, except while disconnected
  std::shared_ptr<const SceneLoading> m_next_scene;  // the progress of loading the next scene; null until that begins

  Ref<ProgressBar> UISliderLoading;
  Ref<Label> UILabelLoading;
  FIELDS(Loading, UISliderLoading, UILabelLoading)
};
