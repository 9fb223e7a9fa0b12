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

// Requests each tribe, and waits until all have arrived or their requests have ended.
void TribeFetch::Fetch(std::vector<int> tribe_inst_ids, std::function<void()> then, Options options) {
  StopListening();
  m_then = nullptr;
  if (!tribe_inst_ids.empty() && !CanSend(Guard::Game)) return;
  m_pending.clear();
  m_then = std::move(then);
  Listen(RecordEvents::OnGetTribeInstData, [this, options](const TribeInst& tribe, bool is_whole) {
    const auto request = m_pending.find(tribe.ID);
    if (request == m_pending.end()) return;
    // The tribe may also arrive for another reason, without all its records. Then waits further for the reply.
    const bool is_our_reply = !request->second;
    if (is_whole || !options.WithAllRecords || is_our_reply) m_pending.erase(request);
    FinishIfComplete();
  });
  // A request has ended, but its tribe has not arrived: it was refused, or the reply contains no tribe.
  const auto drop_unanswered = [this, options](NetProtocol ended) {
    if (ended != NetProtocol::EVENT_MGS_GET_TRIBE_BY_TRIBEID) return;
    const auto dropped = std::erase_if(m_pending, [](const auto& each) { return !each.second; });
    if (dropped > 0 && options.NeedsAll) m_then = nullptr;
    FinishIfComplete();
  };
  Listen(Requests::OnRequestFailed, drop_unanswered);
  Listen(Requests::OnRequestConfirmed, drop_unanswered);
  for (const int id : tribe_inst_ids) m_pending[id] = TribeMessages::SubmitGetTribeByID(id, options.WithAllRecords);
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
