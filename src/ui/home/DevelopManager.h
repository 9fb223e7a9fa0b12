#pragma once

#include <deque>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "app/Singleton.h"
#include "net/protocol/PendingRequest.h"

class AvatarInst;
class UIBtnDevelop;
class WarningDlg;

// Improves the warriors of the player's formation automatically while the develop button is switched on. Short texts
// (DevelopTips) tell the player about each improvement.
class DevelopManager : public Singleton<DevelopManager> {
 public:
  static inline Event<bool /*developing*/> OnChangeDevelop;

  // Called by the develop button whenever its state changes. `show` is true if speech bubbles can appear beside the
  // button.
  void SetStatus(UIBtnDevelop* button, bool show, bool is_developing);
  void DoAvatarDevelop();  // carries out one improvement, if any is possible

  // Returns the next waiting tip, or "" if there is none. Also removes it, unless keep_in_list is set.
  std::string ShowDevelopTips(bool keep_in_list);
  // Returns false if the next tip is about the same improvement of a warrior as the tip before it.
  bool TryGetNextNewDevelopTips() const;
  const std::vector<std::string>& TipListShowed();  // the log of the current player: all tips so far
  // Adds the tips to the player's log and, while automatic improvement is on, to the queue for the speech bubble.
  void SetNewDevelopTipText(const std::vector<std::string>& tips);
  // Switches automatic improvement off if the player was told twice in a row that no warrior can be improved.
  void TryCancelDevelop();
  WarningDlg* BeginWarningDevelop(const std::string& text);  // shows a warning beside the develop button

 private:
  void Created() override;
  void Step(float seconds) override;
  bool EndWaitingFor(const AvatarInst& warrior);
  void TryShowDevelopTips();
  void TryShowNoneDevelopTips();

  Template<WarningDlg> PrefabUIWarningDlg;

  bool m_is_developing = false;
  bool m_can_show_bubble = false;
  float m_step_interval = 0;       // usual number of seconds between two attempts to improve a warrior
  float m_seconds_since_step = 0;  // seconds of waiting since the last attempt to improve a warrior
  PendingRequest m_request;        // the request to the server about the last improvement
  int m_awaited_inst_id = 0;       // the warrior whose new star or evolution the server has yet to confirm; or 0
  // How many times in succession the speech bubble has said that nothing can be improved
  int m_nothing_possible_count = 0;
  std::vector<int> m_formation_proto_ids;  // row IDs of the warriors in the formation

  Ref<UIBtnDevelop> m_button;
  Ref<SceneObject> m_bubble;           // the speech bubble
  std::deque<std::string> m_tip_list;  // tips that the speech bubble has yet to show
  // For each player, the log of all tips that were written for him. The key is AccountInfo::CurPlayer(): the ids of his
  // account and of his tribe.
  std::map<std::pair<int, int>, std::vector<std::string>> m_log_by_player;
  std::vector<Ref<WarningDlg>> WarningListDevelop;

  FIELDS(DevelopManager, PrefabUIWarningDlg)
};
