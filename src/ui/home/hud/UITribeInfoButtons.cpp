#include "app/login/UIOption.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/ArenaOpeners.h"
#include "app/openers/DialogOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/openers/MissionOpeners.h"
#include "app/openers/SocialOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/InputDlg.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "data/rows/ProductData.h"
#include "data/rows/StoreRows.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/StoreMessages.h"
#include "platform/ui/DisplayText.h"
#include "ui/battle/arena/UIChallengeBoard.h"
#include "ui/home/buttons/UIBtnCorner.h"
#include "ui/home/hud/UIBtnDevelop.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/home/hud/UITribeTips.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

// Where the buttons of the display lead.

void UITribeInfo::OnClickPopGrade() { UIManager::ShowFriendshipBoard(); }
void UITribeInfo::OnClickStore() { UIManager::ShowStore(ShopType::None, 0); }
void UITribeInfo::OnClickStoreMoney() { UIManager::ShowStore(ShopType::Treasure, ProductType::Money); }
void UITribeInfo::OnClickStoreWoods() { UIManager::ShowStore(ShopType::Treasure, ProductType::Woods); }
void UITribeInfo::OnClickStoreDiamond() { UIManager::ShowStore(ShopType::Treasure, ProductType::Diamond); }
void UITribeInfo::OnClickMyHero() { UIManager::ShowUIMyHero(); }
void UITribeInfo::OnClickOption() { UIManager::Show<UIOption>(); }
void UITribeInfo::OnClickCheckIn() { UIManager::ShowUICheckInBoard(); }
void UITribeInfo::OnClickMailBox() { UIManager::ShowUIMailBoxBoard(); }
void UITribeInfo::OnClickDailyReward() { UIManager::ShowUIDailyReward(); }
void UITribeInfo::OnClickEvent() { UIManager::ShowEventBoard(); }
void UITribeInfo::OnClickFirstPay() { UIManager::ShowUIMissionFirstPay(); }

void UITribeInfo::OnClickRank() {
  if (UIChallengeBoard::IsOpenToPlayer()) UIManager::ShowUIChallengeBoard(nullptr);
}

void UITribeInfo::OnClickMore() {
  if (!MoreRoot) return;
  Unfold(!MoreRoot->Object().IsShownSelf());
  TweenScale::Begin(MoreRoot->Object(), 0.15f, {0, 1, 1}, {1, 1, 1});
}

void UITribeInfo::Unfold(bool unfold) {
  SetShown(MoreRoot, unfold);
  SetShown(TopRow, unfold || m_curgamestate != Common::GameState::Map);  // the sea map needs the room
}

void UITribeInfo::ChangeTribeName() {
  if (Common::CheckCurrentMyTribe()) UIManager::ShowChangeTribeName(SuggestedName::Current);
}

void UITribeInfo::OnClickTipsGrade() {
  if (!IsPlayerTribe()) return OnClickVisited();
  TribeInst* own = AccountInfo::MyTribe();
  if (own && UILabelGrade && !m_tribe_tips) m_tribe_tips = UIManager::ShowPopTribeTips(*own, &UILabelGrade->Object());
}

void UITribeInfo::OnClickVisited() {
  if (const TribeInst* tribe = Tribe())
    CommonNetwork::BeginWarning(FormatText("{0}, {1}{2}", DisplayName(tribe->Name), tribe->Grade, Texts::Get("Grade")));
}

void UITribeInfo::OnClickPlusGrade() {
  Building* home = WorldManager::Instance ? WorldManager::Instance->HomeList[0].Get() : nullptr;
  if (!home) return;
  if (HomeManager::Instance) HomeManager::Instance->SetCamera(false);  // the building stands behind the sea map
  WorldManager::Instance->MoveCameraToTarget(*home, 0, 0.5f, true);
  home->OnClick();
}

void UITribeInfo::OnClickBackToHome() {
  if (!HomeManager::Instance) return;
  if (Common::CheckCurrentMyTribe()) return HomeManager::Instance->SetCamera(false);
  if (UITaskBoard::Instance && UITaskBoard::Instance->IsOpened()) return TaskBoard().OnClickBackToHome();
  HomeManager::Instance->ReloadTribe(AccountInfo::TribeInstID);
}

void UITribeInfo::OnClickMoneyIcon() {
  const Button* icon = Button::Current();
  const auto is_open = [](const Ref<UIGameBehavier>& panel) { return static_cast<bool>(panel); };
  if (!icon || !Tribe() || std::ranges::any_of(UIManager::UIObjList(), is_open)) return;
  const ProductType type = icon->NormalSprite() == "Money" ? ProductType::Money : ProductType::Woods;
  UIManager::ShowPopMoneyTips(&icon->Object(), *Tribe(), type);
}

void UITribeInfo::OnClickGiftCard() {
  constexpr int Letters = 8;
  InputDlg* dialog =
      Common::CreateInputDialog({.Title = Texts::Get("PleaseInputGiftCard"), .Limit = Letters, .MinChar = Letters});
  if (!dialog) return;
  ListenOnce(dialog->OnDlgInput, [](InputDlg&, const std::string& code) {
    StoreMessages::SubmitTribeUseGiftCard(AccountInfo::TribeInstID, code);
  });
}

void UITribeInfo::OnClickPlusPower() {
  if (Tribe()) return UIManager::ShowUIBuyPowerDialog();
  Warn("BuyPowerCountFinished");
}

void UITribeInfo::OnClickReturnDiamonds() {
  const TribeInst* tribe = Tribe();
  if (!tribe || tribe->ReturnDiamonds <= 0) return;
  if (tribe->Grade >= ReturnGrade) {
    StoreMessages::SubmitGetReturnRewards();
  } else {
    CommonNetwork::BeginWarning(Texts::Get("UpgradeTribeToTen"), Palette::White);
  }
}

// --- buttons that come and go ---

UIBtnDevelop* UITribeInfo::ShowBtnDevelop() {
  constexpr std::size_t FewestGroups = 4, ItsGroup = 2;
  if (!m_obj_develop && RootTweenPosList.size() >= FewestGroups && RootTweenPosList[ItsGroup]) {
    SceneObject* created = PrefabBtnDevelop.Create(&RootTweenPosList[ItsGroup]->Object());
    m_obj_develop = created ? created->Get<UIBtnDevelop>() : nullptr;
  }
  SetShown(m_obj_develop, IsPlayerTribe());
  return m_obj_develop.Get();
}

void UITribeInfo::HideCornerMenuTemply() {
  if (!UIBtnHomeCorner || !UIBtnHomeCorner->ShowCornerMenu()) return;
  UIBtnHomeCorner->ChangeShowCornerMenu({.ShowAnim = false, .ShowMenu = false});
  m_last_cornermenu_showed = true;
}

void UITribeInfo::RevertCornerMenu() {
  if (UIBtnHomeCorner && m_last_cornermenu_showed)
    UIBtnHomeCorner->ChangeShowCornerMenu({.ShowAnim = true, .ShowMenu = true});
}
