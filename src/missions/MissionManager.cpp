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

void MissionManager::Created() {
  Instance = this;
  NetworkDispatcher::AreMissionsCounting = [] {
    return Instance && Instance->Initialized && Common::CheckCurrentMyTribe();
  };
  Listen(MissionBase::OnMissionAchieved, &MissionManager::OnMissionAchieved);
  Listen(MissionBase::OnMissionFinished, &MissionManager::OnMissionFinished);
  Listen(CommonManager::OnNewDay, &MissionManager::OnNewDay);
  Listen(HomeManager::OnHomeLoadTribeFinish, [this] {
    Common::CheckCurrentMyTribe() ? CountAnew() : Common::CloseUIPointer();  // on a visit nothing counts
  });
}

void MissionManager::Start() {
  Listen(RecordEvents::OnGetMissionInstData, &MissionManager::OnGetMissionInstData);
  Listen(RecordEvents::OnGetTribeInstData, [this](TribeInst& tribe, bool is_full) {
    // One that does not know yet of all that was done is followed by another.
    if (is_full && tribe.IsMine() && !Requests::HasUnconfirmedOrQueuedChanges()) CountAnew();
  });
  Listen(Requests::OnModelChanged, &MissionManager::CatchUp);
  for (MissionInst* each : Records()) TakeRecord(*each);
  Initialized = true;
  OnMissionInitialized();
  Every(1, &MissionManager::BeginThoseWhoseTimeHasCome);
}

// The daily missions live again, also those whose end came yesterday.
void MissionManager::OnNewDay() {
  if (!Initialized) return;
  for (MissionInst* each : Records()) {
    if (!each->IsDaily()) continue;
    if (MissionBase* of_yesterday = FindMissionByInstID(each->ID)) Remove(*of_yesterday);
    TakeRecord(*each);
  }
  OnMissionInitialized();
}

// What has happened meanwhile raised no event here.
void MissionManager::CountAnew() {
  for (MissionInst* each : Records()) {
    MissionBase* live = FindMissionByInstID(each->ID);
    if (!live || !live->IsOpen()) continue;
    live->Create(*each);
    live->CheckMissionCanAction();
  }
}

// Whatever has brought the tribe further. What a server has refused may still be in the model until that is put right.
void MissionManager::CatchUp() {
  if (TribeCorrection::IsUnderWay() || !Common::CheckCurrentMyTribe()) return;
  for (const MissionInst* each : Records()) {
    MissionBase* live = FindMissionByInstID(each->ID);
    if (!live) continue;
    live->CatchUp();
    if (live->IsOpen()) live->CheckMissionCanAction();
  }
}

void MissionManager::BeginThoseWhoseTimeHasCome() {
  for (const auto& [id, live] : std::unordered_map(m_mission_db)) {
    if (live && live->HasItsTimeCome()) live->Create(*live->MyInst);
  }
}

std::vector<MissionInst*> MissionManager::Records() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  std::vector<MissionInst*> records = tribe ? tribe->MissionInstList() : std::vector<MissionInst*>();
  StableSort(records, [](const MissionInst* a, const MissionInst* b) { return CompareMissionByID(*a, *b) < 0; });
  return records;
}

// --- the missions ---

// Where the server says otherwise than the live mission has told, that one begins anew.
void MissionManager::OnGetMissionInstData(MissionInst& inst) {
  if (!Initialized || !inst.IsMine()) return;
  MissionBase* live = FindMissionByInstID(inst.ID);
  if (!live) return TakeRecord(inst);
  const auto tells_otherwise = [mission = Ref(*live)] {
    return mission && mission->IsToldAchieved() != (mission->MyInst->MyStep() == MissionStep::Achieve);
  };
  if (!tells_otherwise()) return;
  After(0, [live, tells_otherwise] {  // the rest of the tribe, which it counts, may only be read after it
    if (tells_otherwise()) live->Create(*live->MyInst);
  });
}

void MissionManager::TakeRecord(MissionInst& inst) {
  const bool is_lesson = inst.MyData() && inst.MyData()->MyType() == MissionType::Battle;
  if (!is_lesson && (inst.MyStep() != MissionStep::Finished || inst.AlwaysInMem())) CreateMission(inst);
}

