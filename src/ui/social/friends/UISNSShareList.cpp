#include "ui/social/friends/UISNSShareList.h"

#include <algorithm>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "app/widgets/MaskedInput.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/SocialMessages.h"
#include "platform/base/Number.h"

COMPONENT(UIfriendAddAttention)
COMPONENT(UISNSShareList)

namespace {

constexpr int MostResults = 10;
constexpr int LongestName = 8;

}  // namespace

// Shows the tribe, with a button to follow it.
void UIfriendAddAttention::Create(const TribeInst& tribe) {
  m_tribe_inst_id = tribe.ID;
  ShowTribe(tribe);
  UpdateButton();
  Listen(SocialMessages::OnAddOrUnFriendResult, [this](FriendInst*, int tribe_inst_id, bool success, bool is_add) {
    if (!success || tribe_inst_id != m_tribe_inst_id) return;
    UpdateButton();
    if (is_add && IsActive()) CommonNetwork::BeginWarning("关注成功");  // "You now follow this tribe"
  });
}

void UIfriendAddAttention::UpdateButton() {
  const bool is_followed = Social::IsFollowed(m_tribe_inst_id);
  SetAvailable(UIBtnAddFriend, !is_followed && m_tribe_inst_id != AccountInfo::TribeInstID);
  SetCaption(UIBtnAddFriend, is_followed ? "已关注" : "添加关注");
}

void UIfriendAddAttention::OnClickAddFriend() { SocialMessages::SubmitAddFriend(m_tribe_inst_id); }

// --- the page ---

// Waits for tribes from the server: the results of a search for a name, or tribes that the server suggests. Both arrive
// in the same kind of message.
void UISNSShareList::Created() {
  Listen(SocialMessages::OnSearchTribeInstsByNameData, &UISNSShareList::OnSearchTribeInstsByNameData);
  Listen(Requests::OnRequestFailed, [this] {
    if (!m_change) m_awaits_suggestions = false;
  });
  ShowCancelButton(false);
}

void UISNSShareList::Start() {
  if (UIInputName) Listen(UIInputName->OnChange, [this] { ShowTrimmedAsSent(*UIInputName, LongestName); });
  UpdateLock();
  if (CommonNetwork::Instance) CreateItem(CommonNetwork::Instance->MyCurrentSearchTribeDataList);
}

void UISNSShareList::Create() {
  if (UIPanelScroll) UIPanelScroll->Reset();
}

void UISNSShareList::CreateItem(std::vector<RecordPtr<TribeInst>> data_list) {
  constexpr float SecondsApart = 0.1f;
  Create();
  // "玩家" means "player".
  std::erase_if(data_list, [](const TribeInst* each) { return !each->MasterAvatarInst() || each->Name == "玩家"; });
  m_tribe_item_list.RebuildOneByOne(*this, SecondsApart, PrefabUIFriendItemAddAttention, ItemRoot, std::move(data_list),
                                    [](UIfriendAddAttention& row, const TribeInst* tribe) { row.Create(*tribe); });
}

// Shows the tribes that the server has suggested, or has found for a name.
void UISNSShareList::OnSearchTribeInstsByNameData(const std::vector<TribeInst*>& data_list) {
  const bool are_suggestions = m_awaits_suggestions;
  m_awaits_suggestions = false;
  if (are_suggestions) {
    // Begins the waiting time until the player can ask for new suggestions (CheckSNSTime).
    m_suggestions_time = CommonManager::CurDateTime();
    StoreTimeOfLastLook();
  } else {
    ShowCancelButton(true);
    if (data_list.empty()) CommonNetwork::BeginWarning("未发现此部落");  // "No such tribe"
  }
  CreateItem({data_list.begin(), data_list.end()});
}

// Stores the present time as LastCheckSNSTime, in the client's record and on the server.
void UISNSShareList::StoreTimeOfLastLook() {
  if (!CanSend()) return;
  TribeInst* own = AccountInfo::MyTribe();
  if (!own) return;
  own->SyncSNSTime(FriendListType::SNS);
  SocialMessages::SubmitSyncSNSTime(FriendListType::SNS);
}

// --- asking the server to suggest other tribes ---

// Returns how many seconds the player has to wait before he can ask the server to suggest other tribes.
float UISNSShareList::CheckSNSTime() const {
  constexpr float CoolDown = 20;
  const TribeInst* own = AccountInfo::MyTribe();
  return own ? CoolDown - CommonManager::CompareDateTime(std::max(own->LastCheckSNSTime(), m_suggestions_time)) : 0;
}

// Updates the button that asks the server to suggest other tribes. After each use, the button is disabled for some
// seconds, and counts them down.
void UISNSShareList::UpdateLock() {
  const int wait = CeilToInt(std::max(CheckSNSTime(), 0.0f));
  const bool is_available = wait == 0 && !m_change;
  if (UIButtonChange && UIButtonChange->IsEnabled() != is_available) SetAvailable(UIButtonChange, is_available);
  if (m_shown_wait == wait) return;
  m_shown_wait = wait;
  SetText(UILabelChange, wait > 0 ? Common::GetTimeStringBySeconds(wait) : "换一批");
}

// Asks the server to suggest other tribes that the player could follow. The request is a search without a name, and the
// suggested tribes arrive as its result.
void UISNSShareList::OnClickChange() {
  if (!CanSend(Guard::Game)) return;
  m_change = SocialMessages::SubmitSearchTribeInstsByName(/*fullname=*/false, "", MostResults);
  m_awaits_suggestions = true;
  m_tribe_item_list.Clear();
  UpdateLock();
}

// --- the search ---

// Shows either the search button or the cancel button. The cancel button appears when the results of a search arrive. A
// tap on it empties the list and the text field.
void UISNSShareList::ShowCancelButton(bool shown) {
  SetShown(UIBtnSearch, !shown);
  SetShown(UIBtnCancel, shown);
}

// Searches for tribes with the name in the text field.
void UISNSShareList::OnClickSearch() {
  const std::string name =
      UIInputName ? CommonManager::CheckStringValidate(Trim(UIInputName->Value()), LongestName) : "";
  if (name.empty()) return Warn("NeedInputMore", 1);
  m_awaits_suggestions = false;
  SocialMessages::SubmitSearchTribeInstsByName(/*fullname=*/false, name, MostResults);
}

void UISNSShareList::OnClickCancel() {
  if (UIInputName) UIInputName->SetValue("");
  ShowCancelButton(false);
  m_tribe_item_list.Clear();
}
