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

void TribeFetch::FetchWhole(int tribe_inst_id, std::function<void()> then) {
  Fetch(IsWholeAndFresh(tribe_inst_id) ? std::vector<int>() : std::vector{tribe_inst_id}, true, std::move(then));
}

void TribeFetch::Fetch(std::vector<int> tribe_inst_ids, bool total_datas, std::function<void()> then) {
  StopListening();
  m_then = nullptr;
  if (!tribe_inst_ids.empty() && !CanSend(Guard::Game)) return;
  m_awaited = std::move(tribe_inst_ids);
  m_then = std::move(then);
  Listen(RecordEvents::OnGetTribeInstData, [this, total_datas](const TribeInst& tribe, bool is_whole) {
    const bool is_answered = !m_question;  // and a server may tell less than it was asked for
    if (is_whole || !total_datas || is_answered) std::erase(m_awaited, tribe.ID);
    GoOnWhenComplete();
  });
  Listen(Requests::OnRequestFailed, [this](NetProtocol failed) {
    if (failed == NetProtocol::EVENT_MGS_GET_TRIBE_BY_TRIBEID) m_then = nullptr;
  });
  for (const int id : m_awaited) m_question = TribeMessages::SubmitGetTribeByID(id, total_datas);
  GoOnWhenComplete();
}

void TribeFetch::FetchMissing(std::vector<int> tribe_inst_ids, std::function<void()> then) {
  std::erase_if(tribe_inst_ids, [](int id) { return TribeInfo::GetInst(id) != nullptr; });
  Fetch(std::move(tribe_inst_ids), std::move(then));
}

void TribeFetch::GoOnWhenComplete() {
  if (m_awaited.empty() && m_then) std::exchange(m_then, nullptr)();
}
