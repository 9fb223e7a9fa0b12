#include "ui/social/sharing/UIDoShareConfirm.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/SocialOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"

COMPONENT(UIDoShareConfirm)

UIDoShareConfirm* UIManager::CreateDoShareConfirm(ShareType type) { return Replace<UIDoShareConfirm>(type); }

void UIDoShareConfirm::Create(ShareType stype) {
  m_share_type = stype;
  UpdateStatus();
}

float UIDoShareConfirm::WorldCoolDown() const {
  return AccountInfo::MyTribe() ? AccountInfo::MyTribe()->GetWorldShareRemainTime(m_share_type) : 0;
}

// If the player has to wait until he can ask the whole world for help again, shows the time left, and how many diamonds
// it costs to skip it.
void UIDoShareConfirm::UpdateStatus() {
  const bool is_cooling_down = WorldCoolDown() > 0;
  SetShown(UILabelRemainTime, is_cooling_down);
  SetShown(UIPriceItemDiamonds, is_cooling_down);
  if (!is_cooling_down) return;
  m_countdown.Start(
      *this, [this] { return WorldCoolDown(); }, [this](int seconds) { ShowCoolDown(seconds); },
      [this] { UpdateStatus(); });
}

void UIDoShareConfirm::ShowCoolDown(int seconds) {
  ShowTime(UILabelRemainTime, seconds);
  const ProductStack price{CommonManager::DiamondProductID, CommonManager::ConvertTimeToDiamond(WorldCoolDown())};
  if (UIPriceItemDiamonds) UIPriceItemDiamonds->Create(price);
}

// During a cool-down, the player needs diamonds to ask all players of the world for help.
void UIDoShareConfirm::OnClickToWorld() {
  const float cool_down = WorldCoolDown();
  if (cool_down > 0 && AccountInfo::MyTribe()->Diamond < CommonManager::ConvertTimeToDiamond(cool_down)) {
    return Warn("WaitWorldRemainTime");
  }
  OnDoShareConfirm(/*to_world=*/true, /*confirm=*/true);
  CloseUI();
}

void UIDoShareConfirm::OnClickToFans() {
  OnDoShareConfirm(/*to_world=*/false, /*confirm=*/true);
  CloseUI();
}

void UIDoShareConfirm::CloseUI() {
  if (IsOpened()) OnDoShareConfirm(/*to_world=*/false, /*confirm=*/false);
  UIGameBehavier::CloseUI();
}
