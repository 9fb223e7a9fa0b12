#pragma once

#include <string>

#include "app/scenes/SceneController.h"
#include "platform/ui/Ui.h"

// Runs the scene "loading", which stands between two scenes of the game: frees what the last one needed, fetches the
// tribe that the next one is about, and loads that.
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

  int m_getdatas_tribe_inst_id = 0;  // still to come; 0 for none
  TimedCall m_ask_again;
  float m_waited = 0;  // with a connection
  std::shared_ptr<const SceneLoading> m_async;

  Ref<ProgressBar> UISliderLoading;
  Ref<Label> UILabelLoading;
  FIELDS(Loading, UISliderLoading, UILabelLoading)
};
