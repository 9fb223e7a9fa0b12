#include "ui/seamap/tasks/UITaskTribeInfo.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/DialogOpeners.h"
#include "app/openers/SocialOpeners.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/panels/UIManager.h"
#include "app/panels/UIPopBase.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/social/ShareInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/messages/StoreMessages.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/ui/touch/Touches.h"
#include "ui/avatars/UIAvatarRecruit.h"
#include "ui/common/Newcomers.h"
#include "ui/common/Portraits.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/tasks/UITaskTribeRewardList.h"
#include "ui/social/sharing/UIDoShareConfirm.h"

COMPONENT(UITaskTribeInfo)

namespace {

// Returns the text of the rule by which the player earns a star. Most texts contain a number, and some a target.
std::string RuleText(StarRule rule, int target_id, int value) {
  const std::string& pattern = Texts::Get("Rule" + std::string(rule.Name()));
  const AvatarData* target = DataBank().AvatarDB.Find(target_id);
  if (target) return FormatText(pattern, value, target->Name);
  // Without a target, a text that names one says "enemy". The text of DestoryHome has no placeholders, so its argument
  // does not matter.
  return FormatText(pattern, value, rule == StarRule::DestoryHome ? pattern : Texts::Get("Enermy"));
}

}  // namespace

// Keeps the panel up to date, and closes it together with the map.
void UITaskTribeInfo::Created() {
  TaskPreview::Created();
  Listen(UITaskBoard::OnTaskBoardClosed, [this] { CloseUI(); });
  Listen(TaskMessages::OnSkipTaskLevelData, &UITaskTribeInfo::OnSkipTaskLevelData);
  Listen(TaskMessages::OnResetTaskLevelData, &UITaskTribeInfo::UpdateLevelStatus);
  Listen(StoreMessages::OnRefreshTribePowerData, &UITaskTribeInfo::UpdateLevelStatus);
  Listen(StoreMessages::OnBuyPowerByDiamondsData, &UITaskTribeInfo::UpdateLevelStatus);
  Listen(SocialMessages::OnTaskHelpMeData, &UITaskTribeInfo::UpdateHelpMeStatus);
  Listen(RecordEvents::OnGetTaskInstData, [this](const TaskInst& task) {
    if (&task != m_task_inst) return;
    ShowStarsAndRules();  // another tribe may have won the level for the player
    UpdateHelpMeStatus();
  });
  Listen(CommonManager::OnNewDay, &UITaskTribeInfo::UpdateLevelStatus);
}

void UITaskTribeInfo::Start() {
  TaskPreview::Start();
  Common::CloseConfirmDialog();
  OnTaskTribeInfoOpened(*this, true);
}

void UITaskTribeInfo::Destroyed() {
  TaskPreview::Destroyed();
  SetShown(m_hidden_message, true);
  OnTaskTribeInfoOpened(*this, false);
}

// --- filling ---

// Shows the enemies, rules and rewards of a level.
void UITaskTribeInfo::Create(const TaskData& row, int grade) {
  m_task_inst = SeaMap::MyTask(row.ID);
  // If `row` stands for several levels, such as the elite levels, LevelToFight returns the one to fight next.
  m_task_data = &LevelToFight(row);
  if (grade <= 0) grade = m_task_inst ? m_task_inst->GetCurGrade() : row.Grade;  // the caller has given none
  // For some time, a different tribe may take the place of the level's usual enemy.
  const bool has_holder = m_task_inst && m_task_inst->TribeID > 0;
  const int enemy_id = has_holder ? m_task_inst->TribeID : m_task_data->TribeID;

  SetText(UILabelName, Title());
  SetText(UILabelInfo, m_task_data->Info);
  SetText(UILabelTribeGrade, grade);
  const AvatarData* first_enemy = ShowEnemies(enemy_id);
  ShowEnemyPicture(row, enemy_id, first_enemy);
  ShowStarsAndRules();
  ShowVictoryRewards(grade);
  UpdateLevelStatus();
}

// Returns the level itself or, for a group such as the elite levels, the one that the player fights next.
const TaskData& UITaskTribeInfo::LevelToFight(const TaskData& row) const {
  const bool is_group = row.Type == TaskType::EliteHost || row.Type == TaskType::StarHost;
  if (!is_group || !m_task_inst) return row;
  const TaskData* next_level = SeaMap::TaskRow(m_task_inst->CurEnermyTribeID);
  return next_level ? *next_level : row;
}

