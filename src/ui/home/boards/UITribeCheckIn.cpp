#include "ui/home/boards/UITribeCheckIn.h"

#include "app/network/CommonNetwork.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/StoreRows.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/StoreMessages.h"

COMPONENT(UITribeCheckInItem)
COMPONENT(UITribeCheckIn)

UITribeCheckIn* UIManager::ShowUICheckInBoard() {
  UITribeCheckIn* open = Find<UITribeCheckIn>();  // the player may have opened this panel already, from the menu
  return open ? open : Show<UITribeCheckIn>();
}

void UIManager::CloseUICheckInBoard() { Close<UITribeCheckIn>(); }

// --- a day ---

// Shows one reward of the calendar. It is highlighted if the player can claim it now, and marked if he has claimed it.
void UITribeCheckInItem::Create(const CheckInData& day, const TribeInst& tribe, UITribeCheckIn& panel) {
  Superior = panel;
  const int number_of_todays_reward = tribe.GetTodayCheckInDays();
  CanCheckin = day.Days == number_of_todays_reward && !tribe.HasCheckInToday();
  SetSprite(UISpriteBG, CanCheckin ? "BGBlockToday" : "BGBlockOn");
  SetText(UILabelDays, day.Days);
  SetShown(UILabelVIP, day.VIP > 0);  // from this VIP level on, the reward is doubled
  SetText(UILabelVIP, Texts::Get("VIPDouble"), day.VIP);

  const ProductStack reward{day.ResourceID1, day.ResourceNum1};
  SetShown(UIPriceItemReward, reward.MyData() != nullptr);
  if (reward.MyData() && UIPriceItemReward) UIPriceItemReward->Create(reward);
  if (reward.MyData() && UIBtnIcon) ReplaceListeners(UIBtnIcon->OnClick, &UITribeCheckInItem::OnClick);
  const bool is_claimed = day.Days <= number_of_todays_reward && !CanCheckin;
  GetMark(is_claimed);  // despite its name, this function shows or hides the mark
}

void UITribeCheckInItem::GetMark(bool marked) {
  m_is_marked = marked;
  SetShown(UISpriteCover, marked);
  SetShown(ObjMark, marked);
  if (!marked) return;
  SetSprite(UISpriteBG, "BGBlock");
  if (UIPriceItemReward) SetColor(UIPriceItemReward->UISpriteIcon, Palette::Night);
}

void UITribeCheckInItem::OnClick() {
  if (CanCheckin && !m_is_marked) return Superior->CheckInToday();
  Warn(m_is_marked ? "AlreadyCheckIn" : "CannotCheckIn");
}

// --- the calendar ---

// Fills the calendar, and updates it when a reward was claimed or a new day has begun.
void UITribeCheckIn::Start() {
  UIGameBehavier::Start();
  ShowMask();
  Listen(StoreMessages::OnGetCheckInGiftData, [this](const ProductStacks& gifts, int claims_this_month) {
    const bool is_confirmed = !gifts.empty();
    if (is_confirmed) OnGetCheckInGiftData(claims_this_month);
  });
  Listen(CommonManager::OnNewDay, &UITribeCheckIn::ShowDays);
  ShowDays();
  OnUITribeCheckInOpened(*this, /*opened=*/true);
}

// Fills the calendar with the rewards of this month, and scrolls to today's reward.
void UITribeCheckIn::ShowDays() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  tribe->RefreshCheckInDatas();  // in a new month, the rewards begin with the first one again
  const DateTime now = CommonManager::CurDateTime();
  const int days_in_month = DateTime::DaysInMonth(now.Year(), now.Month());
  auto days = DataBank().GetCheckInListByMonth(now.Month());
  std::erase_if(days, [days_in_month](const CheckInData* day) { return day->Days > days_in_month; });
  SetText(UILabelTitle, Texts::Get("CheckInTitle"), now.Month());
  SetText(UILabelCount, tribe->CurCheckInCount);
  const SceneObject* todays_reward = nullptr;
  m_cur_item_list.Rebuild(PrefabItem, ItemRoot, days, [&](UITribeCheckInItem& cell, const CheckInData* day) {
    cell.Create(*day, *tribe, *this);
    cell.Object().SetName(cell.CanCheckin ? "Today" : "Day_" + std::to_string(day->Days));
    const bool is_todays_reward = day->Days == tribe->GetTodayCheckInDays();
    if (is_todays_reward) todays_reward = &cell.Object();
  });
  if (todays_reward) ScrollTo(*todays_reward);
}

// Scrolls down until the whole line with this day is visible.
void UITribeCheckIn::ScrollTo(const SceneObject& day) {
  ScrollView* view = day.GetAbove<ScrollView>();
  const Panel* panel = view ? view->Get<Panel>() : nullptr;
  if (!panel) return;
  view->Reset();
  const float end_of_line = ItemRoot->CellHeight - day.Position.y;  // distance from the top of the calendar
  view->MoveBy({0, end_of_line - panel->ClipSize.y});
}

void UITribeCheckIn::Destroyed() {
  UIGameBehavier::Destroyed();
  OnUITribeCheckInOpened(*this, /*opened=*/false);
}

void UITribeCheckIn::CheckInToday() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || !CanSend()) return;
  if (tribe->DoCheckIn().empty()) {
    Warn("AlreadyCheckIn");
  } else {
    StoreMessages::SubmitDoCheckIn();
  }
}

void UITribeCheckIn::OnGetCheckInGiftData(int claims) {
  SetText(UILabelCount, claims);
  UITribeCheckInItem* today = m_cur_item_list.Find([](const UITribeCheckInItem& cell) { return cell.CanCheckin; });
  if (today) today->GetMark(true);
}
