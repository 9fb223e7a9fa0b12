#include "ui/store/UIVipInfo.h"

#include "app/openers/StoreOpeners.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "data/rows/TribeRows.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInfo.h"
#include "platform/draw/Screen.h"
#include "ui/store/UIStoreContentBase.h"

COMPONENT(UIBtnVIP)
COMPONENT(UIStoreContentPrivilegePage)
COMPONENT(UIStoreContentPrivilegeRoot)
COMPONENT(UIVipInfo)

namespace {

int PlayersVip() { return AccountInfo::MyTribe() ? AccountInfo::MyTribe()->VIP : 0; }

}  // namespace

std::string VipPrivileges(std::size_t row) {
  constexpr std::pair<int VIPData::*, const char*> Counts[] = {
      {&VIPData::TicketCountDaily, "VipTicketCountDaily"},
      {&VIPData::MaxOrderCountDaily, "VipMaxOrderCountDaily"},
      {&VIPData::MaxFriendCount, "VipMaxFriendCount"},
      {&VIPData::PKRankCountDaily, "VipPKRankCountDaily"},
      {&VIPData::BuyPowerCountDaily, "VipBuyPowerCountDaily"},
      {&VIPData::ResetLevelCountDaily, "VipResetLevelCountDaily"},
      {&VIPData::RefreshMarketDaily, "VipRefreshMarketDaily"},
      {&VIPData::RefreshMarketDaily, "VipRefreshEliteMarketDaily"},
      {&VIPData::PlusFactoryQueue, "VipPlusFactoryQueue"}};
  constexpr std::pair<bool VIPData::*, const char*> Unlocks[] = {{&VIPData::UnlockResetPKCD, "VipUnlockResetPKCD"},
                                                                 {&VIPData::UnlockBuyTicket, "VipUnlockBuyTicket"},
                                                                 {&VIPData::UnlockMultiSkip, "VipUnlockMultiSkip"}};
  const std::vector<VIPData>& rows = DataBank().VIPDB;
  if (row >= rows.size()) return "";
  const VIPData& level = rows[row];
  std::string text = level.VIP > 0 ? FormatText(Texts::Get("VipInclude"), level.VIP - 1) : "";
  for (const auto& [count, key] : Counts) {
    if (level.*count > 0) text += FormatText(Texts::Get(key), level.*count);
  }
  for (const auto& [unlock, key] : Unlocks) {
    if (level.*unlock && (row == 0 || !(rows[row - 1].*unlock))) text += FormatText(Texts::Get(key), true);
  }
  return text;
}

// --- the button ---

void UIBtnVIP::Subscribe() {
  Listen(TribeInst::OnTribeInstPlusVIP, [this] { UpdateStatus(); });
  if (UISpriteAnimIcon) Every(LoopDelay, [this] { UISpriteAnimIcon->Restart(); });
}

void UIBtnVIP::UpdateStatus() {
  UIPromotionBtn::UpdateStatus();
  if (ShowCurrentVIPLevel && MyTribe()) SetText(UILabelVIP, MyTribe()->VIP);
}

void UIBtnVIP::OnClickIcon() {
  UIPromotionBtn::OnClickIcon();
  if (!UIManager::ShowStore(ShopType::Treasure, ProductType::Diamond)) return;
  for (const Ref<UIGameBehavier>& each : UIManager::UIObjList()) {
    const auto* shop = dynamic_cast<UIStoreContentBase*>(each.Get());
    if (shop && shop->IsOpened() && shop->MyVipInfo) shop->MyVipInfo->SwitchPayAndPrivilege(PlayersVip());
  }
}

// --- the pages ---

void UIStoreContentPrivilegePage::Create(float width, const std::string& title, const std::string& content) {
  m_width = width;
  SetText(TitleLabel, title);
  SetText(TextLabel, content);
  if (TextLabel) TextLabel->SetWidth(width);
}

void UIStoreContentPrivilegePage::MoveTo(float position) {
  TweenPosition::Begin(Object(), 0.3f, {m_width * 2 * position, Object().Position.y, 0});
}

