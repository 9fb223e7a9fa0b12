/*
 * Handles the taps on the heads-up display. Many handlers only open a screen through UIManager,
 * while others send a request to the server, move the camera or load the player's village again.
 * Because the display can also show a visited tribe, several handlers first check which tribe is
 * shown or whose village is loaded. The last methods create the develop button on demand and fold
 * or reopen the corner menu.
 */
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
#include "model/base/Teams.h"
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

// The click handlers of the buttons on the heads-up display.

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
  // Toggles the row by its own shown flag, so a second tap hides it again.
  ShowMoreButtons(!MoreRoot->Object().IsShownSelf());
  TweenScale::Begin(MoreRoot->Object(), 0.15f, {0, 1, 1}, {1, 1, 1});
}

void UITribeInfo::ShowMoreButtons(bool show) {
  SetShown(MoreRoot, show);
  // Relies on m_cur_game_state being up to date, which is why ChangeGameState stores the new state
  // before it calls this method.
  const bool is_at_sea = m_cur_game_state == Common::GameState::Map;
  SetShown(TopRow, show || !is_at_sea);
}

void UITribeInfo::ChangeTribeName() {
  if (Common::CheckCurrentMyTribe()) UIManager::ShowChangeTribeName(SuggestedName::Current);
}

void UITribeInfo::OnClickTipsGrade() {
  if (!IsPlayerTribe()) return OnClickVisited();
  TribeInst* own = AccountInfo::MyTribe();
  // m_tribe_tips remembers the bubble, so further taps do not open a second one while it exists.
  if (own && UILabelGrade && !m_tribe_tips) m_tribe_tips = UIManager::ShowPopTribeTips(*own, &UILabelGrade->Object());
}

// Shows the name and grade of the visited tribe.
void UITribeInfo::OnClickVisited() {
  // A tribe "Oak" of grade 7 gives "Oak, 7", directly followed by the translated word for the
  // grade.
  if (const TribeInst* tribe = Tribe())
    CommonNetwork::BeginWarning(FormatText("{0}, {1}{2}", DisplayName(tribe->Name), tribe->Grade, Texts::Get("Grade")));
}

// Takes the player to the main building, whose upgrade gives the tribe experience.
void UITribeInfo::OnClickPlusGrade() {
  Building* home = WorldManager::Instance ? WorldManager::Instance->HomeList[VillageTeam].Get() : nullptr;
  if (!home) return;
  // Leaves the sea map first, so that the move to the building takes place in the village view.
  // The last step then acts like a tap on the building itself.
  if (HomeManager::Instance) HomeManager::Instance->SetCamera(/*show_map=*/false);
  WorldManager::Instance->MoveCameraToTarget(*home, 0.5f);
  home->OnClick();
}

// Returns to the player's village, from the sea map or from a visit.
void UITribeInfo::OnClickBackToHome() {
  if (!HomeManager::Instance) return;
  // The order of the cases matters. If the player's own village is already loaded, turning the
  // camera is enough. Otherwise an open task board handles the return itself, and only without one
  // is the village loaded again.
  if (Common::CheckCurrentMyTribe()) return HomeManager::Instance->SetCamera(/*show_map=*/false);
  if (UITaskBoard::Instance && UITaskBoard::Instance->IsOpened()) return TaskBoard().OnClickBackToHome();
  HomeManager::Instance->ReloadTribe(AccountInfo::TribeInstID);
}

// Explains the income of money or wood, depending on the tapped icon. Does nothing while a panel is open.
void UITribeInfo::OnClickMoneyIcon() {
  const Button* icon = Button::Current();
  // The list can hold empty references, so each entry is tested instead of the size of the list.
  const auto is_open = [](const Ref<UIGameBehavier>& panel) { return static_cast<bool>(panel); };
  if (!icon || !Tribe() || std::ranges::any_of(UIManager::UIObjList(), is_open)) return;
  // The sprite's name decides the product: "Money" means money, and any other sprite counts as
  // wood.
  const ProductType type = icon->NormalSprite() == "Money" ? ProductType::Money : ProductType::Woods;
  UIManager::ShowPopMoneyTips(&icon->Object(), *Tribe(), type);
}

void UITribeInfo::OnClickGiftCard() {
  // Serves as both the upper and the lower limit, so the dialog asks for exactly eight characters.
  constexpr int Letters = 8;
  InputDlg* dialog =
      Common::CreateInputDialog({.Title = Texts::Get("PleaseInputGiftCard"), .Limit = Letters, .MinChar = Letters});
  if (!dialog) return;
  // The code is submitted for the player's own tribe, even if another tribe is shown. The handler
  // captures nothing, so it does not depend on this display still existing.
  ListenOnce(dialog->OnDlgInput, [](InputDlg&, const std::string& code) {
    StoreMessages::SubmitTribeUseGiftCard(AccountInfo::TribeInstID, code);
  });
}

void UITribeInfo::OnClickPlusPower() {
  if (Tribe()) return UIManager::ShowUIBuyPowerDialog();
  Warn("BuyPowerCountFinished");
}

// Claims back diamonds that the player has spent, or says which grade the tribe needs for this.
void UITribeInfo::OnClickReturnDiamonds() {
  const TribeInst* tribe = Tribe();
  if (!tribe || tribe->ReturnDiamonds <= 0) return;
  // With ReturnGrade at 10, a tribe of grade 10 sends the request, while one of grade 9 only gets
  // the message. The number on the display is not touched here: Step notices when ReturnDiamonds
  // changes.
  if (tribe->Grade >= ReturnGrade) {
    StoreMessages::SubmitGetReturnRewards();
  } else {
    CommonNetwork::BeginWarning(Texts::Get("UpgradeTribeToTen"), Palette::White);
  }
}

// --- buttons that are not always there ---

// Creates the develop button if there is none yet. Hides it during a visit to another tribe.
UIBtnDevelop* UITribeInfo::ShowBtnDevelop() {
  constexpr std::size_t MinGroupCount = 4, GroupIndex = 2;
  // The button becomes a child of the third group of widgets and so slides in and out with it.
  // With fewer than four groups, or if the third is empty, none is created and the result is null.
  if (!m_obj_develop && RootTweenPosList.size() >= MinGroupCount && RootTweenPosList[GroupIndex]) {
    SceneObject* created = PrefabBtnDevelop.Create(&RootTweenPosList[GroupIndex]->Object());
    m_obj_develop = created ? created->Get<UIBtnDevelop>() : nullptr;
  }
  // Also runs for a button that already exists, so a repeated call adapts it to the tribe shown
  // now.
  SetShown(m_obj_develop, IsPlayerTribe());
  return m_obj_develop.Get();
}

void UITribeInfo::HideCornerMenuTemply() {
  // Only an open menu is folded and sets the flag. Until that has happened, RevertCornerMenu does
  // nothing.
  if (!UIBtnHomeCorner || !UIBtnHomeCorner->ShowCornerMenu()) return;
  UIBtnHomeCorner->ChangeShowCornerMenu({.ShowAnim = false, .ShowMenu = false});
  m_has_folded_corner_menu = true;
}

void UITribeInfo::RevertCornerMenu() {
  if (UIBtnHomeCorner && m_has_folded_corner_menu)
    UIBtnHomeCorner->ChangeShowCornerMenu({.ShowAnim = true, .ShowMenu = true});
}
