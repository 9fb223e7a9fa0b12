#pragma once

#include "missions/MissionBase.h"

class Avatar;
class UIHelpIndicator;

// A lesson: a mission in a battle, which usually teaches a new player the controls. Its record exists on this client
// only.
class MissionBattleBase : public MissionBase {
 public:
  void StartIndicator(bool show_warning, bool force_indicator) override;

  bool BeforeStart = false;  // whether the lesson is given before the fight starts
  float DelayTime = 0;       // seconds until the guidance starts

 protected:
  // The lesson waits in this step until it makes sense to show the guide hand, for example until there is enough food
  // for a warrior.
  static constexpr MStep WaitForMoment = MStep::WaitUIMain;

  void Created() override;
  void Destroyed() override;

  static Avatar* OwnHero();
  // Shows the guide hand at a button. `key` names a text for a speech bubble, or is empty. Returns false if no hand is
  // shown.
  bool PointWithWords(Button* button, std::string_view key);
  bool IsPointing() const;
  void StopPointing();

 private:
  void ShowWordsAbove(Button& button, const std::string& words);
  Routine HideWithHand(Ref<SceneObject> words);
  Routine PointAgainAfter(Ref<UIHelpIndicator> hand);

  Ref<Button> m_pointed;

  FIELDS(MissionBattleBase, BeforeStart, DelayTime)
};
