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

constexpr int BatchSize = 10;
constexpr int LongestName = 8;

}  // namespace

void UIfriendAddAttention::Create(const TribeInst& tribe) {
  m_tribe_inst_id = tribe.ID;
  ShowTribe(tribe);
  UpdateButton();
  Listen(SocialMessages::OnAddOrUnFriendResult, [this](FriendInst*, int tribe_inst_id, bool ret, bool is_add) {
    if (!ret || tribe_inst_id != m_tribe_inst_id) return;
    UpdateButton();
    if (is_add && IsActive()) CommonNetwork::BeginWarning("关注成功");
  });
}

void UIfriendAddAttention::UpdateButton() {
  const bool is_followed = Social::IsFollowed(m_tribe_inst_id);
  SetAvailable(UIBtnAddFriend, !is_followed && m_tribe_inst_id != AccountInfo::TribeInstID);
  SetCaption(UIBtnAddFriend, is_followed ? "已关注" : "添加关注");
}

void UIfriendAddAttention::OnClickAddFriend() { SocialMessages::SubmitAddFriend(m_tribe_inst_id); }

// --- the page ---

void UISNSShareList::Created() {
  Listen(SocialMessages::OnSearchTribeInstsByNameData, &UISNSShareList::OnSearchTribeInstsByNameData);
  Listen(Requests::OnRequestFailed, [this] { m_b_msg_by_change &= static_cast<bool>(m_change); });
  OfferCancel(false);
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
  constexpr float Apart = 0.1f;
  Create();
  std::erase_if(data_list, [](const TribeInst* each) { return !each->MasterAvatarInst() || each->Name == "玩家"; });
  m_tribe_item_list.RebuildOneByOne(*this, Apart, PrefabUIFriendItemAddAttention, ItemRoot, std::move(data_list),
                                    [](UIfriendAddAttention& row, const TribeInst* tribe) { row.Create(*tribe); });
}

void UISNSShareList::OnSearchTribeInstsByNameData(const std::vector<TribeInst*>& data_list) {
  if (std::exchange(m_b_msg_by_change, false)) {
    m_batch_time = CommonManager::CurDateTime();
    // On a visit the server cannot be told, and the tribe is as it has it.
    if (TribeInst* own = CanSend() ? AccountInfo::MyTribe() : nullptr) {
      own->SyncSNSTime(FriendListType::SNS);
      SocialMessages::SubmitSyncSNSTime(FriendListType::SNS);
    }
  } else {
    OfferCancel(true);
    if (data_list.empty()) CommonNetwork::BeginWarning("未发现此部落");
  }
  CreateItem({data_list.begin(), data_list.end()});
}

// --- another batch ---

float UISNSShareList::CheckSNSTime() const {
  constexpr float Lock = 20;
  const TribeInst* own = AccountInfo::MyTribe();
  return own ? Lock - CommonManager::CompareDateTime(std::max(own->LastCheckSNSTime(), m_batch_time)) : 0;
}

void UISNSShareList::UpdateLock() {
  const int wait = CeilToInt(std::max(CheckSNSTime(), 0.0f));
  const bool is_free = wait == 0 && !m_change;
  if (UIButtonChange && UIButtonChange->IsEnabled() != is_free) SetAvailable(UIButtonChange, is_free);
  if (std::exchange(m_shown_wait, wait) == wait) return;
  SetText(UILabelChange, wait > 0 ? Common::GetTimeStringBySeconds(wait) : "换一批");
}

void UISNSShareList::OnClickChange() {
  if (!CanSend(Guard::Game)) return;
  m_change = SocialMessages::SubmitSearchTribeInstsByName(false, "", BatchSize);
  m_b_msg_by_change = true;
  m_tribe_item_list.Clear();
  UpdateLock();
}

// --- a name ---

void UISNSShareList::OfferCancel(bool offered) {
  SetShown(UIBtnSearch, !offered);
  SetShown(UIBtnCancel, offered);
}

void UISNSShareList::OnClickSearch() {
  const std::string name =
      UIInputName ? CommonManager::CheckStringValidate(Trim(UIInputName->Value()), LongestName) : "";
  if (name.empty()) return Warn("NeedInputMore", 1);
  m_b_msg_by_change = false;
  SocialMessages::SubmitSearchTribeInstsByName(false, name, BatchSize);
}

void UISNSShareList::OnClickCancel() {
  if (UIInputName) UIInputName->SetValue("");
  OfferCancel(false);
  m_tribe_item_list.Clear();
}
