#pragma once

#include "missions/MissionBase.h"

class Avatar;
class UIHelpIndicator;

// A lesson of a battle. Its record is the client's own, and goes with it. A tap takes its hand away, and the hand comes
// back until the lesson is learnt.
class MissionBattleBase : public MissionBase {
 public:
  void StartIndicator(bool show_warning, bool force_indicator) override;

  bool BeforeStart = false;  // it works before the fight, and waits for no other lesson
  float DelayTime = 0;       // before its guidance

 protected:
  // The guidance step in which a lesson waits for its moment, such as enough food for a warrior. Then it points.
  static constexpr MStep WaitForMoment = MStep::WaitUIMain;

  void Created() override;
  void Destroyed() override;

  static Avatar* OwnHero();
  // The hand, at once, and a bubble with that text. False where no hand is shown.
  bool PointWithWords(Button* button, std::string_view key);
  bool IsPointing() const;
  void StopPointing();

 private:
  Routine HideWithHand(Ref<SceneObject> words);
  Routine PointAgainAfter(Ref<UIHelpIndicator> hand);

  Ref<Button> m_pointed;

  FIELDS(MissionBattleBase, BeforeStart, DelayTime)
};
