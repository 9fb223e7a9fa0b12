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

// Develops the warriors of the formation one step after another while the player has the develop button on, and tells
// of it in tips. A tip is "text;proto id", and the first of each step ends in ";NEW". Its template is
// Root/DevelopManager.
class DevelopManager : public Singleton<DevelopManager> {
 public:
  static inline Event<bool /*developing*/> OnChangeDevelop;

  void SetStatus(UIBtnDevelop* button, bool show, bool is_developing);
  void DoAvatarDevelop();  // one step

  std::string ShowDevelopTips(bool read_only);  // the first that waits, or ""
  bool TryGetNextNewDevelopTips() const;        // none waits, or the next begins another step
  const std::vector<std::string>& TipListShowed();
  void SetNewDevelopTipText(const std::vector<std::string>& tips);
  void TryCancelDevelop();  // after the second remark in a row that nothing can be done
  WarningDlg* BeginWarningDevelop(const std::string& text);

 private:
  void Created() override;
  void Step(float seconds) override;
  bool IsAwaited(const AvatarInst& warrior);
  void TryShowDevelopTips();
  void TryShowNoneDevelopTips();

  Template<WarningDlg> PrefabUIWarningDlg;

  bool m_b_developing = false;
  bool m_b_can_show_tips = false;
  float DevelopDurTime = 0;  // between two steps
  float m_cur_tick_time = 0;
  PendingRequest m_request;
  int m_awaited_inst_id = 0;          // whose star or evolution it has asked for
  int m_none_develop_tips_count = 0;  // remarks in a row that nothing can be done
  std::vector<int> m_group_ids;       // the kinds of warriors that were looked at

  Ref<UIBtnDevelop> m_obj_develop;
  Ref<SceneObject> m_obj_tip_text;
  std::deque<std::string> m_tip_list;
  std::map<std::pair<int, int>, std::vector<std::string>> m_tip_list_showed;  // by player
  std::vector<Ref<WarningDlg>> WarningListDevelop;

  FIELDS(DevelopManager, PrefabUIWarningDlg)
};
