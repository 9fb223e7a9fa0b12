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

// Shows the avatar, and updates the panel when its power has been restored.
void UITribePowerInfo::Create(AvatarInst& avatar) {
  Opened::Add(*this, [this] { OnClickClose(); });
  m_avatar = &avatar;
  SetText(UILabelTitle, EscapeMarkup(avatar.Name));
  SetText(UILabelFood, avatar.MyData() ? avatar.MyData()->Cost : 0);
  Listen(AvatarInst::OnAvatarInstPowerUpdate, [this](AvatarInst& changed, int plus) {
    if (changed.ID == m_avatar->ID && plus > 0) UpdatePower();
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

// Called each second while the avatar's power recovers. A tired avatar costs extra food in a battle, so that amount
// shrinks at the same time.
void UITribePowerInfo::ShowPower(int remain_seconds) {
  const int power = m_avatar->Power + m_avatar->GetPlusPowerByTime();
  ShowTime(UILabelCountdown, remain_seconds);
  SetValue(UISliderPower, Fraction(power, m_avatar->MaxPower()));
  SetText(UILabelPower, "{0}%", power);
  SetColor(UILabelPower, Lerp(Color{1, 0, 0}, Color{0, 0.5f, 0}, Fraction(power, 100)));

  const int extra_food = m_avatar->GetActualCost(power) - FloorToInt(m_avatar->MyData() ? m_avatar->MyData()->Cost : 0);
  SetShown(UILabelExtraFood, extra_food > 0);
  SetText(UILabelExtraFood, "+{0}", extra_food);
  ShowPrices();
}

// Shows what it costs to restore the power of this avatar, and of all warriors of the tribe together.
void UITribePowerInfo::ShowPrices() {
  const std::optional<ProductStack> own = m_avatar->GetPowerRecoverResources();
  if (own && UIPriceRefill) UIPriceRefill->Create(*own);
  if (!UIPriceAllRefill || !AccountInfo::MyTribe()) return;
  ProductStack all;  // always money, because only bosses cost diamonds
  for (const AvatarInst* each : AccountInfo::MyTribe()->RecruitedAvatars(AvatarType::Warrior)) {
    const std::optional<ProductStack> cost = each->GetPowerRecoverResources();
    if (cost && cost->Count > 0) all = {cost->ProtoID, all.Count + cost->Count};
  }
  if (all.Count > 0) UIPriceAllRefill->Create(all);
}

// For a warrior without any power, shows what restoring it costs in diamonds. This panel is hidden until the player has
// answered. Neither answer restores the power; both only show this panel again. For a boss, only a warning appears.
void UITribePowerInfo::OnClickAddPower() {
  const std::optional<ProductStack> cost = m_avatar->GetPowerRecoverResources();
  if (m_avatar->Power != 0 || m_diamond_instead || !cost) return;
  if (cost->ProtoID == CommonManager::DiamondProductID) return UIManager::ShowDiamondNotEnoughDialog();
  m_diamond_instead = UIManager::CreateDiamondInstead(nullptr, {*cost});
  if (!m_diamond_instead) return;
  Object().Show(false);
  for (Event<>* answer : {&m_diamond_instead->OnPurchaseConfirm, &m_diamond_instead->OnPurchaseCancel}) {
    Listen(*answer, [this] { Object().Show(true); });
  }
}
