#include "ui/store/UIOnlineReward.h"

#include "app/Common.h"
#include "app/openers/GoodsOpeners.h"
#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "data/rows/StoreRows.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"

COMPONENT(UIOnlineRewardItem)
COMPONENT(UIOnlineReward)
COMPONENT(UIBtnOnlineReward)

void UIOnlineRewardItem::Create(const OnlineRewardData& row, const OnlineRewardData& next) {
  SetShown(UILabelVIP, row.VIP > 0);
  SetText(UILabelVIP, Texts::Get("VIPDouble"), row.VIP);
  ShowTime(UILabelTime, row.OnlineTime);
  if (RewardItem) RewardItem->Create({row.ResourceID1, row.ResourceNum1});
  SetShown(UISpriteHighlight, row.ID == next.ID);
  if (row.ID >= next.ID) return SetSprite(UISpriteBG, row.ID == next.ID ? "BGBlockToday" : "BGBlockOn");
  SetColor(UISpriteBG, Palette::Night);
  if (RewardItem) SetColor(RewardItem->UISpriteIcon, Palette::Night);
}

void UIOnlineRewardItem::OnClick() {
  if (RewardItem) UIManager::ShowProduceProdInfo(RewardItem->MyData());
}

void UIOnlineReward::Start() {
  UIGameBehavier::Start();
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  tribe->RemainOnlineRewardTime();  // begins the steps, where they have not begun
  const OnlineRewardData* next = tribe->GetNextOnlineRewardData();
  if (!next) return;
  m_items.Rebuild(PrefabItem, Root, DataBank().OnlineRewardDB, [&](UIOnlineRewardItem& item, const auto& row) {
    item.Create(row, *next);
    if (&row == next && UICenterRoot) After(0.1f, [this, &item] { UICenterRoot->Center(item.Object()); });
  });
  SetShown(UIBtnVIPIcon, next->VIP > 0);
  if (UIBtnVIPIcon) SetText(UIBtnVIPIcon->UILabelVIP, next->VIP);
  UpdateStatus();
}

void UIOnlineReward::UpdateStatus() {
  const RecordPtr<TribeInst> tribe = AccountInfo::MyTribe();
  const bool is_ready = tribe->RemainOnlineRewardTime() <= 0;
  SetShown(TimeLabel, !is_ready);
  SetShown(BtnGet, is_ready);
  if (is_ready) return SetText(TipLabel, Texts::Get("CanReceive"));
  m_countdown.Start(
      *this, [tribe] { return tribe->RemainOnlineRewardTime(); }, [this](int seconds) { ShowTime(TimeLabel, seconds); },
      [this] { UpdateStatus(); });
}

int UIBtnOnlineReward::Count() {
  const RecordPtr<TribeInst> tribe = MyTribe();
  m_countdown.Start(
      *this, [tribe] { return tribe->RemainOnlineRewardTime(); },
      [this](int seconds) {
        SetText(UILabelTime, seconds > 0 ? Common::GetTimeStringBySeconds(seconds) : Texts::Get("CanGetReward"));
      },
      [this] { UpdateTotalNums(); });
  return !m_countdown.IsRunning();
}
