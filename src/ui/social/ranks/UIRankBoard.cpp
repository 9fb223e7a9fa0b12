#include "ui/social/ranks/UIRankBoard.h"

#include <algorithm>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/HomeOpeners.h"
#include "app/openers/SocialOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tasks/TaskInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/BattleMessages.h"
#include "platform/base/Texts.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/social/Social.h"
#include "ui/social/ranks/RankDetails.h"
#include "ui/social/ranks/UIRankTribeItem.h"
#include "world/HomeManager.h"

COMPONENT(UIRankRewardItem)
COMPONENT(UIRankBoard)

UIRankBoard* UIManager::ShowUIRankBoard(bool mask_on) { return Show<UIRankBoard>(mask_on); }

// The server sends the ranking and the player's own rank in two separate replies. Updates the panel after each of them.
void UIRankBoard::Created() {
  UIGameBehavier::Created();
  Listen(BattleMessages::OnGetRankListData, [this](TribeRankType kind, const std::vector<TribeRankInfo>& entries) {
    Common::Instance->LastUpdateRankTimeOA = CommonManager::CurDateTimeOA();
    if (kind == m_rank_type) UpdateTribeList(entries);
  });
  Listen(BattleMessages::OnGetRankByTribeData, [this] {
    AddOwnRow();
    UpdateGetRankRewards();  // the daily reward for the arena depends on the player's rank there
  });
  Listen(m_cur_content_list.OnComplete, &UIRankBoard::AddOwnRow);
  Listen(CommonManager::OnNewDay, &UIRankBoard::UpdateGetRankRewards);  // the player can collect a reward each day
}

void UIRankBoard::Create(bool mask_on) {
  if (mask_on) ShowMask(Common::Instance->CurGameState() != Common::GameState::Home);
  const TribeInst* own = AccountInfo::MyTribe();
  if (!own) return;
  if (MyBattlePointRoot) MyBattlePointRoot->Create(*own);
  if (MyStarRankInfo) MyStarRankInfo->Create(*own);
  if (MyIslandInfo) MyIslandInfo->Create(*own);
}

void UIRankBoard::Refresh() {
  UIGameBehavier::Refresh();
  if (!AccountInfo::MyTribe()) return;
  ShowTab(TribeRankType::PK);
  UpdateGetRankRewards();
}

// --- the lists ---

// Shows one of the rankings. Also shows details about the player's own tribe on the same subject: for the ranking by
// islands, for example, details about his islands.
void UIRankBoard::ShowTab(TribeRankType kind) {
  const auto tab = std::ranges::find(TabCurTypesList, kind) - TabCurTypesList.begin();
  SelectTab(TabBtnList, tab, TabLook::Receding);  // the other tabs become smaller
  // A tab without a template for its rows uses the template of the previously opened tab.
  const bool has_row_template = tab < std::ssize(PrefabTribeBarItemList);
  if (has_row_template) m_prefab_item = PrefabTribeBarItemList[static_cast<std::size_t>(tab)];
  SetShown(MyPKRewardRoot, kind == TribeRankType::PK);
  SetShown(MyBattlePointRoot, kind == TribeRankType::BattlePoint);
  SetShown(MyStarRankInfo, kind == TribeRankType::Star);
  SetShown(MyIslandInfo, kind == TribeRankType::Island);
  SetShown(RewardTable, false);  // the player can open this table with a button
  m_rank_type = kind;
  InitTribeList();
}

// Requests the player's own rank. Also requests the ranking, unless it is cached and the cache was updated in the last
// five minutes.
void UIRankBoard::InitTribeList() {
  constexpr float CachedFor = 300;  // seconds
  m_cur_content_list.Clear();
  BattleMessages::SubmitGetTribeInstCurRankByStar(m_rank_type, AccountInfo::TribeInstID);

  const Common& common = *Common::Instance;
  const auto cached = common.TribeRankInfos.find(m_rank_type);
  const bool is_recent = common.LastUpdateRankTimeOA > CommonManager::SecondsFromNow(-CachedFor);
  if (is_recent && cached != common.TribeRankInfos.end()) return UpdateTribeList(cached->second);
  BattleMessages::SubmitGetTribeInstIdListByRank(m_rank_type, MaxCount);
}

// Lists the tribes of the ranking. The rows slide in one after the other.
void UIRankBoard::UpdateTribeList(const std::vector<TribeRankInfo>& entries) {
  constexpr float SecondsApart = 0.05f;
  if (ScrollView* view = ContentRoot ? ContentRoot->GetAbove<ScrollView>() : nullptr) view->Reset();
  m_cur_content_list.RebuildOneByOne(*this, SecondsApart, m_prefab_item, ContentRoot, entries,
                                     [this](UIRankTribeItem& row, const TribeRankInfo& entry) {
                                       row.Create(entry);
                                       row.UpdateComment2(m_rank_type, entry);  // the score
                                       SlideInLastRow(row);
                                     });
}

