#pragma once

#include <deque>
#include <unordered_map>
#include <vector>

#include "platform/scene/Component.h"

class MissionBase;
class MissionInst;
class UIGodDialog;

// Makes the live missions of the home from the player's records, ends those that are finished, and shows their dialogs
// one after the other. Who has lost the hand of a guided one is shown its way again.
class MissionManager : public Component {
 public:
  using Missions = std::vector<Ref<MissionBase>>;
  static constexpr bool HasDefaultLook = false;
  static inline Ref<MissionManager> Instance;

  static inline Event<> OnMissionInitialized;  // all that the tribe had at the start are there, or those of a new day
  static inline Event<MissionBase&> OnMissionCreate, OnMissionInsert, OnMissionDialogFinish;
  static inline Event<MissionBase&> OnMissionRemove;  // finished or not

  Missions CurMissionList;  // those without a parent, in the order of their creation
  bool Initialized = false;

  MissionBase* CreateMission(MissionInst& inst);  // null for a record that has one, or lacks row or template
  MissionBase* FindMissionByInstID(int inst_id) const;
  Missions GetMissionsByParent(int parent_inst_id) const;
  // Now or when its turn comes; only for a mission that has not begun.
  bool ShowDialog(MissionBase& mission, int dialog_id);

  // Negative where the first comes first. For StableSort: not all of them are consistent.
  static int CompareMissionByID(const MissionInst& a, const MissionInst& b);
  static int CompareMissionByID(const MissionBase& a, const MissionBase& b);
  static int CompareItemByCanAction(const MissionBase& a, const MissionBase& b);
  static int CompareItemByNew(const MissionBase& a, const MissionBase& b);
  static int CompareItemByNewbie(const MissionBase& a, const MissionBase& b);
  static int CompareItemByAchieve(const MissionBase& a, const MissionBase& b);
  static int CompareAceItemByAchieve(const MissionBase& a, const MissionBase& b);  // for the list at the side

 private:
  struct WaitQueue {
    Ref<MissionBase> TheMission;
    int DialogID = 0;
  };

  void Created() override;
  void Start() override;
  void Step(float seconds) override;
  void Destroyed() override { StopListening(); }

  static std::vector<MissionInst*> Records();  // of the player's tribe, by row
  void OnGetMissionInstData(MissionInst& inst);
  void TakeRecord(MissionInst& inst);
  void Remove(MissionBase& mission);
  void OnNewDay();
  void CountAnew();
  void CatchUp();
  void BeginThoseWhoseTimeHasCome();
  bool IsLeftAlone() const;
  void LeadOn();
  bool IsListed(const MissionBase& mission) const;
  void OnMissionAchieved(MissionBase& mission);
  void OnMissionFinished(MissionBase& mission);
  void WaitToCreateDialog();
  void OnFinishDialog(UIGodDialog* owner, int dialog_id);

  std::unordered_map<int, Ref<MissionBase>> m_mission_db;  // by record
  std::unordered_map<int, Missions> m_missions_by_parent;
  std::deque<WaitQueue> m_dialog_wait_queue;  // the first is shown, or about to be
  float m_time_alone = 0;
};
