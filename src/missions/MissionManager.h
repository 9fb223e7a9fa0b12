#pragma once

#include <deque>
#include <unordered_map>
#include <vector>

#include "platform/scene/Component.h"

class MissionBase;
class MissionInst;
class UIGodDialog;

// Creates a live mission for each mission record of the player at home, removes it once it is finished, and shows the
// dialogs of all missions one after the other. A new player who has lost the guide hand is guided again.
class MissionManager : public Component {
 public:
  using Missions = std::vector<Ref<MissionBase>>;
  static constexpr bool HasDefaultLook = false;
  static inline Ref<MissionManager> Instance;

  static inline Event<> OnMissionInitialized;  // the missions of the tribe, or those of a new day, are complete
  static inline Event<MissionBase&> OnMissionCreate, OnMissionInsert, OnMissionDialogFinish;
  static inline Event<MissionBase&> OnMissionRemove;  // raised for finished missions, and for those that end unfinished

  Missions CurMissionList;  // the oldest first; without missions that are parts of another mission
  bool Initialized = false;

  // Returns null if the record has a live mission already, or if its row or template is missing.
  MissionBase* CreateMission(MissionInst& inst);
  MissionBase* FindMissionByInstID(int inst_id) const;
  Missions GetMissionsByParent(int parent_inst_id) const;
  // Queues the dialog, to be shown after those that wait already. Returns false if there is none, or if the mission has
  // begun already.
  bool ShowDialog(MissionBase& mission, int dialog_id);

  // Orderings for the mission lists. A negative result puts `a` first. Use them with StableSort only: not all of them
  // are strict weak orderings, which std::sort needs.
  static int CompareMissionByID(const MissionInst& a, const MissionInst& b);
  static int CompareMissionByID(const MissionBase& a, const MissionBase& b);
  static int CompareItemByCanAction(const MissionBase& a, const MissionBase& b);
  static int CompareItemByNew(const MissionBase& a, const MissionBase& b);
  static int CompareItemByNewbie(const MissionBase& a, const MissionBase& b);
  static int CompareItemByAchieve(const MissionBase& a, const MissionBase& b);
  static int CompareAceItemByAchieve(const MissionBase& a, const MissionBase& b);  // for the list at the side

 private:
  struct WaitQueue {  // a dialog that waits for its turn
    Ref<MissionBase> TheMission;
    int DialogID = 0;
  };

  void Created() override;
  void Start() override;
  void Step(float seconds) override;
  void Destroyed() override { StopListening(); }

  static std::vector<MissionInst*> Records();  // the player's mission records, ordered by row id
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

  std::unordered_map<int, Ref<MissionBase>> m_mission_db;  // by the id of the record
  std::unordered_map<int, Missions> m_missions_by_parent;
  std::deque<WaitQueue> m_dialog_wait_queue;  // the first dialog is on the screen, or about to open
  float m_idle_seconds = 0;
};
