#include "ui/seamap/activities/UIBossTaskBoard.h"

#include "app/openers/SocialOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "battle/BattleInfo.h"
#include "data/rows/ActivityRows.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "net/protocol/messages/StoreMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/seamap/activities/UIBossTaskFriends.h"
#include "ui/seamap/map/MapGuide.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/tasks/UITaskTribeInfo.h"
#include "ui/social/UISNSBoard.h"
#include "ui/social/friends/UIFriendBoard.h"
#include "world/HomeManager.h"

COMPONENT(UIBossTaskItem)
COMPONENT(UIBossTaskBoard)
COMPONENT(UIBtnHunt)

namespace {

// Forgets which item the player was looking for earlier, and for which warrior.
void ForgetWantedItem() {
  BattleInfo::Instance().SaveProductInfo(/*product_id=*/0, /*avatar_inst_id=*/0, /*item_slot=*/0);
}

}  // namespace

// Shows the boss of the hunt, his grade, and whether the player has fought him. A countdown runs until the boss leaves.
void UIBossTaskItem::Create(ActivityInst& activity) {
  MyActivityInst = &activity;
  Boss = HuntedBoss(activity);
  SetText(UILabelName, Boss.Inst() ? Boss.Inst()->Name : "");
  SetText(UILabelLevel, activity.TargetGrade);
  const PlayerInst* player = activity.GetPlayerInstByTribeInstID(AccountInfo::TribeInstID);
  const bool has_fought = player && player->Score > 0;       // the score is the damage to the boss
  SetText(UILabelNoHunt, has_fought ? "已狩猎" : "未狩猎");  // "hunted" or "not hunted"
  m_countdown.Start(
      *this, [this] { return MyActivityInst->RemainTime(); }, [this](int seconds) { ResetTime(seconds); });
}

// Called each second. Shows the boss's hit points and the time until he leaves.
void UIBossTaskItem::ResetTime(int seconds) {
  const float left = Fraction(MyActivityInst->TargetScore, MyActivityInst->TotalScore);
  SetValue(UISlide, left);
  SeaMap::ShowPercentWithDecimals(UILabelProgressValue, left);
  SetText(UILabelTime, seconds > 0 ? "剩余" + CommonManager::GetTimeStringBySeconds(seconds) : "已过期");
  if (seconds <= 0) OnUIBossTaskItemTimeOut();
}

void UIBossTaskItem::OnClickShowJoinFriend() { UIManager::Show<UIBossTaskFriends>(*MyActivityInst); }

// --- the board ---

// Lists the hunts that the client already knows, and selects the first one. Then requests all hunts again, because
// other tribes may have fought the bosses meanwhile.
void UIBossTaskBoard::Start() {
  ActivityPanel::Start();
  ForgetWantedItem();  // otherwise, closing this panel would lead back to the warrior who needs the item
  ListenToChanges();
  AddRowsForNewHunts();
  const bool has_hunt = !m_task_item_list.empty();
  Choose(has_hunt ? m_task_item_list[0].Get() : nullptr);
  ActivityMessages::SubmitGetActivitiesByType(ActivityType::BossTask, /*finished=*/false);
  const bool has_friend = !SeaMap::MyTribe().FriendInstList().empty();
  SetShown(UIBtnAddFriend, !has_friend);  // without a friend, the player cannot use BtnHunt (see UpdateHuntButton)
}

// Updates the panel when the hunts or the player's power change. Hides it while the panel of a level is open.
void UIBossTaskBoard::ListenToChanges() {
  Listen(UITaskTribeInfo::OnTaskTribeInfoOpened, [this](UITaskTribeInfo&, bool opened) { HideWhile(opened); });
  Listen(RecordEvents::OnGetActivityInstData, [this] {
    AddRowsForNewHunts();
    UpdateHuntButton();
  });
  Listen(CommonManager::OnNewDay, &UIBossTaskBoard::UpdateHuntButton);
  Listen(StoreMessages::OnRefreshTribePowerData, &UIBossTaskBoard::UpdatePower);
  Listen(StoreMessages::OnBuyPowerByDiamondsData, &UIBossTaskBoard::UpdatePower);
}

void UIBossTaskBoard::Destroyed() {
  ActivityPanel::Destroyed();
  OnUIBossTaskBoardOpened(*this, false);
}

