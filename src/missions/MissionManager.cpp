#include "missions/MissionManager.h"

#include <cmath>
#include <optional>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/network/TribeCorrection.h"
#include "app/openers/BuildingOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/Opened.h"
#include "app/panels/UIManager.h"
#include "app/panels/UIPopBase.h"
#include "app/scenes/UIFogBoard.h"
#include "battle/BattleInfo.h"
#include "missions/MissionBase.h"
#include "missions/guide/UIGodDialog.h"
#include "missions/guide/UIHelpIndicator.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/base/Sort.h"
#include "platform/ui/touch/Touches.h"
#include "world/HomeManager.h"

COMPONENT(MissionManager)

// Connects the missions with events of the village. The missions themselves are created in Start.
void MissionManager::Created() {
  Instance = this;
  NetworkDispatcher::AreMissionsCounting = [] {  // missions make no progress on a visit to another tribe
    return Instance && Instance->Initialized && Common::CheckCurrentMyTribe();
  };
  Listen(MissionBase::OnMissionAchieved, &MissionManager::OnMissionAchieved);
  Listen(MissionBase::OnMissionFinished, &MissionManager::OnMissionFinished);
  Listen(CommonManager::OnNewDay, &MissionManager::OnNewDay);
  Listen(HomeManager::OnHomeLoadTribeFinish, [this] {
    if (Common::CheckCurrentMyTribe()) {
      RecountOpenMissions();
    } else {
      Common::CloseUIPointer();  // missions do not guide the player in the village of another tribe
    }
  });
}

// Creates missions from the mission records of the player's tribe. From now on, the missions are also updated when the
// server sends new records or the tribe changes.
void MissionManager::Start() {
  Listen(RecordEvents::OnGetMissionInstData, &MissionManager::OnGetMissionInstData);
  Listen(RecordEvents::OnGetTribeInstData, [this](TribeInst& tribe, bool is_full) {
    // Ignores the tribe's data if the latest actions of the player might be missing in them. TribeCorrection then
    // fetches the tribe again.
    const bool is_up_to_date = is_full && !Requests::HasUnconfirmedOrQueuedChanges();
    if (is_up_to_date && tribe.IsMine()) RecountOpenMissions();
  });
  Listen(Requests::OnModelChanged, &MissionManager::CatchUp);  // for missions that depend on the state of the tribe
  for (MissionInst* each : Records()) CreateIfNeeded(*each);
  Initialized = true;
  OnMissionInitialized();
  Every(1, &MissionManager::StartMissionsWhosePeriodHasBegun);
}

// On a new day, creates all daily missions again, even those that were finished yesterday.
void MissionManager::OnNewDay() {
  if (!Initialized) return;
  for (MissionInst* each : Records()) {
    if (!each->IsDaily()) continue;
    if (MissionBase* yesterdays = FindMissionByInstID(each->ID)) Remove(*yesterdays);
    CreateIfNeeded(*each);
  }
  OnMissionInitialized();
}

// Updates all open missions, because the tribe may have changed without raising events.
void MissionManager::RecountOpenMissions() {
  for (MissionInst* each : Records()) {
    MissionBase* mission = FindMissionByInstID(each->ID);
    if (!mission || !mission->IsOpen()) continue;
    mission->Create(*each);
    mission->CheckMissionCanAction();
  }
}

// Updates the missions whose progress depends on the state of the tribe, such as its grade.
void MissionManager::CatchUp() {
  if (TribeCorrection::IsUnderWay() || !Common::CheckCurrentMyTribe()) return;
  for (const MissionInst* each : Records()) {
    MissionBase* mission = FindMissionByInstID(each->ID);
    if (!mission) continue;
    mission->CatchUp();
    if (mission->IsOpen()) mission->CheckMissionCanAction();
  }
}