// Adds the player's tribe below the ranking, if it is not among the best. Does nothing until the ranking is complete
// and the tribe's rank is known.
void UIRankBoard::AddOwnRow() {
  const TribeInst* own = AccountInfo::MyTribe();
  const int rank = own ? own->GetRankByType(m_rank_type) : 0;
  const bool is_list_there = !m_cur_content_list.empty() && m_cur_content_list.IsComplete();
  if (rank <= 0 || !is_list_there) return;
  const auto is_own = [own](const UIRankTribeItem& row) { return row.TribeInstID() == own->ID; };
  const bool is_listed = m_cur_content_list.Find(is_own) != nullptr;
  if (is_listed) return;

  UIRankTribeItem& row = *m_cur_content_list.Add(m_prefab_item, ContentRoot);
  row.Create(own->ID);
  row.UpdateComment1(m_rank_type);  // the score
  row.ShowRank(rank);
  SlideInLastRow(row);
}

// Names the row after its rank, and lets it slide in from the right.
void UIRankBoard::SlideInLastRow(UIRankTribeItem& row) const {
  constexpr float Seconds = 0.3f, FromTheRight = 800;
  const float y = -m_item_height * static_cast<float>(m_cur_content_list.size() - 1);
  row.Object().SetName(FormatText("Rank{0}", row.MyRank));
  TweenPosition::Begin(row.Object(), Seconds, {FromTheRight, y, 0}, {0, y, 0});
}

// --- the arena ---

// Shows the player's rank in the arena, how many battles he has fought there today, and the daily reward for his rank.
void UIRankBoard::UpdateGetRankRewards() {
  TribeInst* own = AccountInfo::MyTribe();
  if (!own) return;
  const int battles_allowed = own->MyVIPData() ? own->MyVIPData()->PKRankCountDaily : 0;
  const int battles_fought = own->GetPKRankCountToday();
  SetText(UILabelRemainCount, Common::GetMaxString(battles_fought, battles_allowed));  // despite the label's name
  SetText(UILabelStars, own->Star);
  ShowRankNames(own->CurRank);
  SetText(UILabelClaim, Texts::Get(own->CanGetRankReward() ? "Social.PickReward" : "Social.RewardTomorrow"));
  ShowChips(RewardItemList, DataBank().GetRewardsByRank(own->CurRank));
}

// The ranks are divided into groups, and each group has a name. Shows the player's group and the next better one.
void UIRankBoard::ShowRankNames(int rank) {
  SetText(UILabelYestedayRank, rank);  // despite its name, for the present rank
  const RewardsByRankData* group = DataBank().GetCurrentRewardsByRankData(rank);
  if (group) SetText(UILabelYestedayName, group->Name);
  const RewardsByRankData* better_group = DataBank().GetNextRewardsByRankData(rank);
  if (!better_group) return;
  SetText(UILabelNextRank, better_group->Rank);
  SetText(UILabelNextName, better_group->Name);
}

// Collects the reward that the player has tapped. Each day, he may choose one of those shown.
void UIRankBoard::OnClickGetRewardItem() {
  const UIPriceItem* tapped = Button::Current()->GetAbove<UIPriceItem>();
  const auto found = std::ranges::find(RewardItemList, tapped, &Ref<UIPriceItem>::Get);
  const int index = static_cast<int>(found - RewardItemList.begin());
  if (!CanSend(Guard::Game)) return;  // no connection to the game server
  const ProductStacks reward = AccountInfo::MyTribe()->GetRankReward(index);
  if (reward.empty()) return;  // he has already collected one today, for example
  BattleMessages::SubmitGetRankReward(AccountInfo::TribeInstID, index).OnConfirmed([reward] {
    UIManager::ShowPopGetReward(reward);
  });
  UpdateGetRankRewards();
}

// Opens or closes the table of rewards for all ranks, which is filled when it opens for the first time.
void UIRankBoard::UpdateTabRewardList() {
  if (RewardTable) RewardTable->Show(!RewardTable->IsShownSelf());
  if (!m_reward_rows.empty()) return;
  m_reward_rows.Rebuild(PrefabRewardTabItem, RewardRootGameObject, DataBank().RewardsByRankDB,
                        [](UIRankRewardItem& row, const RewardsByRankData& bracket) { row.Create(bracket); });
}

void UIRankRewardItem::Create(const RewardsByRankData& bracket) {
  SetText(NameLabel, bracket.Name);
  SetText(LeveLabel, bracket.Rank);
  ShowChips(RewardList, bracket.StorageInstList());
}

// Shows the arena on the sea map, or says why it is still locked.
void UIRankBoard::OnClickPK() {
  // With only_top=true, the search would leave out tasks that have a parent task.
  const auto& arenas = DataBank().GetTasksByType(TaskType::PKRank, /*only_top=*/false);
  if (arenas.empty() || !HomeManager::Instance) return;
  const TaskData& arena = *arenas.front();
  if (!TaskInfo::ValidTaskByParent(AccountInfo::TribeInstID, arena.ID)) return SeaMap::WarnLockedByParent(arena);
  if (SeaMap::MyTribe().Grade < arena.HomeGrade) {
    CommonNetwork::BeginWarning(SeaMap::LockedByGradeText(arena), Palette::White);
    return;
  }
  HomeManager::Instance->ShowMap(MapType::Task, arena.ID);
}
