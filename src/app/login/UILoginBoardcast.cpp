#include "app/login/UILoginBoardcast.h"

#include <algorithm>
#include <utility>

#include "app/network/CommonNetwork.h"
#include "model/account/AccountInfo.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/LoginMessages.h"

COMPONENT(UILoginBoardcast)

void UILoginBoardcast::Created() {
  UIGameBehavier::Created();
  Object().Show(false);  // until it is known whether there is anything to see
}

void UILoginBoardcast::Create(bool ingame) {
  m_is_ingame = ingame;
  Listen(LoginMessages::OnGetBoardCastMsg, &UILoginBoardcast::OnGetBoardcastMsg);
  Listen(Requests::OnError, [this](DBRetType, NetProtocol msg) {
    if (msg == NetProtocol::EVENT_MLS_GET_BOARDCAST_MESSAGE_LIST) CloseUI();
  });
  AskForMessages();
}

void UILoginBoardcast::AskForMessages() {
  constexpr float Patience = 10;  // seconds
  LoginMessages::SubmitGetBoardCastMsgList(0, m_is_ingame);
  m_patience = After(Patience, [this] { CloseUI(); });
}

void UILoginBoardcast::Start() {
  UIGameBehavier::Start();
  if (m_is_ingame) ShowMask();
  OnUILoginBoardcastOpened(*this, true);
}

void UILoginBoardcast::OnGetBoardcastMsg(const std::vector<BoardCastItemInfo>& messages, bool only_notify) {
  constexpr int Gap = 40;
  m_patience.Cancel();
  if (only_notify) return Object().Show(true);
  for (const Ref<UIBoardcastMsg>& each : m_msg_item_list) {
    if (each) each->Object().Destroy();
  }
  m_msg_item_list.clear();
  bool any_new = false;
  int y = 0;
  for (const BoardCastItemInfo& message : messages) {
    any_new |= m_boardcast_list.insert(message.Id).second;
    UIBoardcastMsg* row = PrefabMsg.Create(BoardcastMsgRoot.Get());
    if (!row) continue;
    row->Object().Position = {0, static_cast<float>(y), 0};
    y += row->Create(message.Title, message.Time, message.Content) - Gap;
    m_msg_item_list.push_back(row);
  }
  AccountInfo::CurServerOffline = std::ranges::any_of(
      messages, [](const BoardCastItemInfo& each) { return each.MyType() == BoardCastType::Offline; });
  if (any_new) {
    Object().Show(true);
  } else {
    CloseUI();
  }
}

void UILoginBoardcast::OnClickBtnClose() {
  const ServerLink& server = m_is_ingame ? Requests::GameLink : Requests::LoginLink;
  if (AccountInfo::CurServerOffline && server.IsConnected()) return AskForMessages();  // which may have changed
  UIGameBehavier::OnClickBtnClose();
}

void UILoginBoardcast::CloseUI() {
  if (AccountInfo::CurServerOffline) {
    Warn("ServerOffline");
    return;
  }
  if (!std::exchange(m_closed, true)) OnUILoginBoardcastOpened(*this, false);
  UIGameBehavier::CloseUI();
}

void UILoginBoardcast::Destroyed() {
  UIGameBehavier::Destroyed();
  if (!std::exchange(m_closed, true)) OnUILoginBoardcastOpened(*this, false);
}
