#pragma once

#include "ui/home/missions/UIMissionBoard.h"

// Shows a single mission, which gives the player some diamonds back for a purchase.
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
