#include "ui/home/missions/UIMissionFirstPay.h"

#include "app/network/CommonNetwork.h"
#include "app/openers/MissionOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/StoreRows.h"
#include "missions/MissionBase.h"
#include "missions/MissionManager.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"

COMPONENT(UIMissionFirstPay)

namespace {

// Returns the mission for the player's first purchase, or null if there is none.
const MissionData* FirstPurchaseRow() {
  const std::vector<MissionData*>* rows = DataBank().GetMissionsByType(MissionType::Payment);
  return rows && !rows->empty() && rows->front()->TotalCount == 1 ? rows->front() : nullptr;
}

}  // namespace

void UIManager::ShowUIMissionFirstPay() { Show<UIMissionFirstPay>(); }

// Finds the mission for the first purchase, and shows its rewards and its state.
void UIMissionFirstPay::Start() {
  UIGameBehavier::Start();
  ShowMask();
  const MissionData* row = FirstPurchaseRow();
  const TribeInst* tribe = AccountInfo::MyTribe();
  const MissionInst* inst = row && tribe ? tribe->FindMissionInstByProtoID(row->ID) : nullptr;
  if (inst && MissionManager::Instance) MyMission = MissionManager::Instance->FindMissionByInstID(inst->ID);
  ShowRewards(row ? row->RewardList() : ProductStacks());
  ShowButtons(inst);
}

// Shows the rewards, but leaves out warriors.
void UIMissionFirstPay::ShowRewards(const ProductStacks& rewards) {
  for (std::size_t i = 0; i < RewardList.size(); ++i) {
    const Ref<UIPriceItem>& chip = RewardList[i];
    const ProductData* product = i < rewards.size() ? rewards[i].MyData() : nullptr;
    const bool is_shown = product && product->MyType() != ProductType::Warrior;
    SetShown(chip, is_shown);
    if (is_shown && chip) chip->Create(rewards[i]);
  }
}

// Shows the button that leads to the store, or the one that claims the rewards after the first purchase.
void UIMissionFirstPay::ShowButtons(const MissionInst* inst) {
  const bool has_not_paid = inst && inst->CurStepValue < MissionStep::Achieve;
  const bool is_claimed = inst && inst->MyStep() == MissionStep::Finished;
  SetShown(UIBtnGotoStore, has_not_paid);
  SetShown(UIBtnGetReward, !has_not_paid && !is_claimed);
  SetShown(ClaimedTips, is_claimed);
}

void UIMissionFirstPay::OnClickGetReward() {
  if (!MyMission || MyMission->MyInst->MyStep() != MissionStep::Achieve) {
    CommonNetwork::BeginWarning(Texts::Get("PleasePayFirst"), Palette::White);
    return;
  }
  MyMission->GetReward(/*skip=*/false);
  CloseUI();
}

void UIMissionFirstPay::OnClickGotoStore() { UIManager::ShowStore(ShopType::Treasure, ProductType::Diamond); }
