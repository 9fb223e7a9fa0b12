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

constexpr float ShortestDelay = 0.5f, LongestDelay = 60;  // seconds; it grows while a server goes on refusing

// By themselves, and anew with each tribe that comes.
bool IsAskedByGoals(NetProtocol id) {
  return id == NetProtocol::EVENT_MGS_ADD_MISSIONINST_FINISHCOUNT || id == NetProtocol::EVENT_MGS_GET_MISSIONINSTREWARD;
}

// A battle belongs to the tribe that has attacked.
bool ComesWithTribe(const BaseInst& record) {
  const auto* combat = dynamic_cast<const CombatInst*>(&record);
  return record.IsMine() || (combat && combat->TargetTribeInstID == AccountInfo::TribeInstID);
}

void Tell(const Requests::Failure& failure) {
  if (!failure.IsAnswered) return Warn("NoAnswerFromServer");
  Warn(failure.Code.Name().empty() ? "RefusedByServer" : failure.Code.Name());
}

}  // namespace

void TribeCorrection::Created() {
  s_is_under_way = Requests::HasFailedHarvest = false;  // with a new run
  Requests::IsCorrecting = IsUnderWay;
  Listen(Requests::OnBlockedWhileVisiting, [] {
    if (Touches::IsByPlayer()) Warn("OnlyAtHome");
  });
  ListenToFailures();
  // What a server tells may not know yet of what the model has booked, and has overwritten it. For a stack, its next
  // count makes up for that.
  Listen(RecordEvents::OnOverwritten, [this](const BaseInst& record) {
    const RecordKind kind = record.Kind();
    if (kind != RecordKind::StorageInst && ComesWithTribe(record) && Requests::HasUnconfirmedChangesOf(kind)) Correct();
  });
  Listen(RecordEvents::OnGetTribeInstData, [this](const TribeInst& tribe, bool is_whole) {
    if (!tribe.IsMine()) return;
    if (Requests::HasUnconfirmedChanges()) return Correct();
    if (is_whole && Requests::HasUnconfirmedOrQueuedChanges())
      CorrectLessAndLess();  // by goals that it has brought, perhaps
  });
  const auto on_news = [this] {
    if (Requests::HasUnconfirmedChanges()) Correct();
  };
  Listen(ReplyEvents::OnGetBalance, on_news);
  Listen(BuildingMessages::OnRefreshMarketData, on_news);  // what was bought meanwhile is no longer for sale
  // What was done at midnight may count for another day there.
  Listen(CommonManager::OnNewDay, [this] {
    if (AccountInfo::MyTribe()) Correct();
  });
  Listen(CommonNetwork::OnReturnToLogin, [this] {
    m_next_fetch.Cancel();
    m_end_of_pause.Cancel();
    m_delay = m_pause = 0;
    m_last_deed.reset();
    s_is_under_way = Requests::HasFailedHarvest = false;  // the next login brings the tribe as it is
  });
}

void TribeCorrection::ListenToFailures() {
  Listen(Requests::OnRequestConfirmed, [this](NetProtocol id) {
    if (IsAskedByGoals(id)) m_pause = 0;
  });
  Listen(Requests::OnRequestFailed, [this](NetProtocol id, const Requests::Failure& failure) {
    if (CommonNetwork::Instance->CurConnectState() != CommonNetwork::ConnectState::ConnectToGame) return;
    Requests::HasFailedHarvest |= id == NetProtocol::EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE;
    if (failure.IsByPlayer && !failure.WasReported && !failure.ChangesNothing) {
      After(0, [failure, failed_in = Engine::FrameNumber()] {  // unless a screen has words of its own for it
        if (CommonNetwork::Instance->LastWarningFrame() < failed_in) Tell(failure);
      });
    }
    const bool may_differ = !failure.ChangesNothing && (failure.HasLocalChange || !failure.IsAnswered);
    const bool is_look_up = id == NetProtocol::EVENT_MGS_GET_TRIBE_BY_TRIBEID;  // and no deed that a panel stands for
    if (failure.IsByPlayer && may_differ && !is_look_up) m_last_deed = std::max(m_last_deed.value_or(0), failure.Frame);
    if (IsAskedByGoals(id) && !failure.IsByPlayer && !s_is_under_way) return CorrectLessAndLess();
    if (may_differ || s_is_under_way) Correct();  // it may be the tribe that was refused
  });
}

void TribeCorrection::Correct() {
  s_is_under_way = true;
  if (m_next_fetch.IsPending()) return;
  m_delay = std::clamp(m_delay * 2, ShortestDelay, LongestDelay);
  m_next_fetch = After(m_delay, &TribeCorrection::Fetch);
}

// A server that refuses what goals ask for will do so again once the tribe has come, and would be asked for ever.
void TribeCorrection::CorrectLessAndLess() {
  if (m_end_of_pause.IsPending()) return;
  const float pause = std::exchange(m_pause, std::clamp(m_pause * 2, ShortestDelay, LongestDelay));
  if (pause == 0) return Correct();
  m_end_of_pause = After(pause, &TribeCorrection::Correct);
}

void TribeCorrection::Fetch() {
  if (m_fetch) return;
  if (!Requests::GameLink.IsConnected() || Requests::IsInBattle()) return FetchLater();
  m_fetch = TribeMessages::SubmitGetTribeByID(AccountInfo::TribeInstID, true);
  m_fetch.OnConfirmed([self = Ref<TribeCorrection>(this)] {
    if (self) self->OnFetched();
  });
  m_fetch.OnOutdated([self = Ref<TribeCorrection>(this)] {
    if (self) self->FetchLater();
  });
}

void TribeCorrection::FetchLater() { m_next_fetch = After(ShortestDelay, &TribeCorrection::Fetch); }

void TribeCorrection::OnFetched() {
  s_is_under_way = Requests::HasFailedHarvest = false;
  m_delay = 0;
  const std::optional<long> last_deed = std::exchange(m_last_deed, std::nullopt);
  if (!last_deed) return;
  UIManager::CloseUIsOf(*last_deed);
  OnCorrected(*last_deed);
}
