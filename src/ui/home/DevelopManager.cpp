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

AutoDevelopData DevelopPace() {
  const AutoDevelopData* row = DataBank().GetAutoDevelopData();
  return row ? *row : AutoDevelopData();
}

std::vector<std::string> IdleRemarks() {
  std::vector<std::string> remarks{Texts::Get("NotEnoughSpirit"), Texts::Get("NotEnoughItemToEvolution"),
                                   FormatText(Texts::Get("TargetCantGreaterThanSelf"), Texts::Get("Skill"))};
  if (const ProductData* souls = DataBank().GetProductData(CommonManager::ExpWaterProductID)) {
    remarks.push_back(FormatText(Texts::Get("NotEnoughProduct"), souls->Name));
  }
  return remarks;
}

template <class Item>
const Item& AnyOf(const std::vector<Item>& items) {
  return items[static_cast<std::size_t>(Random::Shared().Next(0, static_cast<int>(items.size())))];
}

}  // namespace

void DevelopManager::Created() {
  if (!Register()) return;
  Listen(CommonNetwork::OnReturnToLogin, [this] { m_awaited_inst_id = 0; });
  Listen(AvatarMessages::OnAvatarInstPlusStarData, [this](AvatarInst* warrior) {
    if (warrior && IsAwaited(*warrior)) SetNewDevelopTipText(DevelopStep::TipsOfStar(*warrior));
  });
  Listen(AvatarInfo::OnAvatarInstEvolution, [this](AvatarInst& warrior) {
    if (IsAwaited(warrior)) SetNewDevelopTipText(DevelopStep::TipsOfEvolution(warrior));
  });
}

// Once, for the warrior of its own last request. What the player does by hand is not told.
bool DevelopManager::IsAwaited(const AvatarInst& warrior) {
  return warrior.ID == m_awaited_inst_id && std::exchange(m_awaited_inst_id, 0) != 0;
}

void DevelopManager::SetStatus(UIBtnDevelop* button, bool show, bool is_developing) {
  constexpr float FirstWait = 3;
  if (is_developing && !m_b_developing) {
    DevelopDurTime = FirstWait;
    m_cur_tick_time = 0;
    m_none_develop_tips_count = 0;
  }
  m_b_developing = is_developing;
  m_obj_develop = button;
  m_b_can_show_tips = is_developing && button && show;
  if (!is_developing) m_tip_list.clear();
  OnChangeDevelop(is_developing);
}

void DevelopManager::Step(float seconds) {
  TryShowDevelopTips();
  if (!m_b_developing || !HomeManager::Instance || m_request) return;
  const float wait =
      m_none_develop_tips_count > 0 ? static_cast<float>(DevelopPace().LackIntervalTime) : DevelopDurTime;
  if ((m_cur_tick_time += seconds) < wait) return;
  m_cur_tick_time = 0;
  DoAvatarDevelop();
}

void DevelopManager::DoAvatarDevelop() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || m_request || !CanSend()) return;
  const std::optional<DevelopStep> step = DevelopStep::Find(*tribe, m_group_ids);
  if (!step) return TryShowNoneDevelopTips();
  DevelopTips tips;
  m_request = step->Take(tips);
  m_awaited_inst_id = tips.empty() ? step->Warrior->ID : 0;
  m_request.OnConfirmed([self = Ref<DevelopManager>(this), tips] {
    if (self) self->SetNewDevelopTipText(tips);
  });
}

// --- tips ---

void DevelopManager::SetNewDevelopTipText(const std::vector<std::string>& tips) {
  if (m_b_developing) m_tip_list.insert(m_tip_list.end(), tips.begin(), tips.end());
  std::vector<std::string>& log = m_tip_list_showed[AccountInfo::CurPlayer()];
  log.insert(log.end(), tips.begin(), tips.end());
}

const std::vector<std::string>& DevelopManager::TipListShowed() { return m_tip_list_showed[AccountInfo::CurPlayer()]; }

std::string DevelopManager::ShowDevelopTips(bool read_only) {
  if (m_tip_list.empty()) return "";
  std::string tip = m_tip_list.front();
  if (!read_only) m_tip_list.pop_front();
  return tip;
}

bool DevelopManager::TryGetNextNewDevelopTips() const {
  if (m_tip_list.empty()) return true;
  const std::vector<std::string_view> parts = Split(m_tip_list.front(), ';');
  return parts.size() == 3 && parts[2] == "NEW";
}

void DevelopManager::TryShowDevelopTips() {
  if (!m_b_can_show_tips && m_obj_tip_text) m_obj_tip_text->Destroy();
  if (!m_b_can_show_tips || m_obj_tip_text || !m_obj_develop || m_tip_list.empty()) return;
  m_obj_tip_text = m_obj_develop->ShowTip(true, 0, m_tip_list.front());
  m_none_develop_tips_count = 0;
  DevelopDurTime = static_cast<float>(DevelopPace().DevelopIntervalTime);
}

void DevelopManager::TryShowNoneDevelopTips() {
  if (!m_b_can_show_tips || !m_obj_develop || !m_tip_list.empty() || m_group_ids.empty()) return;
  if (m_obj_tip_text) m_obj_tip_text->Destroy();
  m_obj_tip_text = m_obj_develop->ShowTip(false, AnyOf(m_group_ids), AnyOf(IdleRemarks()));
  ++m_none_develop_tips_count;
}

void DevelopManager::TryCancelDevelop() {
  if (m_none_develop_tips_count <= 1 || !m_b_developing) return;
  m_none_develop_tips_count = 0;
  if (m_obj_develop) m_obj_develop->OnClickIcon();
}

WarningDlg* DevelopManager::BeginWarningDevelop(const std::string& text) {
  WarningDlg* warning = m_obj_develop ? PrefabUIWarningDlg.Create(&m_obj_develop->Object()) : nullptr;
  if (!warning) return nullptr;
  warning->StartPos = {280, 0, 0};
  warning->Create(text);
  warning->Join(WarningListDevelop);
  return warning;
}