// Shows the portrait of the enemy's chief. If the tables name no chief, shows the picture of the level, or else the
// first enemy.
void UITaskTribeInfo::ShowEnemyPicture(const TaskData& row, int enemy_id, const AvatarData* first_enemy) {
  const std::string icon = row.IsChapterChild() ? Common::GetChapterTaskIcon(row) : row.Icon;
  if (!icon.empty()) SetSprite(UISpriteIcon, icon);
  const bool has_chief = ShowChief(UISpriteIcon, enemy_id);
  if (!has_chief && icon.empty() && first_enemy) ShowPortrait(UISpriteIcon, first_enemy->ID);
}

// Shows the rewards for beating the level's present enemy, without the drops that come only with the first victory.
void UITaskTribeInfo::ShowVictoryRewards(int grade) {
  const bool has_visitor = m_task_inst && m_task_inst->HasVisitor();
  const TribeData* visitor = has_visitor ? DataBank().GetTribeData(m_task_inst->TribeID) : nullptr;
  const double rate = CommonManager::MyCommonData().TaskGradeRewardRate;
  ProductStacks rewards =
      visitor ? visitor->GetBaseRewards(m_task_inst->Grade, /*has_star=*/true, rate) : RewardsOf(*m_task_data, grade);
  std::erase_if(rewards, [](const ProductStack& reward) { return reward.FirstDrop; });
  ShowRewards(rewards, Souls::AreCertain);
}

// Returns the name of the tribe that holds the level or, if there is none, the level's own title.
std::string UITaskTribeInfo::Title() const {
  const TaskData& level = *m_task_data;
  if (!m_task_inst) return level.Name;
  const TribeData* holder = m_task_inst->TribeID > 0 ? DataBank().GetTribeData(m_task_inst->TribeID) : nullptr;
  if (holder) return holder->Name;
  // If `level` is one of a group, such as the elite levels, m_task_inst is the record of the group.
  const bool is_from_group = m_task_inst->ProtoID != level.ID;
  if (!is_from_group) return level.Name;

  const bool is_elite = level.Type == TaskType::EliteHost || level.Type == TaskType::Elite;
  if (!is_elite) return FormatText(Texts::Get("StarTitle"), level.Name);
  const int number = level.ID % 100;  // the ids of the elite levels in a series end with 01, 02, 03 and so on
  return FormatText(Texts::Get("EliteTitle"), number, level.Name);
}

// Shows the stars of the level, and the rules for earning them.
void UITaskTribeInfo::ShowStarsAndRules() {
  constexpr int AllOfThem = 3;
  const TaskData& row = *m_task_data;
  const bool has_stars = row.Type != TaskType::Elite;
  const bool is_star_trial = row.EventTypeValue == TaskEventType::ThreeStar;
  for (const Ref<Sprite>& star : UISpriteStarList) SetShown(star, has_stars);

  std::vector<std::string> rules;
  if (row.IsChapterChild() && m_task_inst) {
    // FinishStars has one bit for each star, because a player can earn the third star without the second.
    ShowStarBits(UISpriteStarList, m_task_inst->FinishStars);
    rules = RulesOfChapterLevel();
  } else {
    const int earned = m_task_inst ? m_task_inst->GetFinishStars() : 0;  // a number, not bits
    ShowStars(UISpriteStarList, is_star_trial ? AllOfThem : earned);
    // The faster the victory, the more stars the player gets.
    if (has_stars) rules = {Texts::Get("ResultByTime1"), Texts::Get("ResultByTime2"), Texts::Get("ResultByTime3")};
  }
  FillWidgets(UILabelStarRuleList, rules, [](Label& label, const std::string& rule) { label.SetText(rule); });
}

std::vector<std::string> UITaskTribeInfo::RulesOfChapterLevel() const {
  const TaskData& row = *m_task_data;
  return {RuleText(row.MyStarRule1(), row.StarTarget1, row.StarValue1),
          RuleText(row.MyStarRule2(), row.StarTarget2, row.StarValue2),
          RuleText(row.MyStarRule3(), row.StarTarget3, row.StarValue3)};
}

// Returns how many battles the player skips with one tap on UIBtnSkipLevel3: all battles that are left in this level
// today or, if the level has no daily limit, 10.
int UITaskTribeInfo::RemainCount() const {
  constexpr int UnlimitedRuns = 10;
  return m_task_inst && m_task_data->Levels > 0 ? m_task_inst->GetRemainCountToday() : UnlimitedRuns;
}

// Whether the player has the power and the tickets to skip this number of battles.
bool UITaskTribeInfo::CanAffordSkips(int runs) const {
  const TribeInst& tribe = SeaMap::MyTribe();
  return tribe.Power >= MultiplySaturating(runs, m_task_data->Power()) &&
         tribe.ValidStorage(m_task_inst->GetLevelSkipPrice(runs));
}

