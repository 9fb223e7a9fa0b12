#pragma once

#include "ui/common/UIPromotionBtn.h"

// Buttons with a badge. More of them are in BadgeButtons.cpp.

// A button that opens the formation of the warriors or of the heroes, depending on MyAvatarType.
class UIBtnForamtion : public UIPromotionBtn {
 public:
  AvatarType MyAvatarType = AvatarType::Warrior;
  void OnClickIcon() override;

 private:
  void Subscribe() override { RecountOnWarriors(); }
  int Count() override { return GetAvatarChores(MyAvatarType); }
  FIELDS(UIBtnForamtion, MyAvatarType)
};

// A button that opens the missions of one type. The badge tells whether a reward can be claimed.
class UIBtnMission : public UIPromotionBtn {
 public:
  MissionType MyType = MissionType::Main;
  void OnClickIcon() override;
  bool IsOffered() const override;

 private:
  void Subscribe() override;
  int Count() override { return GetMissionAchievedNums(MyType); }
  FIELDS(UIBtnMission, MyType)
};
