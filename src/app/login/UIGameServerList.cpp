/*
 * Builds the list of game servers and reports the one that the player taps. Start draws it at once
 * from the servers already known, then requests newer ones, and the reply draws it again through
 * UpdateServerList. A tap raises OnGameServerSelected with the item's MyInfo and destroys the
 * list.
 */
#include "app/login/UIGameServerList.h"

#include "app/panels/Opened.h"
#include "model/account/AccountInfo.h"
#include "net/protocol/messages/LoginMessages.h"
#include "platform/ui/widgets/Look.h"

COMPONENT(UIGameServerList)
COMPONENT(UIGameServerItem)

void UIGameServerList::Start() {
  Opened::Add(*this, [this] { OnClickClose(); });
  UpdateServerList(ServerInfo::Servers());
  Listen(LoginMessages::OnGetGameServerList, &UIGameServerList::UpdateServerList);
  LoginMessages::SubmitGetServerListByToken(AccountInfo::Token);
}

// Shows the current game server on top, and below it a row for each game server, in place of the old rows.
void UIGameServerList::UpdateServerList(const std::vector<ServerInfo::GameServerInfo>& infos) {
  UpdateCurrentItem();
  for (const Ref<UIGameServerItem>& each : m_server_item_list) {
    // A row may already be gone, so its Ref is tested before use.
    if (each) each->Object().Destroy();
  }
  m_server_item_list.clear();
  if (!ItemRoot) return;
  for (const ServerInfo::GameServerInfo& info : infos) {
    UIGameServerItem* row = PrefabItem.Create(&ItemRoot->Object());
    if (!row) return;
    row->Create(info);
    MakeSelectable(*row);
    m_server_item_list.push_back(row);
  }
  ItemRoot->Reposition();
}

void UIGameServerList::UpdateCurrentItem() {
  // The server passed to Create goes before GameServerCurrent; if both are empty, the top item is
  // hidden.
  const auto& current = m_chosen ? m_chosen : ServerInfo::GameServerCurrent;
  SetShown(CurGameServerItem, current.has_value());
  if (!CurGameServerItem || !current) return;
  CurGameServerItem->Create(*current);
  MakeSelectable(*CurGameServerItem);
}

void UIGameServerList::MakeSelectable(UIGameServerItem& row) {
  if (!row.UIBtnClick) return;
  // Replaces the listeners because CurGameServerItem is filled again on each update: added ones
  // would pile up, and one tap would raise the event several times. The event comes before
  // Destroy, while the row still exists.
  ReplaceListeners(row.UIBtnClick->OnClick, [this, &row] {
    OnGameServerSelected(row.MyInfo);
    Object().Destroy();
  });
}

void UIGameServerItem::Created() {
  // Keeps the label's first colour, so that an item that is filled again can change from Coral
  // back to it.
  if (UILabelName) m_org_color = UILabelName->Color();
}

// Shows name and version. The name has another colour if the server is closed for new players.
void UIGameServerItem::Create(const ServerInfo::GameServerInfo& info) {
  constexpr std::uint8_t OpenForNewPlayers = 2;
  MyInfo = info;
  SetText(UILabelName, EscapeMarkup(info.Name));
  SetText(UILabelVersion, "v{0}", info.Version);
  if (UILabelName) UILabelName->SetColor(info.State == OpenForNewPlayers ? m_org_color : Look::Coral);
}
