#include "ui/home/DevelopManager.h"

#include "app/network/CommonNetwork.h"
#include "app/network/WarningDlg.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "platform/base/Random.h"
#include "ui/home/DevelopStep.h"
#include "ui/home/hud/UIBtnDevelop.h"
#include "world/HomeManager.h"

COMPONENT(DevelopManager)

namespace {

AutoDevelopData DevelopSettings() {
  const AutoDevelopData* row = DataBank().GetAutoDevelopData();
  return row ? *row : AutoDevelopData();
}

// Returns possible reasons why no warrior can be improved, such as "not enough souls". The player sees a random one.
std::vector<std::string> IdleRemarks() {
  std::vector<std::string> remarks{Texts::Get("NotEnoughSpirit"), Texts::Get("NotEnoughItemToEvolution"),
                                   FormatText(Texts::Get("TargetCantGreaterThanSelf"), Texts::Get("Skill"))};
  if (const ProductData* souls = DataBank().GetProductData(CommonManager::ExpWaterProductID)) {
    remarks.push_back(FormatText(Texts::Get("NotEnoughProduct"), souls->Name));
  }
  return remarks;
}

template <class Item>
const Item& RandomOf(const std::vector<Item>& items) {
  return items[static_cast<std::size_t>(Random::Shared().Next(0, static_cast<int>(items.size())))];
}

}  // namespace

// Listens for new stars and evolutions, to tell the player about those that this manager has requested.
void DevelopManager::Created() {
  if (!RegisterOrDestroy()) return;  // there is a DevelopManager already
  Listen(CommonNetwork::OnReturnToLogin, [this] { m_awaited_inst_id = 0; });
  Listen(AvatarMessages::OnAvatarInstPlusStarData, [this](AvatarInst* warrior) {
    const bool was_requested_here = warrior && EndWaitingFor(*warrior);
    if (was_requested_here) SetNewDevelopTipText(DevelopStep::TipsOfStar(*warrior));
  });
  Listen(AvatarInfo::OnAvatarInstEvolution, [this](AvatarInst& warrior) {
    const bool was_requested_here = EndWaitingFor(warrior);
    if (was_requested_here) SetNewDevelopTipText(DevelopStep::TipsOfEvolution(warrior));
  });
}

// Returns whether DevelopManager was waiting for a change of this warrior, and ends the waiting.
bool DevelopManager::EndWaitingFor(const AvatarInst& warrior) {
  if (m_awaited_inst_id == 0 || warrior.ID != m_awaited_inst_id) return false;
  m_awaited_inst_id = 0;
  return true;
}

// Switches the automatic improvement of warriors on or off. `show` tells whether speech bubbles can appear beside the
// button.
void DevelopManager::SetStatus(UIBtnDevelop* button, bool show, bool is_developing) {
  constexpr float SecondsToFirstStep = 3;
  if (is_developing && !m_is_developing) {
    m_step_interval = SecondsToFirstStep;
    m_seconds_since_step = 0;
    m_nothing_possible_count = 0;
  }
  m_is_developing = is_developing;
  m_button = button;
  m_can_show_bubble = is_developing && button && show;
  if (!is_developing) m_tip_list.clear();
  OnChangeDevelop(is_developing);
}

// While the automatic improvement is on, tries to improve a warrior from time to time.
void DevelopManager::Step(float seconds) {
  TryShowDevelopTips();
  if (!m_is_developing || !HomeManager::Instance || m_request) return;
  const bool was_nothing_possible = m_nothing_possible_count > 0;
  const float interval =
      was_nothing_possible ? static_cast<float>(DevelopSettings().LackIntervalTime) : m_step_interval;
  m_seconds_since_step += seconds;
  if (m_seconds_since_step < interval) return;
  m_seconds_since_step = 0;
  DoAvatarDevelop();
}

// Improves one warrior and informs the server. If no warrior can be improved, lets one of them say so. Does nothing
// while a request is pending.
void DevelopManager::DoAvatarDevelop() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || m_request || !CanSend()) return;
  const std::optional<DevelopStep> step = DevelopStep::Find(*tribe, m_formation_proto_ids);
  if (!step) return TryShowNoneDevelopTips();
  // For a new star or an evolution, Take adds no tips: the listeners in Created write them later.
  DevelopTips tips;
  m_request = step->Take(tips);
  const bool are_tips_written_later = tips.empty();
  m_awaited_inst_id = are_tips_written_later ? step->Warrior->ID : 0;
  m_request.OnConfirmed([self = Ref<DevelopManager>(this), tips] {
    if (self) self->SetNewDevelopTipText(tips);  // adds nothing if `tips` is empty
  });
}

// --- tips ---

void DevelopManager::SetNewDevelopTipText(const std::vector<std::string>& tips) {
  if (m_is_developing) m_tip_list.insert(m_tip_list.end(), tips.begin(), tips.end());
  std::vector<std::string>& log = m_log_by_player[AccountInfo::CurPlayer()];
  log.insert(log.end(), tips.begin(), tips.end());
}

const std::vector<std::string>& DevelopManager::TipListShowed() { return m_log_by_player[AccountInfo::CurPlayer()]; }

std::string DevelopManager::ShowDevelopTips(bool keep_in_list) {
  if (m_tip_list.empty()) return "";
  std::string tip = m_tip_list.front();
  if (!keep_in_list) m_tip_list.pop_front();
  return tip;
}

bool DevelopManager::TryGetNextNewDevelopTips() const {
  if (m_tip_list.empty()) return true;
  const std::vector<std::string_view> parts = Split(m_tip_list.front(), ';');
  return parts.size() == 3 && parts[2] == "NEW";
}

// Opens a speech bubble beside the develop button if tips are waiting. Closes it if tips can no longer be shown.
void DevelopManager::TryShowDevelopTips() {
  if (!m_can_show_bubble && m_bubble) m_bubble->Destroy();
  if (!m_can_show_bubble || m_bubble || !m_button || m_tip_list.empty()) return;
  m_bubble = m_button->ShowTip(/*can_develop=*/true, /*avatar_id=*/0, m_tip_list.front());
  m_nothing_possible_count = 0;
  m_step_interval = static_cast<float>(DevelopSettings().DevelopIntervalTime);
}

// Opens a speech bubble in which one of the warriors names a possible reason why nothing can be improved.
void DevelopManager::TryShowNoneDevelopTips() {
  if (!m_can_show_bubble || !m_button || !m_tip_list.empty() || m_formation_proto_ids.empty()) return;
  if (m_bubble) m_bubble->Destroy();
  m_bubble = m_button->ShowTip(/*can_develop=*/false, RandomOf(m_formation_proto_ids), RandomOf(IdleRemarks()));
  ++m_nothing_possible_count;
}

void DevelopManager::TryCancelDevelop() {
  constexpr int MostInARow = 2;
  if (m_nothing_possible_count < MostInARow || !m_is_developing) return;
  m_nothing_possible_count = 0;
  // Switches the automatic improvement of warriors off, like a tap on the develop button.
  if (m_button) m_button->OnClickIcon();
}

WarningDlg* DevelopManager::BeginWarningDevelop(const std::string& text) {
  WarningDlg* warning = m_button ? PrefabUIWarningDlg.Create(&m_button->Object()) : nullptr;
  if (!warning) return nullptr;
  warning->StartPos = {280, 0, 0};
  warning->Create(text);
  warning->Join(WarningListDevelop);
  return warning;
}
