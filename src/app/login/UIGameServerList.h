/*
 * Pairs a list of game servers with the item that shows one of them. Each item holds its server in
 * MyInfo, and the list hands that on when the item is tapped. The event is static, so a listener
 * does not need to know the list.
 */
#pragma once

#include <optional>
#include <vector>

#include "net/protocol/ServerInfo.h"
#include "platform/ui/Ui.h"

class UIGameServerItem;

// Lets the player choose a game server. The current one is on top. Requests the latest list each time it opens.
class UIGameServerList : public Component {
 public:
  // The reference points into an item of a list that is destroyed right afterwards; copy the
  // server to keep it.
  static inline Event<const ServerInfo::GameServerInfo&> OnGameServerSelected;

  // Call this before Start, which reads m_chosen to fill the top item.
  void Create(const std::optional<ServerInfo::GameServerInfo>& chosen) { m_chosen = chosen; }
  void OnClickClose() { Object().Destroy(); }

 private:
  void Start() override;
  void UpdateServerList(const std::vector<ServerInfo::GameServerInfo>& infos);
  void UpdateCurrentItem();
  void MakeSelectable(UIGameServerItem& row);

  std::optional<ServerInfo::GameServerInfo> m_chosen;
  std::vector<Ref<UIGameServerItem>> m_server_item_list;

  Ref<UIGameServerItem> CurGameServerItem;
  Template<UIGameServerItem> PrefabItem;
  Ref<Grid> ItemRoot;
  FIELDS(UIGameServerList, CurGameServerItem, PrefabItem, ItemRoot)
  OPERATIONS(UIGameServerList, OnClickClose)
};

class UIGameServerItem : public Component {
 public:
  void Create(const ServerInfo::GameServerInfo& info);

  ServerInfo::GameServerInfo MyInfo;
  Ref<Button> UIBtnClick;

 private:
  void Created() override;

  Color m_org_color;
  Ref<Label> UILabelName, UILabelVersion;
  FIELDS(UIGameServerItem, UIBtnClick, UILabelName, UILabelVersion)
};
