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

// True for the requests that missions can send without an action of the player. They may repeat such a request each
// time the client receives the data of the player's tribe.
bool IsSentByMissions(NetProtocol id) {
  return id == NetProtocol::EVENT_MGS_ADD_MISSIONINST_FINISHCOUNT || id == NetProtocol::EVENT_MGS_GET_MISSIONINSTREWARD;
}

// True for the player's own records and for attacks on him. The server sends most of these together with his tribe.
bool ComesWithTribe(const BaseInst& record) {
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
  // CorrectWithBackoff slows down missions whose requests fail. After a success, its delays start at 0 again.
  Listen(Requests::OnRequestConfirmed, [this](NetProtocol id) {
    if (IsSentByMissions(id)) m_backoff = 0;
  });
  Listen(Requests::OnRequestFailed, &TribeCorrection::OnRequestFailed);
  Listen(RecordEvents::OnOverwritten, &TribeCorrection::OnOverwritten);
  Listen(RecordEvents::OnGetTribeInstData, &TribeCorrection::OnGetTribeInstData);
  // If the server has not confirmed all changes yet, these replies may overwrite them. Then the client has to fetch the
  // tribe again.
  Listen(ReplyEvents::OnGetBalance, &TribeCorrection::CorrectIfUnconfirmed);
  Listen(BuildingMessages::OnRefreshMarketData, &TribeCorrection::CorrectIfUnconfirmed);
  // Around midnight, client and server may have counted an action for different days.
  Listen(CommonManager::OnNewDay, [this] {
    if (AccountInfo::MyTribe()) Correct();
  });
  // Ends a correction that is still running, because the client requests the tribe after the next login anyway.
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
  // Tells UndoRefusedGain that missions must not count the goods that the player has failed to gather.
  if (id == NetProtocol::EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE) Requests::HasFailedHarvest = true;
  const bool needs_warning = failure.IsByPlayer && !failure.WasReported && !failure.MayFailSilently;
  if (needs_warning) ShowReasonLater(failure);

  // True if the server has refused a change that the client had already made, or if it has not answered.
  const bool may_records_be_wrong = !failure.MayFailSilently && (failure.HasLocalChange || !failure.IsAnswered);
  const bool only_reads = id == NetProtocol::EVENT_MGS_GET_TRIBE_BY_TRIBEID;
  // Panels that were open when the player acted may show wrong values, so OnFetched will close them.
  const bool may_panels_be_wrong = failure.IsByPlayer && may_records_be_wrong && !only_reads;
  if (may_panels_be_wrong) m_refused_in_frame = std::max(m_refused_in_frame.value_or(0), failure.Frame);

  // A mission may repeat its failed request as soon as the tribe has been fetched. So the client waits longer each time
  // before it fetches the tribe.
  const bool is_by_mission = IsSentByMissions(id) && !failure.IsByPlayer;
  if (is_by_mission && !s_is_correcting) return CorrectWithBackoff();
  // If s_is_correcting is true, the failed request may be the one that should fetch the tribe. Correct() repeats it.
  if (may_records_be_wrong || s_is_correcting) Correct();
}

// On the next frame, shows why the request has failed, unless a screen has shown a warning of its own by then.
void TribeCorrection::ShowReasonLater(const Requests::Failure& failure) {
  After(0, [failure, failed_in = Engine::FrameNumber()] {
    const bool has_other_warning = CommonNetwork::Instance->LastWarningFrame() >= failed_in;
    if (!has_other_warning) ShowReason(failure);
  });
}

// Fetches the tribe again if a record from the server may have overwritten changes that the server did not know yet.
void TribeCorrection::OnOverwritten(const BaseInst& record) {
  const RecordKind kind = record.Kind();
  // A wrong amount of goods needs no correction, because the next amount that the server sends replaces it.
  if (kind == RecordKind::StorageInst || !ComesWithTribe(record)) return;
  if (Requests::HasUnconfirmedChangesOf(kind)) Correct();
}

// The client has received the player's tribe. If the server did not know of all local changes yet, the tribe has to be
// fetched again.
void TribeCorrection::OnGetTribeInstData(const TribeInst& tribe, bool is_whole) {
  if (!tribe.IsMine()) return;
  if (Requests::HasUnconfirmedChanges()) return Correct();
  // If the client still has to send the progress of missions, the received tribe is outdated, and is fetched again
  // later.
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

// Does the same as Correct, but with growing pauses, because missions may repeat a failed request after each
// correction.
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
