#pragma once

#include <set>
#include <vector>

#include "app/login/UIBoardcastMsg.h"
#include "app/panels/UIGameBehavier.h"
#include "data/rows/ActivityRows.h"

// The board with the announcements of the servers. While they say that the servers are offline, the player cannot close
// the board.
class UILoginBoardcast : public UIGameBehavier {
 public:
  using UIGameBehavier::Create;
  void Create(bool ingame);  // announcements of the game server if `ingame`, else of the login server

  // Raised with true when the board appears, and with false when it closes or was destroyed.
  Event<UILoginBoardcast&, bool /*opened*/> OnUILoginBoardcastOpened;

  void CloseUI() override;
  void OnClickBtnClose() override;

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;
  void AskForMessages();  // connects to the login server first if necessary
  void GiveUp();
  void ReportClosing();  // raises OnUILoginBoardcastOpened with false, but only once
  void StopWaiting();
  void OnGetBoardcastMsg(const std::vector<BoardCastItemInfo>& messages, bool only_notify);
  void List(const std::vector<BoardCastItemInfo>& messages);

  bool m_is_ingame = false;
  bool m_closed = false;
  TimedCall m_answer_timeout;
  std::set<int> m_shown_ids;  // ids of the announcements that this board has shown
  std::vector<Ref<UIBoardcastMsg>> m_rows;

  Template<UIBoardcastMsg> PrefabMsg;
  Ref<SceneObject> BoardcastMsgRoot;
  FIELDS(UILoginBoardcast, PrefabMsg, BoardcastMsgRoot)
};