// Updates the missions whose start date has come. Before this date, they counted no progress.
void MissionManager::StartMissionsWhosePeriodHasBegun() {
  for (const auto& [id, mission] : std::unordered_map(m_mission_db)) {  // a copy, as finished missions leave the map
    if (mission && mission->HasPeriodBegun()) mission->Create(*mission->MyInst);
  }
}

std::vector<MissionInst*> MissionManager::Records() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  std::vector<MissionInst*> records = tribe ? tribe->MissionInstList() : std::vector<MissionInst*>();
  StableSort(records, [](const MissionInst* a, const MissionInst* b) { return CompareMissionByID(*a, *b) < 0; });
  return records;
}

// --- the missions ---

namespace {

// Whether a mission and its record disagree on whether there is a reward to claim. That can happen when the server has
// sent a new record.
bool IsContradictedByRecord(const MissionBase& mission) {
  const bool is_achieved_in_record = mission.MyInst->MyStep() == MissionStep::Achieve;
  return mission.IsAnnouncedAsAchieved() != is_achieved_in_record;
}

}  // namespace

// Creates or updates the mission whose record the server has sent.
void MissionManager::OnGetMissionInstData(MissionInst& inst) {
  if (!Initialized || !inst.IsMine()) return;
  MissionBase* existing = FindMissionByInstID(inst.ID);
  if (!existing) return CreateIfNeeded(inst);
  if (!IsContradictedByRecord(*existing)) return;
  // Waits one frame, because the mission's progress may depend on other records, which come later in the same reply.
  After(0, [mission = Ref(*existing)] {
    if (mission && IsContradictedByRecord(*mission)) mission->Create(*mission->MyInst);
  });
}

// Creates the mission for a record. Does nothing for lessons, which exist only in battles, and for finished missions,
// except those for which AlwaysInMem returns true.
void MissionManager::CreateIfNeeded(MissionInst& inst) {
  const bool is_lesson = inst.MyData() && inst.MyData()->MyType() == MissionType::Battle;
  const bool is_over = inst.MyStep() == MissionStep::Finished && !inst.AlwaysInMem();
  if (!is_lesson && !is_over) CreateMission(inst);
}

MissionBase* MissionManager::CreateMission(MissionInst& inst) {
  MissionBase* mission = FindMissionByInstID(inst.ID) ? nullptr : MissionBase::CreateFor(inst, Object());
  if (!mission) return nullptr;
  m_mission_db[inst.ID] = mission;
  Missions& list = inst.ParentInstID > 0 ? m_missions_by_parent[inst.ParentInstID] : CurMissionList;
  list.push_back(mission);
  OnMissionCreate(*mission);
  return mission;
}

MissionBase* MissionManager::FindMissionByInstID(int inst_id) const {
  const auto found = m_mission_db.find(inst_id);
  return found == m_mission_db.end() ? nullptr : found->second.Get();
}

MissionManager::Missions MissionManager::GetMissionsByParent(int parent_inst_id) const {
  const auto found = m_missions_by_parent.find(parent_inst_id);
  Missions missions = found == m_missions_by_parent.end() ? Missions() : found->second;
  std::erase_if(missions, [](const Ref<MissionBase>& each) { return !each; });
  return missions;
}

bool MissionManager::IsListed(const MissionBase& mission) const {
  return std::ranges::find(CurMissionList, &mission, &Ref<MissionBase>::Get) != CurMissionList.end();
}

// Congratulates the player on the goal of a main mission. Waits until the server has confirmed the action with which he
// has reached it.
void MissionManager::OnMissionAchieved(MissionBase& mission) {
  if (mission.MyType() != MissionType::Main || !IsListed(mission)) return;
  Requests::OnceLocalChangeIsConfirmed([inst = mission.MyInst] { UIManager::ShowPopMainMissionAchieved(*inst); });
}

// Removes a finished mission from the list. Missions for which AlwaysInMem returns true stay there, except those of the
// type Daily.
void MissionManager::OnMissionFinished(MissionBase& mission) {
  const bool is_still_shown = mission.MyInst->AlwaysInMem() && mission.MyType() != MissionType::Daily;
  if (!is_still_shown && IsListed(mission)) Remove(mission);
}

