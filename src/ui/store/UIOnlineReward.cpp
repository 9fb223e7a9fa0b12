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

// Shows the reward, the VIP level that doubles the reward, and the waiting time.
void UIOnlineRewardItem::Create(const OnlineRewardData& row, const OnlineRewardData& next) {
  SetShown(UILabelVIP, row.VIP > 0);
  SetText(UILabelVIP, Texts::Get("VIPDouble"), row.VIP);
  ShowTime(UILabelTime, row.OnlineTime);
  if (RewardItem) RewardItem->Create({row.ResourceID1, row.ResourceNum1});
  const bool is_next = row.ID == next.ID;
  const bool is_received = row.ID < next.ID;
  SetShown(UISpriteHighlight, is_next);
  if (is_received) {
    SetColor(UISpriteBG, Palette::Night);
    if (RewardItem) SetColor(RewardItem->UISpriteIcon, Palette::Night);
  } else {
    SetSprite(UISpriteBG, is_next ? "BGBlockToday" : "BGBlockOn");
  }
}

void UIOnlineRewardItem::OnClick() {
  if (RewardItem) UIManager::ShowProduceProdInfo(RewardItem->MyData());
}

// Lists all rewards for staying online, and scrolls to the one that the player gets next.
void UIOnlineReward::Start() {
  constexpr float SecondsUntilScroll = 0.1f;  // Rebuild creates all rows before it puts them in their places
  UIGameBehavier::Start();
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  tribe->RemainOnlineRewardTime();  // for a new tribe, this starts the waiting time
  const OnlineRewardData* next = tribe->GetNextOnlineRewardData();
  if (!next) return;
  m_items.Rebuild(PrefabItem, Root, DataBank().OnlineRewardDB, [&](UIOnlineRewardItem& item, const auto& row) {
    item.Create(row, *next);
    if (&row == next && UICenterRoot) After(SecondsUntilScroll, [this, &item] { UICenterRoot->Center(item.Object()); });
  });
  SetShown(UIBtnVIPIcon, next->VIP > 0);  // the VIP level that doubles the reward
  if (UIBtnVIPIcon) SetText(UIBtnVIPIcon->UILabelVIP, next->VIP);
  UpdateStatus();
}

// Counts down to the next reward, and then shows that the player can have it.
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

// Counts down to the next reward. Returns the number for the button's badge: 1 if that reward is due, else 0.
int UIBtnOnlineReward::Count() {
  const RecordPtr<TribeInst> tribe = MyTribe();
  m_countdown.Start(
      *this, [tribe] { return tribe->RemainOnlineRewardTime(); },
      [this](int seconds) {
        SetText(UILabelTime, seconds > 0 ? Common::GetTimeStringBySeconds(seconds) : Texts::Get("CanGetReward"));
      },
      [this] { UpdateTotalNums(); });                   // updates the badge when the time is up
  const bool is_reward_due = !m_countdown.IsRunning();  // Start does not run it if no time is left
  return is_reward_due ? 1 : 0;
}