// Adds a row for each hunt that has none yet. Hunts may begin while the panel is open.
void UIBossTaskBoard::AddRowsForNewHunts() {
  for (ActivityInst* hunt : ActivityInfo::GetActivitiesByType(ActivityType::BossTask)) {
    const auto shows_hunt = [hunt](const UIBossTaskItem& row) { return row.MyActivityInst->ID == hunt->ID; };
    if (m_task_item_list.Find(shows_hunt)) continue;
    UIBossTaskItem* row = m_task_item_list.Add(PrefabItem, ItemRoot);
    if (!row) continue;
    row->Create(*hunt);
    row->SetChosen(false);
    Listen(row->OnChosen, [this, row] { Choose(row); });
  }
  if (ItemRoot) ItemRoot->Reposition();
}

// Marks the row and shows its boss. Null leaves no row chosen.
void UIBossTaskBoard::Choose(UIBossTaskItem* row) {
  m_chosen = row;
  for (const Ref<UIBossTaskItem>& each : m_task_item_list) each->SetChosen(each == m_chosen);
  AvatarInst* boss = row ? row->Boss.Inst() : nullptr;
  SetShown(MyAvatarItem, boss != nullptr);
  if (boss && MyAvatarItem) MyAvatarItem->Create(/*owner=*/nullptr, /*owner_ui=*/nullptr, boss);
  UpdateHuntButton();
  UpdatePower();
}

// Shows how many hunts are left today. Disables the button if the player cannot hunt, for example without a friend.
void UIBossTaskBoard::UpdateHuntButton() {
  const bool is_there = m_chosen && SeaMap::IsBossThere(*m_chosen->MyActivityInst);
  TribeInst& tribe = SeaMap::MyTribe();
  const int hunts_left = tribe.GetRemainBossTaskCountToday();
  SetText(UILabelRemainTime, hunts_left);
  SetAvailable(BtnHunt, is_there && !tribe.FriendInstList().empty() && hunts_left > 0);
}

void UIBossTaskBoard::UpdatePower() { SeaMap::ShowPowerCost(UIPricePower, m_chosen ? m_chosen->Boss.Task : nullptr); }

void UIBossTaskBoard::OnClickHunt() {
  if (m_chosen) JoinHunt(*m_chosen->MyActivityInst);
}

void UIBossTaskBoard::OnClickBuyPower() { SeaMap::OfferToBuyPower(); }

void UIBossTaskBoard::OnClickMarket() {
  OnClickBtnClose();
  SeaMap::ShowEliteMarket();
}

// Opens the panel of friends at the tab with suggested friends.
void UIBossTaskBoard::OnClickAddFriend() {
  OnClickBtnClose();
  const UISNSBoard* hub = UIManager::ShowUISNSBoard(SNSType::Friend);
  if (UIFriendBoard* board = hub ? hub->CurContent<UIFriendBoard>() : nullptr) {
    board->CurShowIndex = static_cast<int>(board->BtnList.size()) - 1;  // the last tab
  }
}

void UIBossTaskBoard::OnClickBtnClose() {
  ActivityPanel::OnClickBtnClose();
  MapGuide::ReturnToWarrior();
}

// --- the button on the main screen ---

// Keeps the button up to date, and requests the hunts of friends when a village has been loaded and on each new day.
void UIBtnHunt::Created() {
  Listen(RecordEvents::OnGetActivityInstData, &UIBtnHunt::UpdateStatus);
  Listen(UIBossTaskItem::OnUIBossTaskItemTimeOut, &UIBtnHunt::UpdateStatus);
  const auto request_hunts = [] {
    ActivityMessages::SubmitGetActivitiesByType(ActivityType::BossTask, /*finished=*/false);
  };
  Listen(HomeManager::OnHomeLoadTribeFinish, request_hunts);
  Listen(CommonManager::OnNewDay, request_hunts);
  UpdateStatus();
}

// Shows the button as long as there is a boss to hunt. If there is none, hides the button and closes the list of hunts.
void UIBtnHunt::UpdateStatus() {
  float seconds_left = 0;
  for (const ActivityInst* hunt : ActivityInfo::GetActivitiesByType(ActivityType::BossTask)) {
    if (SeaMap::IsBossThere(*hunt)) seconds_left = std::max(seconds_left, hunt->RemainTime());
  }
  const bool is_hunt_running = seconds_left > 0;
  Object().Show(is_hunt_running);
  m_end_of_hunts = is_hunt_running ? After(seconds_left, &UIBtnHunt::UpdateStatus) : TimedCall();
  if (!is_hunt_running) UIManager::Close<UIBossTaskBoard>();
}

void UIBtnHunt::OnClickBtnHunt() { UIManager::Show<UIBossTaskBoard>(); }
