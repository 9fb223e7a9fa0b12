#include "app/login/UILoginBoardcast.h"

#include <algorithm>

#include "app/network/CommonNetwork.h"
#include "model/account/AccountInfo.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/LoginMessages.h"

COMPONENT(UILoginBoardcast)

void UILoginBoardcast::Created() {
  UIGameBehavier::Created();
  Object().Show(false);  // stays hidden until the server says that there are announcements
}

// Requests the announcements from the game server or, before the player has logged in, from the login server.
void UILoginBoardcast::Create(bool ingame) {
  m_is_ingame = ingame;
  Listen(LoginMessages::OnGetBoardCastMsg, &UILoginBoardcast::OnGetBoardcastMsg);
  Listen(Requests::OnError, [this](DBRetType, NetProtocol msg) {
    if (msg == NetProtocol::EVENT_MLS_GET_BOARDCAST_MESSAGE_LIST) CloseUI();
  });
  if (!ingame) {  // AskForMessages may have to connect first
    Listen(Requests::LoginLink.OnConnected, &UILoginBoardcast::AskForMessages);
    Listen(Requests::LoginLink.OnConnectFailed, &UILoginBoardcast::StopWaiting);
  }
  AskForMessages();
}

void UILoginBoardcast::AskForMessages() {
  constexpr float AnswerTimeout = 10;
  m_answer_timeout = After(AnswerTimeout, &UILoginBoardcast::GiveUp);
  if (!m_is_ingame && !Requests::LoginLink.IsConnected()) return NetworkDispatcher::ConnectLoginServer();
  LoginMessages::SubmitGetBoardCastMsgList(0, m_is_ingame);
}

// The announcements have not arrived in time. At the login, disconnects to cancel the request, so that the client can
// send it again.
void UILoginBoardcast::GiveUp() {
  if (!m_is_ingame) NetworkDispatcher::DisconnectLoginServer();
  CloseUI();
}

void UILoginBoardcast::StopWaiting() {
  m_answer_timeout.Cancel();
  CommonNetwork::CloseConnecting(*this);
}

void UILoginBoardcast::Start() {
  UIGameBehavier::Start();
  if (m_is_ingame) ShowMask();
  OnUILoginBoardcastOpened(*this, true);
}

// Lists the announcements that the server has sent. Shows the board if there are new ones, otherwise calls CloseUI.
void UILoginBoardcast::OnGetBoardcastMsg(const std::vector<BoardCastItemInfo>& messages, bool only_notify) {
  StopWaiting();
  if (only_notify) return Object().Show(true);
  List(messages);
  bool is_any_new = false;
  for (const BoardCastItemInfo& message : messages) {
    const bool is_new = m_shown_ids.insert(message.Id).second;
    if (is_new) is_any_new = true;
  }
  const auto says_offline = [](const BoardCastItemInfo& each) { return each.MyType() == BoardCastType::Offline; };
  AccountInfo::CurServerOffline = std::ranges::any_of(messages, says_offline);
  if (is_any_new) {
    Object().Show(true);
  } else {
    CloseUI();
  }
}

// Creates the announcements one below the other, in place of the old ones.
void UILoginBoardcast::List(const std::vector<BoardCastItemInfo>& messages) {
  constexpr int Gap = 40;
  for (const Ref<UIBoardcastMsg>& each : m_rows) {
    if (each) each->Object().Destroy();
  }
  m_rows.clear();
  int top = 0;
  for (const BoardCastItemInfo& message : messages) {
    UIBoardcastMsg* row = PrefabMsg.Create(BoardcastMsgRoot.Get());
    if (!row) continue;
    row->Object().Position = {0, static_cast<float>(top), 0};
    const int lower_edge = row->Create(message.Title, message.Time, message.Content);  // a negative number
    top += lower_edge - Gap;
    m_rows.push_back(row);
  }
}

void UILoginBoardcast::OnClickBtnClose() {
  if (!AccountInfo::CurServerOffline) return UIGameBehavier::OnClickBtnClose();
  CommonNetwork::ShowConnecting(*this);
  AskForMessages();  // the new announcements also tell whether the game servers are online again
}

// While the game servers are offline, the board stays open and a warning says why.
void UILoginBoardcast::CloseUI() {
  StopWaiting();
  if (AccountInfo::CurServerOffline) {
    Warn("ServerOffline");
    return;
  }
  ReportClosing();
  UIGameBehavier::CloseUI();
}

void UILoginBoardcast::Destroyed() {
  UIGameBehavier::Destroyed();
  ReportClosing();
}

void UILoginBoardcast::ReportClosing() {
  if (m_closed) return;
  m_closed = true;
  OnUILoginBoardcastOpened(*this, false);
}
