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

int PlayersVipLevel() { return AccountInfo::MyTribe() ? AccountInfo::MyTribe()->VIP : 0; }

}  // namespace

// Returns a text about the privileges of the VIP level in this row of the table.
std::string VipPrivileges(std::size_t row) {
  constexpr std::pair<int VIPData::*, const char*> Counts[] = {
      {&VIPData::TicketCountDaily, "VipTicketCountDaily"},
      {&VIPData::MaxOrderCountDaily, "VipMaxOrderCountDaily"},
      {&VIPData::MaxFriendCount, "VipMaxFriendCount"},
      {&VIPData::PKRankCountDaily, "VipPKRankCountDaily"},
      {&VIPData::BuyPowerCountDaily, "VipBuyPowerCountDaily"},
      {&VIPData::ResetLevelCountDaily, "VipResetLevelCountDaily"},
      {&VIPData::RefreshMarketDaily, "VipRefreshMarketDaily"},  // the same limit holds for both markets
      {&VIPData::RefreshMarketDaily, "VipRefreshEliteMarketDaily"},
      {&VIPData::PlusFactoryQueue, "VipPlusFactoryQueue"}};
  constexpr std::pair<bool VIPData::*, const char*> Unlocks[] = {{&VIPData::UnlockResetPKCD, "VipUnlockResetPKCD"},
                                                                 {&VIPData::UnlockBuyTicket, "VipUnlockBuyTicket"},
                                                                 {&VIPData::UnlockMultiSkip, "VipUnlockMultiSkip"}};
  const std::vector<VIPData>& rows = DataBank().VIPDB;
  if (row >= rows.size()) return "";
  const VIPData& level = rows[row];
  const VIPData* level_before = row > 0 ? &rows[row - 1] : nullptr;
  std::string text;
  // The text "VipInclude" says that this level has all privileges of the level before.
  if (level.VIP > 0) text = FormatText(Texts::Get("VipInclude"), level.VIP - 1);
  for (const auto& [count, key] : Counts) {
    if (level.*count > 0) text += FormatText(Texts::Get(key), level.*count);
  }
  for (const auto& [unlock, key] : Unlocks) {
    const bool is_new = level.*unlock && !(level_before && level_before->*unlock);
    if (is_new) text += Texts::Get(key);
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

// Opens the Treasure shop at the page that lists the privileges of the player's VIP level.
void UIBtnVIP::OnClickIcon() {
  UIPromotionBtn::OnClickIcon();
  if (!UIManager::ShowStore(ShopType::Treasure, ProductType::Diamond)) return;
  for (const Ref<UIGameBehavier>& each : UIManager::UIObjList()) {
    const auto* shop = dynamic_cast<UIStoreContentBase*>(each.Get());
    if (shop && shop->IsOpened() && shop->MyVipInfo) shop->MyVipInfo->SwitchPayAndPrivilege(PlayersVipLevel());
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
  // Automatic centring is off, because after a short drag it would return to the same page. OnDragFinished turns the
  // page instead.
  if (CenterOnChild) CenterOnChild->SetOn(false);
  if (!RootScrollView) return;
  Listen(RootScrollView->OnDragStarted, [this] { m_is_dragged = true; });
  Listen(RootScrollView->OnDragFinished, &UIStoreContentPrivilegeRoot::OnDragFinished);
}

// Creates a page for each VIP level and shows that of the given level. The pages are so far apart that only one is
// visible. In the table, a row's ID, VIP level and index are the same number.
void UIStoreContentPrivilegeRoot::Create(int level) {
  constexpr float BothMargins = 200;
  const float width = Screen::Units().x - BothMargins;
  std::size_t row = 0;
  m_page_list.Rebuild(PrefabPage, CenterOnChild, DataBank().VIPDB, [&](auto& page, const VIPData& vip) {
    page.Object().SetName(FormatText("Vip{0}", vip.VIP));
    page.Object().Position.x = width * 2 * static_cast<float>(row);
    page.VipLevel = vip.VIP;
    const std::string condition = FormatText(Texts::Get("VipMiniDiamonds"), vip.MinDiamonds);
    page.Create(width, /*title=*/std::to_string(vip.ID), condition + VipPrivileges(row));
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

// If the player has dragged the page far enough, turns to the next or previous one. Otherwise the page returns to the
// middle.
void UIStoreContentPrivilegeRoot::OnDragFinished() {
  constexpr float FarEnough = 120;
  if (m_page_list.empty() || !m_is_dragged) return;
  m_is_dragged = false;
  const float offset = m_page_list[m_cur_page]->Object().WorldPosition().x - Object().WorldPosition().x;
  int page = m_cur_page;
  if (offset < -FarEnough) ++page;
  if (offset > FarEnough) --page;
  TurnTo(page);
}

// --- the content of the Treasure shop ---

void UIVipInfo::Created() {
  Listen(TribeInfo::OnTribeDiamondAdd, &UIVipInfo::UpdateStatus);
  Listen(TribeInst::OnTribeInstPlusVIP, &UIVipInfo::UpdateStatus);
}

// Shows how many diamonds the player has bought, and how many more he needs for the next VIP level.
void UIVipInfo::UpdateStatus() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  const VIPData* next = DataBank().GetVIPData(tribe->VIP + 1);
  const int bought = tribe->TotalPuchaseDiamond;
  const int needed = next ? next->MinDiamonds : 0;
  if (UIBtnVipCurrent) UIBtnVipCurrent->Initial(tribe);
  if (UIBtnVipNext) SetText(UIBtnVipNext->UILabelVIP, tribe->VIP + 1);
  SetShown(UIBtnVipNext, next != nullptr);
  SetShown(UILabelDiamondNeeds, next != nullptr);
  SetText(UILabelDiamondNeeds, AmountLeft(needed, bought));
  SetText(UILabelDiamondCurrent, next ? "{0}/{1}" : "{0}", bought, needed);
  SetValue(UISliderDiamonds, next ? Fraction(bought, needed) : 1);
  if (!m_opened_for_privileges) ShowGoods();
}

void UIVipInfo::ShowGoods() { ShowPart(Part::Goods); }

void UIVipInfo::ShowPrivileges(int level) {
  ShowPart(Part::Privileges);
  if (Privileges) Privileges->Create(level);
}

// Shows one part and hides the other. The caption of the button names the part that it would show next.
void UIVipInfo::ShowPart(Part part) {
  m_shown_part = part;
  SetShown(PayPanel, part == Part::Goods);
  SetShown(Privileges, part == Part::Privileges);
  SetText(UILabelBtn, Texts::Get(part == Part::Goods ? "VIPInfo" : "PurchaseDiamond"));
}

void UIVipInfo::SwitchPayAndPrivilege(int level) {
  m_opened_for_privileges = true;
  ShowPrivileges(level);
}

void UIVipInfo::OnBtnSwitchPayAndPrivilege() {
  m_shown_part == Part::Goods ? ShowPrivileges(PlayersVipLevel()) : ShowGoods();
}
void UIVipInfo::OnBtnCurPayAndPrivilege() { ShowPrivileges(PlayersVipLevel()); }
void UIVipInfo::OnBtnNextPayAndPrivilege() { ShowPrivileges(PlayersVipLevel() + 1); }
