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
  // Updates the panel whenever the record of its mission changes, because the buttons depend on the state of the
  // mission.
  Listen(MissionInfo::OnDataInstUpdate, [this](MissionInst& inst) {
    if (MyMission && MyMission->MyInst->ID == inst.ID) UpdateStatus();
  });
  UpdateStatus();
}

// Shows the panel's mission. If the player has never paid real money, a button leads to the store.
void UIPayReturnMissionBoard::UpdateStatus() {
  const std::vector<Ref<MissionBase>> missions = MissionsOfMyType();
  if (!missions.empty()) MyMission = missions.front();
  SetShown(EmptyTips, !MyMission);
  if (!MyMission) return;
  SetShown(MyMissionItem, true);
  if (MyMissionItem) MyMissionItem->Create(this, *MyMission);
  // When the player pays for the first time, the mission's step becomes WaitToAchieve.
  const bool has_not_paid = MyMission->MyInst->CurStepValue < MissionStep::WaitToAchieve;
  const bool can_claim_reward = MyMission->MyInst->MyStep() == MissionStep::Achieve;
  SetShown(UIBtnGotoPay, has_not_paid);
  SetShown(UIBtnGeReward, can_claim_reward);
}

void UIPayReturnMissionBoard::OnClickGotoPay() { UIManager::ShowStore(ShopType::Treasure, ProductType::Diamond); }

void UIPayReturnMissionBoard::OnClickGetReward() {
  if (MyMission) MyMission->GetReward(/*skip=*/false);
  UpdateStatus();
}
