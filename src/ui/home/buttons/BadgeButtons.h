#pragma once

#include "ui/common/UIPromotionBtn.h"

// The badge buttons of the display and its menus that have settings. The others are named by templates only.

class UIBtnForamtion : public UIPromotionBtn {
 public:
  AvatarType MyAvatarType = AvatarType::Warrior;  // whose formation it opens
  void OnClickIcon() override;

 private:
  void Subscribe() override { RecountOnWarriors(); }
  int Count() override { return GetAvatarChores(MyAvatarType); }
  FIELDS(UIBtnForamtion, MyAvatarType)
};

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
