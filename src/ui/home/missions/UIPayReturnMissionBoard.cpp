#include "ui/home/missions/UIPayReturnMissionBoard.h"

#include "app/openers/StoreOpeners.h"
#include "data/rows/ProductData.h"
#include "data/rows/StoreRows.h"
#include "missions/MissionBase.h"
#include "ui/home/missions/RankingRows.h"
#include "ui/home/missions/UIMissionItem.h"

COMPONENT(UIPayReturnMissionBoard)

void UIPayReturnMissionBoard::Start() {
  UIMissionBoard::Start();
  // The server updates the record of the mission when the player has paid.
  Listen(MissionInfo::OnDataInstUpdate, [this](MissionInst& inst) {
    if (MyMission && MyMission->MyInst->ID == inst.ID) UpdateStatus();
  });
  UpdateStatus();
}

// Shows the mission with the button that fits its state: to the store, or to claim the reward.
void UIPayReturnMissionBoard::UpdateStatus() {
  if (const std::vector<Ref<MissionBase>> missions = MissionsOfMyType(); !missions.empty())
    MyMission = missions.front();
  SetShown(EmptyTips, !MyMission);
  if (!MyMission) return;
  SetShown(MyMissionItem, true);
  if (MyMissionItem) MyMissionItem->Create(this, *MyMission);
  SetShown(UIBtnGotoPay, MyMission->MyInst->CurStepValue < MissionStep::WaitToAchieve);
  SetShown(UIBtnGeReward, MyMission->MyInst->MyStep() == MissionStep::Achieve);
}

void UIPayReturnMissionBoard::OnClickGotoPay() { UIManager::ShowStore(ShopType::Treasure, ProductType::Diamond); }

void UIPayReturnMissionBoard::OnClickGetReward() {
  if (MyMission) MyMission->GetReward(/*skip=*/false);
  UpdateStatus();
}