void MissionManager::Remove(MissionBase& mission) {
  std::erase_if(CurMissionList, [&mission](const Ref<MissionBase>& each) { return each.Get() == &mission; });
  m_mission_db.erase(mission.MyInst->ID);
  OnMissionRemove(mission);
  mission.Object().Destroy();
}

// --- dialogs ---

// Adds a dialog to the queue of dialogs that the player still has to see.
bool MissionManager::ShowDialog(MissionBase& mission, int dialog_id) {
  if (dialog_id <= 0 || !mission.MyInst || mission.MyInst->MyStep() != MissionStep::None) return false;
  m_dialog_wait_queue.push_back({mission, dialog_id});
  if (m_dialog_wait_queue.size() == 1) WaitToCreateDialog();
  return true;
}

// Shows the first dialog of the queue. Waits during visits to other tribes, and while the curtain or a message like
// UIPopGetReward is shown.
void MissionManager::WaitToCreateDialog() {
  constexpr float Delay = 0.1f;
  After(Delay, [this] {
    const bool is_covered = UIFogBoard::HidesScene() || UIManager::Find<UIPopBase>();
    const bool can_show = !is_covered && Common::CheckCurrentMyTribe();
    if (!can_show) return WaitToCreateDialog();  // tries again later
    const int dialog_id = m_dialog_wait_queue.front().DialogID;
    UIGodDialog* dialog = Common::ShowGodDialog(dialog_id);
    if (!dialog) return OnFinishDialog(nullptr, dialog_id);  // continues as if the player had read it
    ListenOnce(dialog->OnDialogFinish, [this](UIGodDialog& owner, int id) { OnFinishDialog(&owner, id); });
  });
}

// The player has read a dialog, or it could not be shown: the mission continues, and the next dialog of the queue is
// shown.
void MissionManager::OnFinishDialog(UIGodDialog* owner, int dialog_id) {
  if (const Ref<MissionBase> mission = m_dialog_wait_queue.front().TheMission) {
    mission->OnFinishDialog(owner, dialog_id);
    OnMissionDialogFinish(*mission);
  }
  m_dialog_wait_queue.pop_front();
  if (!m_dialog_wait_queue.empty()) WaitToCreateDialog();
}

// --- guiding an idle player ---

// If a new player has done nothing for some seconds, shows him what to do next. While the menu of a building is open,
// he gets more time, to read it.
void MissionManager::Step(float seconds) {
  constexpr float Patience = 5, PatienceWithMenu = 12;  // seconds
  m_idle_seconds = IsPlayerIdle() ? m_idle_seconds + seconds : 0;
  if (m_idle_seconds < (UIManager::CurBuildingPopMenu() ? PatienceWithMenu : Patience)) return;
  m_idle_seconds = 0;
  GuideToNextGoal();
}

// Returns false while the player is busy, for example with a panel. The menu of a building does not count as busy.
bool MissionManager::IsPlayerIdle() const {
  const UIHelpIndicator* hand = Common::CurIndicator();
  const bool has_hand = hand && (hand->IsSeen() || hand->IsScrolledAway());
  const bool is_busy =
      Touches::Count() > 0 || Opened::IsAnythingShown(UIManager::CurBuildingPopMenu()) || Common::IsStoryTipShown;
  return !has_hand && !is_busy && !UIFogBoard::HidesScene() && m_dialog_wait_queue.empty() &&
         Common::CheckCurrentMyTribe();
}

