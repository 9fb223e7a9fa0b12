#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "data/ProductStack.h"

class MissionBase;
class MissionInst;
class UIPriceItem;

// Shows the rewards for the player's first purchase. A button leads to the store or, after the purchase, claims the
// rewards.
class UIMissionFirstPay : public UIGameBehavier {
 private:
  void Start() override;
  void ShowRewards(const ProductStacks& rewards);
  void ShowButtons(const MissionInst* inst);
  void OnClickGetReward();
  void OnClickGotoStore();

  Ref<Button> UIBtnGotoStore, UIBtnGetReward;
  Ref<SceneObject> ClaimedTips;
  std::vector<Ref<UIPriceItem>> RewardList;
  Ref<MissionBase> MyMission;

  FIELDS(UIMissionFirstPay, UIBtnGotoStore, UIBtnGetReward, RewardList)
  OPTIONAL_FIELDS(UIMissionFirstPay, ClaimedTips)
  OPERATIONS(UIMissionFirstPay, OnClickGetReward, OnClickGotoStore)
};