// Shows what the player can do in this level today: fight, skip the battle, or pay for more battles.
void UITaskTribeInfo::UpdateLevelStatus() {
  const int battles_per_day = m_task_inst ? m_task_data->TimesDaily() : 0;  // 0 if there is no limit
  const bool is_used_up = m_task_inst && !m_task_inst->HasPlaysToday();
  SeaMap::ShowPowerCost(UIPricePower, m_task_data);
  SetShown(UILabelLevelTimes, battles_per_day > 0);
  SetText(UILabelLevelTimes, Common::GetRemainNumStringLine(RemainCount(), battles_per_day));
  SetText(UILabelTips, is_used_up ? Texts::Get("TodayCountFinished") : "");
  SetShown(UIBtnBattle, !is_used_up);
  SetShown(UIBtnResetLevel, is_used_up);
  if (is_used_up && UIPriceResetLevel) UIPriceResetLevel->CreateCost(m_task_inst->GetLevelResetPrice());

  // Once the player has all stars of a level that costs power, he can get its rewards without a fight.
  const bool can_skip = m_task_inst && m_task_inst->CanBeSkipped() && !is_used_up;
  const bool can_skip_later = !can_skip && !is_used_up && m_task_data->Power() > 0;
  SetShown(SkipRoot, can_skip);
  SetShown(UILabelSkipTips, can_skip_later);
  ShowSkipButtons(can_skip, /*has_daily_limit=*/battles_per_day > 0);
  UpdateHelpMeStatus();
}

// Shows the buttons that skip one or several battles, and how many skip tickets the player has.
void UITaskTribeInfo::ShowSkipButtons(bool can_skip, bool has_daily_limit) {
  const int runs_left = RemainCount();
  SetShown(UIBtnSkipLevel3, runs_left > 1);  // the button for skipping runs_left battles
  SetShown(UIBtnSkipLevel100, !has_daily_limit);
  // CanAffordSkips needs m_task_inst, which is never null if can_skip is set.
  SetShown(UIBtnSkipLevel1000, !has_daily_limit && can_skip && CanAffordSkips(1000));
  SetText(UILabelRemainCount, Texts::Get("MultiSkip"), runs_left);
  SetText(UILabelRemainCount1, Texts::Get("MultiSkip"), 1);
  SetText(UILabelRemainCountAD, Texts::Get("MultiSkip"), 5);  // the present template does not have this label
  const int tickets = SeaMap::MyTribe().GetRemainProductStorage(CommonManager::TicketProductID);
  if (UIPriceSkipLevel) UIPriceSkipLevel->Create({CommonManager::TicketProductID, tickets});
}

// On an explorer's island, shows the button for asking other tribes to win the level. The player cannot fight there
// while they try, or once the level is won.
void UITaskTribeInfo::UpdateHelpMeStatus() {
  SetShown(UIBtnHelp, false);
  if (!m_task_inst || m_task_data->EventTypeValue != TaskEventType::Explorer) return;
  const bool is_won = m_task_inst->FinishStars > 0;
  const bool is_help_requested = IsHelpRequested();
  const bool can_fight = !is_won && !is_help_requested;
  SetShown(UIBtnBattle, can_fight);
  SetShown(UIBtnHelp, can_fight);
  SetColor(UILabelTips, is_won ? Palette::Leaf : Palette::Coral);
  if (is_won) {
    SetText(UILabelTips, Texts::Get("Map.HelpHasCome"));
  } else {
    SetText(UILabelTips, is_help_requested ? Texts::Get("AlreadSendHelpMe") : "");
  }
}

// Whether the player has asked other tribes to win this level, and they still have time to do so.
bool UITaskTribeInfo::IsHelpRequested() const {
  return std::ranges::any_of(SeaMap::MyTribe().ShareInstList, [this](const ShareInst* share) {
    const bool is_for_this_level = share->Type == ShareType::IslandExplorer && share->TaskInstID == m_task_inst->ID;
    return is_for_this_level && share->State == ShareState::Running && share->RemainTime() > 0;
  });
}

// --- buttons ---

void UITaskTribeInfo::OnClickBattleTribe() {
  if (!SeaMap::HasPowerFor(*m_task_data)) return;
  TaskBoard().OnBeginTaskBattle(*m_task_data);
  CloseUI();
}

void UITaskTribeInfo::OnClickBuyPower() { SeaMap::OfferToBuyPower(); }

