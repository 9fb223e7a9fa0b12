#include "app/network/TribeCorrection.h"

#include "app/network/CommonNetwork.h"
#include "app/panels/UIManager.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/base/RecordKind.h"
#include "model/tasks/CombatInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/messages/ReplyEvents.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/scene/Engine.h"
#include "platform/ui/touch/Touches.h"

COMPONENT(TribeCorrection)

namespace {

constexpr float ShortestDelay = 0.5f, LongestDelay = 60;  // seconds

// Whether missions can send this request by themselves: to report progress, or to claim a reward.
bool IsSentByMissions(NetProtocol id) {
  return id == NetProtocol::EVENT_MGS_ADD_MISSIONINST_FINISHCOUNT || id == NetProtocol::EVENT_MGS_GET_MISSIONINSTREWARD;
}

// True for records of the player's own tribe, and for records of attacks on it.
bool ConcernsOwnTribe(const BaseInst& record) {
  const auto* combat = dynamic_cast<const CombatInst*>(&record);
  return record.IsMine() || (combat && combat->TargetTribeInstID == AccountInfo::TribeInstID);
}

void ShowReason(const Requests::Failure& failure) {
  if (!failure.IsAnswered) return Warn("NoAnswerFromServer");
  Warn(failure.Code.Name().empty() ? "RefusedByServer" : failure.Code.Name());
}

}  // namespace

// Listens to the events after which the client's records may differ from the server's. Correct() then starts a
// correction, which requests the whole tribe from the server.
void TribeCorrection::Created() {
  Reset();
  Requests::IsCorrecting = IsUnderWay;  // a function, which the network code calls
  // A request was blocked, because it is only allowed while the screen shows the player's own tribe. If he has caused
  // the request, he gets a warning.
  Listen(Requests::OnBlockedWhileVisiting, [] {
    if (Touches::IsByPlayer()) Warn("OnlyAtHome");
  });
  // Once a request of a mission succeeds, the delay of CorrectWithBackoff starts at 0 again.
  Listen(Requests::OnRequestConfirmed, [this](NetProtocol id) {
    if (IsSentByMissions(id)) m_backoff = 0;
  });
  Listen(Requests::OnRequestFailed, &TribeCorrection::OnRequestFailed);
  Listen(RecordEvents::OnOverwritten, &TribeCorrection::OnOverwritten);
  Listen(RecordEvents::OnGetTribeInstData, &TribeCorrection::OnGetTribeInstData);
  // These replies may overwrite local changes that the server has not confirmed yet.
  Listen(ReplyEvents::OnGetBalance, &TribeCorrection::CorrectIfUnconfirmed);
  Listen(BuildingMessages::OnRefreshMarketData, &TribeCorrection::CorrectIfUnconfirmed);
  // Around midnight, client and server may have counted an action for different days.
  Listen(CommonManager::OnNewDay, [this] {
    if (AccountInfo::MyTribe()) Correct();
  });
  Listen(CommonNetwork::OnReturnToLogin, &TribeCorrection::Reset);
}

void TribeCorrection::Reset() {
  m_next_fetch.Cancel();
  m_backoff_end.Cancel();
  m_delay = m_backoff = 0;
  m_refused_in_frame.reset();
  s_is_correcting = Requests::HasFailedHarvest = false;
}

// Tells the player why his request has failed. Fetches the tribe again if the client's records may be wrong now.
void TribeCorrection::OnRequestFailed(NetProtocol id, const Requests::Failure& failure) {
  const bool is_in_game = CommonNetwork::Instance->CurConnectState() == CommonNetwork::ConnectState::ConnectToGame;
  if (!is_in_game) return;
  if (id == NetProtocol::EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE) Requests::HasFailedHarvest = true;
  const bool needs_warning = failure.IsByPlayer && !failure.WasReported && !failure.MayFailSilently;
  if (needs_warning) ShowReasonLater(failure);

  const bool may_records_be_wrong = !failure.MayFailSilently && (failure.HasLocalChange || !failure.IsAnswered);
  const bool only_reads = id == NetProtocol::EVENT_MGS_GET_TRIBE_BY_TRIBEID;
  // Panels that were open when the player acted may show wrong values, so OnFetched will close them.
  const bool may_panels_be_wrong = failure.IsByPlayer && may_records_be_wrong && !only_reads;
  if (may_panels_be_wrong) m_refused_in_frame = std::max(m_refused_in_frame.value_or(0), failure.Frame);

  // A mission may repeat its failed request after each fetch of the tribe. CorrectWithBackoff slows that down.
  const bool is_by_mission = IsSentByMissions(id) && !failure.IsByPlayer;
  if (is_by_mission && !s_is_correcting) return CorrectWithBackoff();
  // While the tribe is being fetched again (s_is_correcting), the failed request may be the one that fetches it.
  if (may_records_be_wrong || s_is_correcting) Correct();
}

