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
  UITribeCheckIn* open = Find<UITribeCheckIn>();  // also finds a calendar that a menu entry has opened
  return open ? open : Show<UITribeCheckIn>();
}

void UIManager::CloseUICheckInBoard() { Close<UITribeCheckIn>(); }

// --- a day ---

// Shows the reward of the day, and whether it can be claimed now or has been claimed.
void UITribeCheckInItem::Create(const CheckInData& day, const TribeInst& tribe, UITribeCheckIn& panel) {
  Superior = panel;
  // The number of today's reward. It counts the claims of this month, not the days.
  const int today = tribe.GetTodayCheckInDays();
  CanCheckin = day.Days == today && !tribe.HasCheckInToday();
  SetSprite(UISpriteBG, CanCheckin ? "BGBlockToday" : "BGBlockOn");
  SetText(UILabelDays, day.Days);
  SetShown(UILabelVIP, day.VIP > 0);
  SetText(UILabelVIP, Texts::Get("VIPDouble"), day.VIP);

  const ProductStack reward{day.ResourceID1, day.ResourceNum1};
  SetShown(UIPriceItemReward, reward.MyData() != nullptr);
  if (reward.MyData() && UIPriceItemReward) UIPriceItemReward->Create(reward);
  if (reward.MyData() && UIBtnIcon) ReplaceListeners(UIBtnIcon->OnClick, &UITribeCheckInItem::OnClick);
  GetMark(day.Days <= today && !CanCheckin);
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
  Listen(StoreMessages::OnGetCheckInGiftData, [this](const ProductStacks& gifts, int count) {
    if (!gifts.empty()) OnGetCheckInGiftData(count);
  });
  Listen(CommonManager::OnNewDay, &UITribeCheckIn::ShowDays);
  ShowDays();
  OnUITribeCheckInOpened(*this, true);
}

// Fills the calendar, and scrolls to today's reward.
void UITribeCheckIn::ShowDays() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  tribe->RefreshCheckInDatas();
  const DateTime now = CommonManager::CurDateTime();
  const int days_in_month = DateTime::DaysInMonth(now.Year(), now.Month());
  auto days = DataBank().GetCheckInListByMonth(now.Month());
  std::erase_if(days, [days_in_month](const CheckInData* day) { return day->Days > days_in_month; });
  SetText(UILabelTitle, Texts::Get("CheckInTitle"), now.Month());
  SetText(UILabelCount, tribe->CurCheckInCount);
  const SceneObject* today = nullptr;
  m_cur_item_list.Rebuild(PrefabItem, ItemRoot, days, [&](UITribeCheckInItem& cell, const CheckInData* day) {
    cell.Create(*day, *tribe, *this);
    cell.Object().SetName(cell.CanCheckin ? "Today" : "Day_" + std::to_string(day->Days));
    if (day->Days == tribe->GetTodayCheckInDays()) today = &cell.Object();
  });
  ScrollView* view = today ? today->GetAbove<ScrollView>() : nullptr;
  const Panel* panel = view ? view->Get<Panel>() : nullptr;
  if (!panel) return;
  // Today may be in the last line of the calendar, which is not visible at first.
  view->Reset();
  view->MoveBy({0, ItemRoot->CellHeight - today->Position.y - panel->ClipSize.y});
}

void UITribeCheckIn::Destroyed() {
  UIGameBehavier::Destroyed();
  OnUITribeCheckInOpened(*this, false);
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

void UITribeCheckIn::OnGetCheckInGiftData(int count) {
  SetText(UILabelCount, count);
  UITribeCheckInItem* today = m_cur_item_list.Find([](const UITribeCheckInItem& cell) { return cell.CanCheckin; });
  if (today) today->GetMark(true);
}
