#pragma once

#include "missions/MissionBase.h"

class Avatar;
class UIHelpIndicator;

// A lesson: a mission that teaches the controls during a battle. Its record exists only in this client and is removed
// with the lesson. After each tap the guide hand comes back, until the lesson is learnt.
class MissionBattleBase : public MissionBase {
 public:
  void StartIndicator(bool show_warning, bool force_indicator) override;

  bool BeforeStart = false;  // the lesson is given before the fight starts, and does not wait for other lessons
  float DelayTime = 0;       // seconds until the guidance starts

 protected:
  // The guidance step in which a lesson waits for its moment, such as enough food for a warrior. Then it points.
  static constexpr MStep WaitForMoment = MStep::WaitUIMain;

  void Created() override;
  void Destroyed() override;

  static Avatar* OwnHero();
  // Shows the guide hand at once, and a speech bubble with the text of the key, if any. Returns false if the player
  // gets no hand.
  bool PointWithWords(Button* button, std::string_view key);
  bool IsPointing() const;
  void StopPointing();

 private:
  Routine HideWithHand(Ref<SceneObject> words);
  Routine PointAgainAfter(Ref<UIHelpIndicator> hand);

  Ref<Button> m_pointed;

  FIELDS(MissionBattleBase, BeforeStart, DelayTime)
};
