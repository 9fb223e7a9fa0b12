#include "ui/common/TribeFetch.h"

#include <utility>

#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"

void TribeFetch::Fetch(std::vector<int> tribe_inst_ids, std::function<void()> then) {
  Fetch(std::move(tribe_inst_ids), std::move(then), Options());
}

bool TribeFetch::IsWholeAndFresh(int tribe_inst_id) {
  const TribeInst* known = TribeInfo::GetInst(tribe_inst_id);
  return known && known->TotalDatas && CommonManager::CompareDateTime(known->LastGetDataTime) < FreshFor;
}

void TribeFetch::FetchWhole(std::vector<int> tribe_inst_ids, std::function<void()> then) {
  std::erase_if(tribe_inst_ids, IsWholeAndFresh);
  Fetch(std::move(tribe_inst_ids), std::move(then), {.WithAllRecords = true});
}

void TribeFetch::FetchWholeIfPossible(std::vector<int> tribe_inst_ids, std::function<void()> then) {
  std::erase_if(tribe_inst_ids, IsWholeAndFresh);
  Fetch(std::move(tribe_inst_ids), std::move(then), {.WithAllRecords = true, .NeedsAll = false});
}

// Requests each tribe, and calls `then` when all of them have arrived. If the server does not send one of them, the
// option NeedsAll decides whether `then` is still called.
void TribeFetch::Fetch(std::vector<int> tribe_inst_ids, std::function<void()> then, Options options) {
  StopListening();
  m_then = nullptr;
  // Gives up if there is no connection to the game server. `then` is never called in this case.
  if (!tribe_inst_ids.empty() && !CanSend(Guard::Game)) return;
  m_pending.clear();
  m_then = std::move(then);
  m_options = options;
  Listen(RecordEvents::OnGetTribeInstData, &TribeFetch::OnTribeArrived);
  Listen(Requests::OnRequestFailed, &TribeFetch::OnRequestEnded);
  Listen(Requests::OnRequestConfirmed, &TribeFetch::OnRequestEnded);
  for (const int id : tribe_inst_ids) m_pending[id] = TribeMessages::SubmitGetTribeByID(id, options.WithAllRecords);
  FinishIfComplete();
}

// Stops waiting for the tribe, unless more of its records are still to come.
void TribeFetch::OnTribeArrived(const TribeInst& tribe, bool is_whole) {
  const auto waiting = m_pending.find(tribe.ID);
  if (waiting == m_pending.end()) return;
  const PendingRequest& request = waiting->second;
  const bool is_requested_reply = !request;  // a PendingRequest becomes false when its reply arrives
  if (is_whole || !m_options.WithAllRecords || is_requested_reply) m_pending.erase(waiting);
  FinishIfComplete();
}

// Stops waiting for tribes whose request has ended without the tribe's data.
void TribeFetch::OnRequestEnded(NetProtocol ended) {
  if (ended != NetProtocol::EVENT_MGS_GET_TRIBE_BY_TRIBEID) return;
  const auto given_up = std::erase_if(m_pending, [](const auto& waiting) {
    const PendingRequest& request = waiting.second;
    return !request;
  });
  if (given_up > 0 && m_options.NeedsAll) m_then = nullptr;
  FinishIfComplete();
}

void TribeFetch::FetchMissing(std::vector<int> tribe_inst_ids, std::function<void()> then) {
  std::erase_if(tribe_inst_ids, [](int id) { return TribeInfo::GetInst(id) != nullptr; });
  Fetch(std::move(tribe_inst_ids), std::move(then));
}

void TribeFetch::FinishIfComplete() {
  if (!m_pending.empty() || !m_then) return;
  const std::function<void()> then = std::exchange(m_then, nullptr);  // `then` may start another fetch
  then();
}