// On the next frame, shows why the request has failed, unless a screen has shown a warning of its own by then.
void TribeCorrection::ShowReasonLater(const Requests::Failure& failure) {
  After(0, [failure, failed_in = Engine::FrameNumber()] {
    const bool has_other_warning = CommonNetwork::Instance->LastWarningFrame() >= failed_in;
    if (!has_other_warning) ShowReason(failure);
  });
}

// The server has sent this record. Fetches the tribe again if that may have undone the client's latest changes.
void TribeCorrection::OnOverwritten(const BaseInst& record) {
  const RecordKind kind = record.Kind();
  // A wrong amount of goods needs no correction, because the next amount that the server sends replaces it.
  if (kind == RecordKind::StorageInst || !ConcernsOwnTribe(record)) return;
  if (Requests::HasUnconfirmedChangesOf(kind)) Correct();
}

// The client has received the player's tribe. If the server did not know of all local changes yet, the tribe has to be
// fetched again.
void TribeCorrection::OnGetTribeInstData(const TribeInst& tribe, bool is_whole) {
  if (!tribe.IsMine()) return;
  if (Requests::HasUnconfirmedChanges()) return Correct();
  // The received tribe may lack progress that missions have not reported yet, so it is fetched again.
  if (is_whole && Requests::HasUnconfirmedOrQueuedChanges()) CorrectWithBackoff();
}

void TribeCorrection::CorrectIfUnconfirmed() {
  if (Requests::HasUnconfirmedChanges()) Correct();
}

// Starts a correction: requests the whole tribe from the server after a delay. The delay doubles each time, up to a
// minute, until the tribe has arrived.
void TribeCorrection::Correct() {
  s_is_correcting = true;
  if (m_next_fetch.IsPending()) return;
  m_delay = std::clamp(m_delay * 2, ShortestDelay, LongestDelay);
  m_next_fetch = After(m_delay, &TribeCorrection::Fetch);
}

// Calls Correct after a delay that grows up to a minute. This slows down missions that repeat a failed request each
// time the tribe has been fetched.
void TribeCorrection::CorrectWithBackoff() {
  if (m_backoff_end.IsPending()) return;
  const float pause = m_backoff;
  m_backoff = std::clamp(m_backoff * 2, ShortestDelay, LongestDelay);  // for the next time
  if (pause == 0) return Correct();
  m_backoff_end = After(pause, &TribeCorrection::Correct);
}

// Requests all data of the player's tribe, because the client's records may be wrong. During a battle or without a
// connection, tries again later.
void TribeCorrection::Fetch() {
  if (m_fetch) return;  // a request is pending
  const bool can_fetch = Requests::GameLink.IsConnected() && !Requests::IsInBattle();
  if (!can_fetch) return RetryFetch();
  m_fetch = TribeMessages::SubmitGetTribeByID(AccountInfo::TribeInstID, /*totaldatas=*/true);
  m_fetch.OnConfirmed([self = Ref<TribeCorrection>(this)] {
    if (self) self->OnFetched();
  });
  // A reply that may lack the client's latest changes is ignored. The client then requests the tribe again.
  m_fetch.OnOutdated([self = Ref<TribeCorrection>(this)] {
    if (self) self->RetryFetch();
  });
}

void TribeCorrection::RetryFetch() { m_next_fetch = After(ShortestDelay, &TribeCorrection::Fetch); }

// The server has sent the whole tribe again, and the client has updated its records. Closes the panels that may still
// show wrong values.
void TribeCorrection::OnFetched() {
  s_is_correcting = Requests::HasFailedHarvest = false;
  m_delay = 0;
  const std::optional<long> refused_in_frame = std::exchange(m_refused_in_frame, std::nullopt);
  if (!refused_in_frame) return;
  UIManager::CloseUIsOf(*refused_in_frame);
  OnCorrected(*refused_in_frame);
}
