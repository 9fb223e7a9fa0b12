#pragma once

#include <set>
#include <vector>

#include "app/login/UIBoardcastMsg.h"
#include "app/panels/UIGameBehavier.h"
#include "data/rows/ActivityRows.h"

// The announcements of the servers, before the login and in the game. It closes at once when there is nothing new, and
// does not close while the servers are off.
class UILoginBoardcast : public UIGameBehavier {
 public:
  using UIGameBehavier::Create;
  void Create(bool ingame);  // asks the game server, or else the login server

  // False, once, when it has closed.
  Event<UILoginBoardcast&, bool /*opened*/> OnUILoginBoardcastOpened;

  void CloseUI() override;
  void OnClickBtnClose() override;

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;
  void AskForMessages();  // connects first when it has to
  void GiveUp();
  void StopWaiting();
  void OnGetBoardcastMsg(const std::vector<BoardCastItemInfo>& messages, bool only_notify);

  bool m_is_ingame = false;
  bool m_closed = false;
  TimedCall m_patience;
  std::set<int> m_boardcast_list;  // ids of those that it has shown
  std::vector<Ref<UIBoardcastMsg>> m_msg_item_list;

  Template<UIBoardcastMsg> PrefabMsg;
  Ref<SceneObject> BoardcastMsgRoot;
  FIELDS(UILoginBoardcast, PrefabMsg, BoardcastMsgRoot)
};
