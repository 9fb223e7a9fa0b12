#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/StoreRows.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/buildings/GoodsInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/StoreMessages.h"
#include "ui/store/UIStoreItem.h"

// Sells the month card, which gives the player diamonds once a day while it is valid.
class UIMonthCardBoard : public Component {
  void Start() override;
  void UpdateStatus();
  void ShowGoods();
  void OnClickGetReward();

  Ref<UIStoreItem> MyStoreItem;
  Ref<UIPriceItem> UIPriceReward;
  Ref<SceneObject> GetRewardRoot;  // shown while the player's month card is valid
  Ref<Label> UILabelHint;          // shown while GetRewardRoot is hidden
  Ref<Button> UIBtnGetReward;
  Ref<Label> UILabelTimeTitle, UILabelTime;
  Ref<Sprite> UISpriteFinished;
  FIELDS(UIMonthCardBoard, MyStoreItem, UIPriceReward, GetRewardRoot, UILabelHint, UIBtnGetReward, UILabelTimeTitle,
         UILabelTime, UISpriteFinished)
  OPERATIONS(UIMonthCardBoard, OnClickGetReward)
};
COMPONENT(UIMonthCardBoard)

void UIMonthCardBoard::Start() {
  Listen(GoodsInfo::OnPayGoodsToTribeFinish, &UIMonthCardBoard::UpdateStatus);
  Listen(StoreMessages::OnGetMonthlyCardDiamondData, &UIMonthCardBoard::UpdateStatus);
  Listen(CommonManager::OnNewDay, &UIMonthCardBoard::UpdateStatus);
  UpdateStatus();
}

// Shows for how many more days the card is valid, and a button that collects the diamonds of today. Without a valid
// card, shows a hint instead.
void UIMonthCardBoard::UpdateStatus() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  ShowGoods();
  const bool is_valid = tribe->ValidMonthlyCardExpiration();
  const bool is_collected = is_valid && tribe->AlreadyGetMonthlyCardDiamonds();
  const double days_to_expiry = std::max(tribe->DiamondCardExpireTimeOA - CommonManager::CurDateTimeOA(), 0.0);
  int days_left = ToInt(days_to_expiry);
  if (!is_collected) days_left = AddSaturating(days_left, 1);  // counts today until its diamonds are collected
  SetText(UILabelTime, days_left);  // part of GetRewardRoot, which is hidden without a valid card

  const int diamonds = DataBank().MyCommonData().MonthlyCardDiamonds;
  SetShown(UIPriceReward, is_valid && diamonds > 0);
  if (UIPriceReward) UIPriceReward->Create({CommonManager::DiamondProductID, diamonds});
  SetShown(UILabelTimeTitle, is_valid);
  SetShown(GetRewardRoot, is_valid);
  SetShown(UILabelHint, !is_valid);
  SetShown(UIBtnGetReward, is_valid && !is_collected);
  SetShown(UISpriteFinished, is_collected);
}

void UIMonthCardBoard::ShowGoods() {
  const std::vector<GoodsData>* goods = DataBank().GoodsDB.Find(ShopType::Treasure);
  if (!goods || !MyStoreItem) return;
  const auto card = std::ranges::find(*goods, int{ProductType::DiamondCard}, &GoodsData::TheID);
  if (card != goods->end()) MyStoreItem->Create(nullptr, *card);
}

void UIMonthCardBoard::OnClickGetReward() { StoreMessages::SubmitGetMonthlyCardDiamonds(); }
