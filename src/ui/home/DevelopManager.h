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

// Improves the warriors of the player's formation automatically, as long as the develop button (UIBtnDevelop) is
// switched on. At regular intervals it takes one DevelopStep, such as a new star or a higher grade.
//
// Each step is described by tips. A speech bubble at the button shows them one after the other, and a log lists them. A
// tip has the form "text;row ID of the warrior", and the first tip of each step ends in ";NEW".
class DevelopManager : public Singleton<DevelopManager> {
 public:
  static inline Event<bool /*developing*/> OnChangeDevelop;

  // Called by the button whenever its state changes. `show`: there is room for speech bubbles on the screen.
  void SetStatus(UIBtnDevelop* button, bool show, bool is_developing);
  void DoAvatarDevelop();  // takes one step, if any is possible

  // Returns the next waiting tip, or "" if there is none. Also removes it, unless read_only is set.
  std::string ShowDevelopTips(bool read_only);
  bool TryGetNextNewDevelopTips() const;            // false if more tips about the same improvement wait
  const std::vector<std::string>& TipListShowed();  // the log of the current player: all tips so far
  // Adds the tips to the log. While automatic improvement is on, the speech bubble will show them, too.
  void SetNewDevelopTipText(const std::vector<std::string>& tips);
  void TryCancelDevelop();  // switches the button off if warriors have said twice in a row that nothing can be improved
  WarningDlg* BeginWarningDevelop(const std::string& text);  // shows a warning beside the button

 private:
  void Created() override;
  void Step(float seconds) override;
  bool EndWaitingFor(const AvatarInst& warrior);
  void TryShowDevelopTips();
  void TryShowNoneDevelopTips();

  Template<WarningDlg> PrefabUIWarningDlg;

  bool m_is_developing = false;
  bool m_can_show_tips = false;
  float m_step_interval = 0;  // seconds between two steps
  float m_seconds_since_step = 0;
  PendingRequest m_request;     // the request of the last step
  int m_awaited_inst_id = 0;    // the warrior whose new star or evolution the server has yet to confirm; or 0
  int m_idle_remark_count = 0;  // remarks in a row that nothing can be improved
  std::vector<int> m_formation_proto_ids;  // row IDs of the warriors in the formation

  Ref<UIBtnDevelop> m_button;
  Ref<SceneObject> m_bubble;           // the speech bubble
  std::deque<std::string> m_tip_list;  // tips that the speech bubble has yet to show
  std::map<std::pair<int, int>, std::vector<std::string>> m_log_by_player;
  std::vector<Ref<WarningDlg>> WarningListDevelop;

  FIELDS(DevelopManager, PrefabUIWarningDlg)
};
