#pragma once

#include <deque>
#include <unordered_map>
#include <vector>

#include "platform/scene/Component.h"

class MissionBase;
class MissionInst;
class UIGodDialog;

// Manages the missions in the player's village, shows their dialogs one after the other, and guides new players who do
// nothing.
class MissionManager : public Component {
 public:
  using Missions = std::vector<Ref<MissionBase>>;
  static constexpr bool HasDefaultLook = false;
  static inline Ref<MissionManager> Instance;

  static inline Event<> OnMissionInitialized;  // the missions were created, or the daily missions were renewed
  static inline Event<MissionBase&> OnMissionCreate, OnMissionInsert, OnMissionDialogFinish;
  // A mission has left the list: it was finished, or it is a daily mission and a new day has begun.
  static inline Event<MissionBase&> OnMissionRemove;

  Missions CurMissionList;  // all missions except those that are part of another mission
  bool Initialized = false;

  // Creates the mission for a record. Returns null if the mission exists already, or if its table row or template is
  // missing.
  MissionBase* CreateMission(MissionInst& inst);
  MissionBase* FindMissionByInstID(int inst_id) const;
  Missions GetMissionsByParent(int parent_inst_id) const;
  // Adds a dialog to the queue. Returns false if `dialog_id` is 0 or the mission has already left the step None.
  bool ShowDialog(MissionBase& mission, int dialog_id);

  // Comparisons for sorting the mission lists. A negative result puts `a` first. Use them with StableSort only: not all
  // of them are strict weak orderings, which std::sort needs.
  static int CompareMissionByID(const MissionInst& a, const MissionInst& b);
  static int CompareMissionByID(const MissionBase& a, const MissionBase& b);
  static int CompareItemByCanAction(const MissionBase& a, const MissionBase& b);
  static int CompareItemByNew(const MissionBase& a, const MissionBase& b);
  static int CompareItemByNewbie(const MissionBase& a, const MissionBase& b);
  static int CompareItemByAchieve(const MissionBase& a, const MissionBase& b);
  // The order of the short mission list at the side of the screen.
  static int CompareAceItemByAchieve(const MissionBase& a, const MissionBase& b);

 private:
  struct WaitQueue {  // a dialog that waits for its turn
    Ref<MissionBase> TheMission;
    int DialogID = 0;
  };

  void Created() override;
  void Start() override;
  void Step(float seconds) override;
  void Destroyed() override { StopListening(); }

  static std::vector<MissionInst*> Records();  // all mission records of the player, ordered by ProtoID
  void OnGetMissionInstData(MissionInst& inst);
  void CreateIfNeeded(MissionInst& inst);
  void Remove(MissionBase& mission);
  void OnNewDay();
  void RecountOpenMissions();
  void CatchUp();
  void StartMissionsWhosePeriodHasBegun();
  bool IsPlayerIdle() const;
  void GuideToNextGoal();
  bool IsListed(const MissionBase& mission) const;
  void OnMissionAchieved(MissionBase& mission);
  void OnMissionFinished(MissionBase& mission);
  void WaitToCreateDialog();
  void OnFinishDialog(UIGodDialog* owner, int dialog_id);

  std::unordered_map<int, Ref<MissionBase>> m_mission_db;  // all missions, by the ID of their records
  std::unordered_map<int, Missions> m_missions_by_parent;
  std::deque<WaitQueue> m_dialog_wait_queue;  // dialogs to show; the first one is open or about to open
  float m_idle_seconds = 0;
};
