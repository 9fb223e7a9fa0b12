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
  Fetch(std::move(tribe_inst_ids), false, std::move(then));
}

bool TribeFetch::IsWholeAndFresh(int tribe_inst_id) {
  const TribeInst* known = TribeInfo::GetInst(tribe_inst_id);
  return known && known->TotalDatas && CommonManager::CompareDateTime(known->LastGetDataTime) < FreshFor;
}

void TribeFetch::FetchWhole(std::vector<int> tribe_inst_ids, std::function<void()> then) {
  std::erase_if(tribe_inst_ids, IsWholeAndFresh);
  Fetch(std::move(tribe_inst_ids), true, std::move(then));
}

void TribeFetch::FetchWholeIfPossible(std::vector<int> tribe_inst_ids, std::function<void()> then) {
  constexpr bool NeedsAll = false;
  std::erase_if(tribe_inst_ids, IsWholeAndFresh);
  Fetch(std::move(tribe_inst_ids), true, std::move(then), NeedsAll);
}

void TribeFetch::Fetch(std::vector<int> tribe_inst_ids, bool total_datas, std::function<void()> then, bool needs_all) {
  StopListening();
  m_then = nullptr;
  if (!tribe_inst_ids.empty() && !CanSend(Guard::Game)) return;
  m_awaited.clear();
  m_then = std::move(then);
  Listen(RecordEvents::OnGetTribeInstData, [this, total_datas](const TribeInst& tribe, bool is_whole) {
    const auto question = m_awaited.find(tribe.ID);
    if (question == m_awaited.end()) return;
    const bool is_answered = !question->second;  // and a server may tell less than it was asked for
    if (is_whole || !total_datas || is_answered) m_awaited.erase(question);
    GoOnWhenComplete();
  });
  const auto give_up_absent = [this, needs_all](NetProtocol ended) {
    if (ended != NetProtocol::EVENT_MGS_GET_TRIBE_BY_TRIBEID) return;
    const auto absent = std::erase_if(m_awaited, [](const auto& each) { return !each.second; });
    if (absent > 0 && needs_all) m_then = nullptr;
    GoOnWhenComplete();
  };
  Listen(Requests::OnRequestFailed, give_up_absent);
  Listen(Requests::OnRequestConfirmed, give_up_absent);  // an answer may name nobody
  for (const int id : tribe_inst_ids) m_awaited[id] = TribeMessages::SubmitGetTribeByID(id, total_datas);
  GoOnWhenComplete();
}

void TribeFetch::FetchMissing(std::vector<int> tribe_inst_ids, std::function<void()> then) {
  std::erase_if(tribe_inst_ids, [](int id) { return TribeInfo::GetInst(id) != nullptr; });
  Fetch(std::move(tribe_inst_ids), std::move(then));
}

void TribeFetch::GoOnWhenComplete() {
  if (m_awaited.empty() && m_then) std::exchange(m_then, nullptr)();
}
