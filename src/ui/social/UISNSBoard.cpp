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

constexpr Vec3 OffScreen{-560, 0, 0};  // with its tabs
constexpr float DrawerPull = 9;

}  // namespace

UISNSBoard* UIManager::ShowUISNSBoard(SNSType type) {
  UISNSBoard* hub = UISNSBoard::Current();
  if (!hub) return Replace<UISNSBoard>(type);
  hub->Create(type);
  return hub;
}

UISNSBoard* UISNSBoard::Current() {
  UISNSBoard* hub = UIManager::Find<UISNSBoard>();
  return hub && !hub->m_is_closing ? hub : nullptr;
}

void UISNSBoard::CloseIfOpen() {
  if (UISNSBoard* hub = Current()) hub->OnClickClose();
}

void UISNSBoard::Created() {
  Opened::Add(*this, [this] { OnClickClose(); });
  Listen(HomeManager::OnHomeLoadTribeFinish, &UISNSBoard::OnClickClose);
  Listen(TribeCorrection::OnCorrected, [this](long frame) {
    const bool may_be_typed_in = std::ranges::any_of(  // in the chat, and in the search for a tribe
        Object().AllBelow<TextInput>(), [](const TextInput* each) { return each->Object().IsShown(); });
    if (m_content_since <= frame && !may_be_typed_in) OnClickClose();
  });
  Listen(UIGameBehavier::OnUIBehavierOpened, [this](UIGameBehavier& panel) {
    if (!dynamic_cast<UIMailItem*>(&panel)) OnClickClose();
  });
}

void UISNSBoard::Start() {
  Drawer->Position = OffScreen;
  if (m_is_closing) return;
  Spring::Begin(*Drawer, {}, DrawerPull);
  OnUISNSBoardOpenAndClose(*this, false);
}

// Fills the height of the window, which may have changed its shape.
void UISNSBoard::Step(float) {
  constexpr float Height = 768;
  const float magnification = Screen::Units().y / Height;
  Object().Scale = {magnification, magnification, 1};
}

void UISNSBoard::Create(SNSType stype) {
  const auto index = static_cast<std::size_t>(static_cast<int>(stype));
  if (m_cur_content_obj) m_cur_content_obj->Destroy();
  m_content_since = Engine::FrameNumber();
  m_cur_content_obj = index < PrefabContentList.size() ? PrefabContentList[index].Create(ContentRoot.Get()) : nullptr;
  SelectTab(TabList, static_cast<int>(stype), TabLook::Receding);
}

void UISNSBoard::OnClickTab() {
  const auto tab = std::ranges::find(TabList, Button::Current(), &Ref<Button>::Get);
  UIManager::ShowUISNSBoard(SNSType(static_cast<int>(tab - TabList.begin())));
}

void UISNSBoard::OnClickClose() {
  if (std::exchange(m_is_closing, true)) return;
  ListenOnce(Spring::Begin(*Drawer, OffScreen, DrawerPull).OnEnd, [this] { Object().Destroy(); });
  OnUISNSBoardOpenAndClose(*this, true);
}