// Lets the player pay diamonds for more battles in this level today.
void UITaskTribeInfo::OnClickLevelReset() {
  if (!m_task_inst || m_task_inst->GetRemainResetLevelCountToday() <= 0) return Warn("TodayCountFinished");
  if (m_request || !CanSend(Guard::Game)) return;
  if (!m_task_inst->ResetLevel()) return UIManager::ShowDiamondNotEnoughDialog();
  m_request = TaskMessages::SubmitResetTaskLevel(m_task_inst->ID);
  UpdateLevelStatus();
}

void UITaskTribeInfo::OnClickHelpMe() {
  if (UIDoShareConfirm* dialog = UIManager::CreateDoShareConfirm(ShareType::IslandExplorer))
    Listen(dialog->OnDoShareConfirm, &UITaskTribeInfo::OnDoHelpMeConfirm);
}

// Asks all tribes, or only the player's followers, to win this level for the player.
void UITaskTribeInfo::OnDoHelpMeConfirm(bool to_world, bool confirm) {
  if (!confirm || !m_task_inst || !CanSend()) return;
  if (!m_task_inst->DoHelpMe(to_world, /*use_diamond=*/true)) return Warn("HelpMeIsFull");
  SocialMessages::SubmitTaskInstHelpMe(to_world, m_task_inst->ID, /*use_diamond=*/true);
}

// --- skipping ---

// Lets the player skip several battles in the level at once: he gets their rewards without fighting. If his VIP level
// does not allow this, only shows a warning.
void UITaskTribeInfo::DoMultiSkip(int runs) {
  const VIPData* own = SeaMap::MyTribe().MyVIPData();
  if (own && own->UnlockMultiSkip) return DoLevelSkip(runs);
  const auto required = std::ranges::find_if(DataBank().VIPDB, &VIPData::UnlockMultiSkip);
  if (required != DataBank().VIPDB.end()) Warn("UnlockByVIP", required->VIP);
}

// Lets the player have the rewards of `runs` battles without fighting. Each run costs power and a ticket. From a
// certain VIP level on, diamonds can replace missing tickets.
void UITaskTribeInfo::DoLevelSkip(int runs) {
  if (!m_task_inst || m_request) return;
  const TribeInst& tribe = SeaMap::MyTribe();
  if (tribe.Power < MultiplySaturating(runs, m_task_data->Power())) return Warn("NoPower");
  const ProductStack tickets = m_task_inst->GetLevelSkipPrice(runs);
  const bool can_buy_tickets = tribe.MyVIPData() && tribe.MyVIPData()->UnlockBuyTicket;
  if (!tribe.ValidStorage(tickets) && !can_buy_tickets) {
    Warn("NotEnoughProduct", tickets.MyData() ? tickets.MyData()->Name : "");
    return;
  }
  PayOrOfferDiamonds(*this, {tickets}, [this, runs](PayWith pay_with) {
    const bool is_paid = m_task_inst->SkipLevel(runs, pay_with);
    if (is_paid) m_request = TaskMessages::SubmitSkipTaskLevel(m_task_inst->ID, runs, pay_with);
  });
}

void UITaskTribeInfo::OnSkipTaskLevelData(TaskInst& task, int, const std::vector<ProductStacks>& rewards) {
  if (&task != m_task_inst) return;
  UpdateLevelStatus();
  Run(ShowSkipRewards(rewards));
}

// Shows what the player gets for skipped battles: first each warrior on a screen of his own, then all rewards.
Routine UITaskTribeInfo::ShowSkipRewards(std::vector<ProductStacks> rewards) {
  m_hidden_message = UIManager::Find<UIPopBase>();  // an open message, such as the one about a new grade, or null
  SetShown(m_hidden_message, false);
  Newcomers newcomers;
  for (ProductStacks& rewards_of_battle : rewards) {
    for (ProductStack& reward : rewards_of_battle) {
      const Ref<UIGameBehavier> warrior_panel = newcomers.Present(reward, {.IsMaskTransparent = true});
      while (warrior_panel) co_await NextFrame();  // until the player has closed it
    }
  }
  // Panels that open by themselves ignore the first taps. `tap` makes the list count as opened by the player.
  const Touches::ByPlayer tap;
  auto* list = UIManager::Replace<UITaskTribeRewardList>(std::move(rewards));
  if (!list) co_return;
  // Shows the message again when the list closes.
  list->ListenOnce(list->OnUITaskTribeRewardListFinish, [message = m_hidden_message] { SetShown(message, true); });
  // If a hunt for a new boss has begun, the boss is introduced when the list closes.
  ListenOnce(list->OnUITaskTribeRewardListFinish, [this] {
    if (!IsDying()) UITaskBoard::CheckActivityBossTask(*this);
  });
}
