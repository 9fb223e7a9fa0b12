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
  Ref<SceneObject> GetRewardRoot;  // is shown while the player has a valid card
  Ref<Label> UILabelHint;          // is shown while he has none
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

// Shows how many days the card is still valid, not counting today if its diamonds are collected already, and the button
// for today's diamonds.
void UIMonthCardBoard::UpdateStatus() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  ShowGoods();
  const bool is_valid = tribe->ValidMonthlyCardExpiration();
  const bool is_collected = is_valid && tribe->AlreadyGetMonthlyCardDiamonds();
  const double days = std::max(tribe->DiamondCardExpireTimeOA - CommonManager::CurDateTimeOA(), 0.0);
  SetText(UILabelTime, AddSaturating(ToInt(days), is_collected ? 0 : 1));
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