// Guides a new player to the present mission of the tutorial. If this mission is still locked because he has not won
// the first battle, that battle starts again.
void MissionManager::GuideToNextGoal() {
  const TribeInst& tribe = *AccountInfo::MyTribe();
  const bool is_new_player = tribe.Grade <= UIHelpIndicator::LastGuidedGrade;
  if (!is_new_player) return;
  const auto goal = std::ranges::find_if(CurMissionList, [](const Ref<MissionBase>& each) {
    const bool is_in_tutorial = each && each->MyData()->IsNewbieAce();
    return is_in_tutorial && each->MyInst->CurStepValue <= MissionStep::Achieve;  // the reward is not claimed yet
  });
  if (goal == CurMissionList.end()) return;
  MissionBase& mission = **goal;
  const bool can_begin = mission.CheckValid(/*show_warning=*/false);
  const bool needs_first_battle = !can_begin && !CommonNetwork::HasWonFirstBattle(tribe);
  if (needs_first_battle) {
    BattleInfo::Instance().BeginTask(CommonManager::FirstTaskProtoID);
  } else {
    mission.GuideAgain();
  }
}

// --- orderings ---

namespace {

template <class Value>
int Ascending(const Value& a, const Value& b) {
  return a < b ? -1 : b < a ? 1 : 0;
}

// The mission with the latest change comes first. Compares whole seconds only, because for the same player action the
// client and the server store slightly different times.
int LatestFirst(const MissionBase& a, const MissionBase& b) {
  constexpr double SecondsOfADay = 86400;
  const auto second = [](const MissionBase& each) {
    return std::llround(each.MyInst->LastUpdateTimeOA * SecondsOfADay);
  };
  return second(a) != second(b) ? Ascending(second(b), second(a)) : MissionManager::CompareMissionByID(a, b);
}

// Compares two missions for sorting: those with a reward to claim come first. If neither has a reward, returns nothing.
std::optional<int> AchievedFirst(const MissionBase& a, const MissionBase& b) {
  const bool is_a_achieved = a.MyInst->MyStep() == MissionStep::Achieve;
  const bool is_b_achieved = b.MyInst->MyStep() == MissionStep::Achieve;
  if (!is_a_achieved && !is_b_achieved) return std::nullopt;
  return is_a_achieved && is_b_achieved ? LatestFirst(a, b) : Ascending(is_b_achieved, is_a_achieved);
}

}  // namespace

int MissionManager::CompareMissionByID(const MissionInst& a, const MissionInst& b) {
  return Ascending(a.ProtoID, b.ProtoID);
}

int MissionManager::CompareMissionByID(const MissionBase& a, const MissionBase& b) {
  return CompareMissionByID(*a.MyInst, *b.MyInst);
}

int MissionManager::CompareItemByCanAction(const MissionBase& a, const MissionBase& b) {
  return a.CanAction != b.CanAction ? Ascending(b.CanAction, a.CanAction) : CompareMissionByID(a, b);
}

// Missions that the player has not started yet come first.
int MissionManager::CompareItemByNew(const MissionBase& a, const MissionBase& b) {
  const auto is_new = [](const MissionBase& mission) {
    return mission.MyInst->MyStep() == MissionStep::None && mission.MyInst->FinishCount == 0;
  };
  return is_new(a) != is_new(b) ? Ascending(is_new(b), is_new(a)) : CompareItemByCanAction(a, b);
}

// Puts the missions of the tutorial first.
int MissionManager::CompareItemByNewbie(const MissionBase& a, const MissionBase& b) {
  if (a.MyData()->IsNewbieAce()) return a.MyType() == b.MyType() ? LatestFirst(a, b) : -1;
  if (b.MyData()->IsNewbieAce()) return 1;
  return b.MyType() == MissionType::Daily ? 0 : CompareItemByNew(a, b);
}

int MissionManager::CompareItemByAchieve(const MissionBase& a, const MissionBase& b) {
  return AchievedFirst(a, b).value_or(CompareItemByCanAction(a, b));
}

int MissionManager::CompareAceItemByAchieve(const MissionBase& a, const MissionBase& b) {
  return AchievedFirst(a, b).value_or(CompareItemByNewbie(a, b));
}