MissionBase* MissionManager::CreateMission(MissionInst& inst) {
  MissionBase* mission = FindMissionByInstID(inst.ID) ? nullptr : MissionBase::CreateFor(inst, Object());
  if (!mission) return nullptr;
  m_mission_db[inst.ID] = mission;
  (inst.ParentInstID > 0 ? m_missions_by_parent[inst.ParentInstID] : CurMissionList).push_back(mission);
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

void MissionManager::OnMissionAchieved(MissionBase& mission) {
  if (mission.MyType() != MissionType::Main || !IsListed(mission)) return;
  Requests::OnceLocalChangeIsConfirmed([inst = mission.MyInst] { UIManager::ShowPopMainMissionAchieved(*inst); });
}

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

bool MissionManager::ShowDialog(MissionBase& mission, int dialog_id) {
  if (dialog_id <= 0 || !mission.MyInst || mission.MyInst->MyStep() != MissionStep::None) return false;
  m_dialog_wait_queue.push_back({mission, dialog_id});
  if (m_dialog_wait_queue.size() == 1) WaitToCreateDialog();
  return true;
}

void MissionManager::WaitToCreateDialog() {
  After(0.1f, [this] {
    const bool is_covered = UIFogBoard::HidesScene() || UIManager::Find<UIPopBase>();
    if (is_covered || !Common::CheckCurrentMyTribe()) return WaitToCreateDialog();
    const int dialog_id = m_dialog_wait_queue.front().DialogID;
    UIGodDialog* dialog = Common::ShowGodDialog(dialog_id);
    if (!dialog) return OnFinishDialog(nullptr, dialog_id);
    ListenOnce(dialog->OnDialogFinish, [this](UIGodDialog& owner, int id) { OnFinishDialog(&owner, id); });
  });
}

void MissionManager::OnFinishDialog(UIGodDialog* owner, int dialog_id) {
  if (const Ref<MissionBase> mission = m_dialog_wait_queue.front().TheMission) {
    mission->OnFinishDialog(owner, dialog_id);
    OnMissionDialogFinish(*mission);
  }
  m_dialog_wait_queue.pop_front();
  if (!m_dialog_wait_queue.empty()) WaitToCreateDialog();
}

// --- the lost hand ---

void MissionManager::Step(float seconds) {
  constexpr float Patience = 5, PatienceWithMenu = 12;  // seconds; he may be reading the menu, and it closes then
  m_time_alone = IsLeftAlone() ? m_time_alone + seconds : 0;
  if (m_time_alone < (UIManager::CurBuildingPopMenu() ? PatienceWithMenu : Patience)) return;
  m_time_alone = 0;
  LeadOn();
}

// Neither a hand nor anything else is there to occupy the player. A building's menu stays until he taps elsewhere.
bool MissionManager::IsLeftAlone() const {
  const UIHelpIndicator* hand = Common::CurIndicator();
  const bool has_hand = hand && (hand->IsSeen() || hand->IsScrolledAway());
  const bool is_busy =
      Touches::Count() > 0 || Opened::IsAnythingShown(UIManager::CurBuildingPopMenu()) || Common::IsStoryTipShown;
  return !has_hand && !is_busy && !UIFogBoard::HidesScene() && m_dialog_wait_queue.empty() &&
         Common::CheckCurrentMyTribe();
}

void MissionManager::LeadOn() {
  if (AccountInfo::MyTribe()->Grade > UIHelpIndicator::LastGuidedGrade) return;
  const auto goal = std::ranges::find_if(CurMissionList, [](const Ref<MissionBase>& each) {
    return each && each->MyData()->IsNewbieAce() && each->MyInst->CurStepValue <= MissionStep::Achieve;
  });
  if (goal == CurMissionList.end()) return;
  const bool is_barred = !(*goal)->CheckValid(false);
  if (!is_barred || CommonNetwork::HasWonFirstBattle(*AccountInfo::MyTribe())) return (*goal)->ShowWayAgain();
  BattleInfo::Instance().BeginTask(CommonManager::FirstTaskProtoID);
}

// --- orderings ---

namespace {

template <class Value>
int Ascending(const Value& a, const Value& b) {
  return a < b ? -1 : b < a ? 1 : 0;
}

// To the second, as the server dates the same deed some milliseconds later.
int LaterFirst(const MissionBase& a, const MissionBase& b) {
  constexpr double SecondsOfADay = 86400;
  const auto second = [](const MissionBase& each) {
    return std::llround(each.MyInst->LastUpdateTimeOA * SecondsOfADay);
  };
  return second(a) != second(b) ? Ascending(second(b), second(a)) : MissionManager::CompareMissionByID(a, b);
}

// Nothing where neither has a reward waiting.
std::optional<int> AchievedFirst(const MissionBase& a, const MissionBase& b) {
  const bool has_a = a.MyInst->MyStep() == MissionStep::Achieve, has_b = b.MyInst->MyStep() == MissionStep::Achieve;
  if (!has_a && !has_b) return std::nullopt;
  return has_a && has_b ? LaterFirst(a, b) : Ascending(has_b, has_a);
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

int MissionManager::CompareItemByNew(const MissionBase& a, const MissionBase& b) {
  const auto is_new = [](const MissionBase& mission) {
    return mission.MyInst->MyStep() == MissionStep::None && mission.MyInst->FinishCount == 0;
  };
  return is_new(a) != is_new(b) ? Ascending(is_new(b), is_new(a)) : CompareItemByCanAction(a, b);
}

int MissionManager::CompareItemByNewbie(const MissionBase& a, const MissionBase& b) {
  if (a.MyData()->IsNewbieAce()) return a.MyType() == b.MyType() ? LaterFirst(a, b) : -1;
  if (b.MyData()->IsNewbieAce()) return 1;
  return b.MyType() == MissionType::Daily ? 0 : CompareItemByNew(a, b);
}

int MissionManager::CompareItemByAchieve(const MissionBase& a, const MissionBase& b) {
  return AchievedFirst(a, b).value_or(CompareItemByCanAction(a, b));
}

int MissionManager::CompareAceItemByAchieve(const MissionBase& a, const MissionBase& b) {
  return AchievedFirst(a, b).value_or(CompareItemByNewbie(a, b));
}
