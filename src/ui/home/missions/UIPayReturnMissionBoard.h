#pragma once

#include "ui/home/missions/UIMissionBoard.h"

// Shows a single mission. It gives diamonds to a player who has made a purchase and whose tribe reaches a certain
// grade.
class UIPayReturnMissionBoard : public UIMissionBoard {
 private:
  void Start() override;
  void UpdateStatus();
  void OnClickGotoPay();
  void OnClickGetReward();

  Ref<Button> UIBtnGotoPay, UIBtnGeReward;
  Ref<UIMissionItem> MyMissionItem;
  Ref<MissionBase> MyMission;

  OPTIONAL_FIELDS(UIPayReturnMissionBoard, UIBtnGotoPay, UIBtnGeReward, MyMissionItem)
  OPERATIONS(UIPayReturnMissionBoard, OnClickGotoPay, OnClickGetReward)
};
