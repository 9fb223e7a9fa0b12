#include "ui/home/hud/UITribePowerInfo.h"

#include "app/Common.h"
#include "app/openers/DialogOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/Opened.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"

COMPONENT(UITribePowerInfo)

UITribePowerInfo* UIManager::ShowAvatarPowerInfo(AvatarInst& avatar) { return Replace<UITribePowerInfo>(avatar); }

// Shows the name of the avatar, its cost in food, and its power. If the avatar's power is refilled while the panel is
// open, shows the new power immediately.
void UITribePowerInfo::Create(AvatarInst& avatar) {
  Opened::Add(*this, [this] { OnClickClose(); });  // lets the Back key close this panel
  m_avatar = &avatar;
  SetText(UILabelTitle, EscapeMarkup(avatar.Name));
  SetText(UILabelFood, avatar.MyData() ? avatar.MyData()->Cost : 0);
  Listen(AvatarInst::OnAvatarInstPowerUpdate, [this](AvatarInst& changed, int restored_power) {
    if (changed.ID == m_avatar->ID && restored_power > 0) UpdatePower();
  });
  UpdatePower();
}

void UITribePowerInfo::UpdatePower() {
  SetShown(UIBtnAddPower, static_cast<bool>(UISliderPower));
  SetShown(UILabelCountdown, static_cast<bool>(UISliderPower));
  if (!UISliderPower) return;
  m_countdown.Start(
      *this, [this] { return m_avatar->RemainRecoverPowerTime(); }, [this](int seconds) { ShowPower(seconds); });
}

// Shows the avatar's power, and the time until it is full again.
void UITribePowerInfo::ShowPower(int remain_seconds) {
  constexpr Color Red{1, 0, 0}, Green{0, 0.5f, 0};
  const int power = m_avatar->Power + m_avatar->GetPlusPowerByTime();
  ShowTime(UILabelCountdown, remain_seconds);
  SetValue(UISliderPower, Fraction(power, m_avatar->MaxPower()));
  SetText(UILabelPower, "{0}%", power);  // assumes that MaxPower is 100
  SetColor(UILabelPower, Lerp(Red, Green, Fraction(power, 100)));

  const int usual_food = FloorToInt(m_avatar->MyData() ? m_avatar->MyData()->Cost : 0);
  const int extra_food = m_avatar->GetActualCost(power) - usual_food;
  SetShown(UILabelExtraFood, extra_food > 0);
  SetText(UILabelExtraFood, "+{0}", extra_food);
  ShowPrices();  // for restoring the power
}

// Shows what it costs to restore the power of this avatar, and of all warriors of the tribe together.
void UITribePowerInfo::ShowPrices() {
  const std::optional<ProductStack> own_price = m_avatar->GetPowerRecoverResources();
  if (own_price && UIPriceRefill) UIPriceRefill->Create(*own_price);
  if (!UIPriceAllRefill || !AccountInfo::MyTribe()) return;
  ProductStack total;
  for (const AvatarInst* warrior : AccountInfo::MyTribe()->RecruitedAvatars(AvatarType::Warrior)) {
    const std::optional<ProductStack> price = warrior->GetPowerRecoverResources();
    if (!price || price->Count <= 0) continue;
    total.ProtoID = price->ProtoID;  // the same for all warriors: money
    total.Count += price->Count;
  }
  if (total.Count > 0) UIPriceAllRefill->Create(total);
}

// Only opens a dialog or shows a warning. The power is not restored, even if the player accepts the price.
void UITribePowerInfo::OnClickAddPower() {
  const std::optional<ProductStack> price = m_avatar->GetPowerRecoverResources();
  const bool is_dialog_open = static_cast<bool>(m_diamond_instead);
  if (m_avatar->Power != 0 || is_dialog_open || !price) return;
  const bool costs_diamonds = price->ProtoID == CommonManager::DiamondProductID;  // true for bosses
  if (costs_diamonds) return UIManager::ShowDiamondNotEnoughDialog();  // even if the tribe has enough diamonds
  m_diamond_instead = UIManager::CreateDiamondInstead(/*owner=*/nullptr, {*price});
  if (!m_diamond_instead) return;
  Object().Show(false);
  const auto show_panel_again = [this] { Object().Show(true); };
  Listen(m_diamond_instead->OnPurchaseConfirm, show_panel_again);
  Listen(m_diamond_instead->OnPurchaseCancel, show_panel_again);
}
