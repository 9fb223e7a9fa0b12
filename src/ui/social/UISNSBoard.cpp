#include "ui/social/UISNSBoard.h"

#include <algorithm>

#include "app/network/TribeCorrection.h"
#include "app/openers/SocialOpeners.h"
#include "app/panels/Opened.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"
#include "ui/social/Social.h"
#include "ui/social/messages/UIMailItem.h"
#include "world/HomeManager.h"

COMPONENT(UISNSBoard)

namespace {

constexpr Vec3 OffScreen{-560, 0, 0};  // hides the panel, except for a narrow strip at its right edge
constexpr float DrawerSpring = 9;

}  // namespace

// Opens the social panel at one of its tabs. If the panel is already open, only changes the tab.
UISNSBoard* UIManager::ShowUISNSBoard(SNSType type) {
  UISNSBoard* open = UISNSBoard::Current();
  if (!open) return Replace<UISNSBoard>(type);
  open->Create(type);
  return open;
}

UISNSBoard* UISNSBoard::Current() {
  UISNSBoard* board = UIManager::Find<UISNSBoard>();
  return board && !board->m_is_closing ? board : nullptr;
}

void UISNSBoard::CloseIfOpen() {
  if (UISNSBoard* board = Current()) board->OnClickClose();
}

// Sets up what can close the panel: the Back key, a newly loaded village, a failed action, or another panel.
void UISNSBoard::Created() {
  Opened::Add(*this, [this] { OnClickClose(); });  // for the Back key
  Listen(HomeManager::OnHomeLoadTribeFinish, &UISNSBoard::OnClickClose);
  Listen(TribeCorrection::OnCorrected, [this](long frame_of_action) {
    // An action of the player has failed. A page that was open when he acted may still show the action as if it had
    // succeeded.
    const bool may_show_wrong_values = m_frame_of_opening <= frame_of_action;
    if (may_show_wrong_values && !HasTextField()) OnClickClose();  // the player may be writing in a text field
  });
  Listen(UIGameBehavier::OnUIBehavierOpened, [this](UIGameBehavier& panel) {
    const bool is_mail = dynamic_cast<UIMailItem*>(&panel) != nullptr;
    if (!is_mail) OnClickClose();
  });
}

// Whether the page shows a text field. The player may be writing there, and would lose his text if the panel closed.
bool UISNSBoard::HasTextField() const {
  return std::ranges::any_of(Object().AllBelow<TextInput>(),
                             [](const TextInput* each) { return each->Object().IsShown(); });
}

// Slides the panel in from the left.
void UISNSBoard::Start() {
  Drawer->Position = OffScreen;
  if (m_is_closing) return;
  Spring::Begin(*Drawer, {}, DrawerSpring);
  OnUISNSBoardOpenAndClose(*this, /*closed=*/false);
}

// Scales the panel to the height of the window, which the player may have changed.
void UISNSBoard::Step(float) {
  constexpr float Height = 768;
  const float scale = Screen::Units().y / Height;
  Object().Scale = {scale, scale, 1};
}

// Shows the page of a tab in place of the present page.
void UISNSBoard::Create(SNSType stype) {
  const auto index = static_cast<std::size_t>(static_cast<int>(stype));
  if (m_cur_content_obj) m_cur_content_obj->Destroy();
  m_frame_of_opening = Engine::FrameNumber();
  m_cur_content_obj = index < PrefabContentList.size() ? PrefabContentList[index].Create(ContentRoot.Get()) : nullptr;
  SelectTab(TabList, static_cast<int>(stype), TabLook::Receding);
}

void UISNSBoard::OnClickTab() {
  const auto tab = std::ranges::find(TabList, Button::Current(), &Ref<Button>::Get);
  UIManager::ShowUISNSBoard(SNSType(static_cast<int>(tab - TabList.begin())));
}

// Slides the panel out, and then destroys it.
void UISNSBoard::OnClickClose() {
  if (m_is_closing) return;
  m_is_closing = true;
  ListenOnce(Spring::Begin(*Drawer, OffScreen, DrawerSpring).OnEnd, [this] { Object().Destroy(); });
  OnUISNSBoardOpenAndClose(*this, /*closed=*/true);
}