void UIStoreContentPrivilegeRoot::Created() {
  if (CenterOnChild) CenterOnChild->SetOn(false);  // the nearest page would be the one that the drag began on
  if (!RootScrollView) return;
  Listen(RootScrollView->OnDragStarted, [this] { m_is_dragged = true; });
  Listen(RootScrollView->OnDragFinished, &UIStoreContentPrivilegeRoot::OnDragFinished);
}

void UIStoreContentPrivilegeRoot::Create(int level) {
  const float width = Screen::Units().x - 200;
  std::size_t row = 0;
  m_page_list.Rebuild(PrefabPage, CenterOnChild, DataBank().VIPDB, [&](auto& page, const VIPData& vip) {
    page.Object().SetName(FormatText("Vip{0}", vip.VIP));
    page.Object().Position.x = width * 2 * static_cast<float>(row);
    page.VipLevel = vip.VIP;
    page.Create(width, std::to_string(vip.ID),
                FormatText(Texts::Get("VipMiniDiamonds"), vip.MinDiamonds) + VipPrivileges(row));
    ++row;
  });
  TurnTo(level);
}

void UIStoreContentPrivilegeRoot::TurnTo(int page) {
  if (m_page_list.empty()) return;
  m_cur_page = std::clamp(page, 0, static_cast<int>(m_page_list.size()) - 1);
  CenterOnChild->Center(m_page_list[m_cur_page]->Object());
  SetShown(BtnLeft, m_cur_page > 0);
  SetShown(BtnRight, m_cur_page + 1 < std::ssize(m_page_list));
}

void UIStoreContentPrivilegeRoot::OnDragFinished() {
  constexpr float FarEnough = 120;
  if (m_page_list.empty() || !std::exchange(m_is_dragged, false)) return;
  const float aside = m_page_list[m_cur_page]->Object().WorldPosition().x - Object().WorldPosition().x;
  TurnTo(m_cur_page + (aside < -FarEnough) - (aside > FarEnough));
}

// --- the head of the shop ---

void UIVipInfo::Created() {
  Listen(TribeInfo::OnTribeDiamondAdd, &UIVipInfo::UpdateStatus);
  Listen(TribeInst::OnTribeInstPlusVIP, &UIVipInfo::UpdateStatus);
}

void UIVipInfo::UpdateStatus() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  const VIPData* next = DataBank().GetVIPData(tribe->VIP + 1);
  const int bought = tribe->TotalPuchaseDiamond, needed = next ? next->MinDiamonds : 0;
  if (UIBtnVipCurrent) UIBtnVipCurrent->Initial(tribe);
  if (UIBtnVipNext) SetText(UIBtnVipNext->UILabelVIP, tribe->VIP + 1);
  SetShown(UIBtnVipNext, next != nullptr);
  SetShown(UILabelDiamondNeeds, next != nullptr);
  SetText(UILabelDiamondNeeds, AmountLeft(needed, bought));
  SetText(UILabelDiamondCurrent, next ? "{0}/{1}" : "{0}", bought, needed);
  SetValue(UISliderDiamonds, next ? Fraction(bought, needed) : 1);
  if (!disableUpdateStatus) ShowSide(true, 0);
}

void UIVipInfo::ShowSide(bool pay, int level) {
  m_show_pay = pay;
  SetShown(PayPanel, pay);
  SetShown(Privileges, !pay);
  SetText(UILabelBtn, Texts::Get(pay ? "VIPInfo" : "PurchaseDiamond"));
  if (!pay && Privileges) Privileges->Create(level);
}

void UIVipInfo::SwitchPayAndPrivilege(int level) {
  disableUpdateStatus = true;
  ShowSide(false, level);
}

void UIVipInfo::OnBtnSwitchPayAndPrivilege() { ShowSide(!m_show_pay, PlayersVip()); }
void UIVipInfo::OnBtnCurPayAndPrivilege() { ShowSide(false, PlayersVip()); }
void UIVipInfo::OnBtnNextPayAndPrivilege() { ShowSide(false, PlayersVip() + 1); }
