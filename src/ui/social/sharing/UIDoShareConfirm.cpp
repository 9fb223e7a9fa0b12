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

float UIDoShareConfirm::WorldWait() const {
  return AccountInfo::MyTribe() ? AccountInfo::MyTribe()->GetWorldShareRemainTime(m_share_type) : 0;
}

void UIDoShareConfirm::UpdateStatus() {
  const bool waits = WorldWait() > 0;
  SetShown(UILabelRemainTime, waits);
  SetShown(UIPriceItemDiamonds, waits);
  if (!waits) return;
  m_wait.Start(
      *this, [this] { return WorldWait(); }, [this](int seconds) { ShowWait(seconds); }, [this] { UpdateStatus(); });
}

void UIDoShareConfirm::ShowWait(int seconds) {
  ShowTime(UILabelRemainTime, seconds);
  const ProductStack price{CommonManager::DiamondProductID, CommonManager::ConvertTimeToDiamond(WorldWait())};
  if (UIPriceItemDiamonds) UIPriceItemDiamonds->Create(price);
}

void UIDoShareConfirm::OnClickToWorld() {
  if (WorldWait() > 0 && AccountInfo::MyTribe()->Diamond < CommonManager::ConvertTimeToDiamond(WorldWait())) {
    return Warn("WaitWorldRemainTime");
  }
  OnDoShareConfirm(true, true);
  CloseUI();
}

void UIDoShareConfirm::OnClickToFans() {
  OnDoShareConfirm(false, true);
  CloseUI();
}

void UIDoShareConfirm::CloseUI() {
  if (IsOpened()) OnDoShareConfirm(false, false);
  UIGameBehavier::CloseUI();
}
