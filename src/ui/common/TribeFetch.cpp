#include "ui/common/TribeFetch.h"

#include <utility>

#include "model/tribe/TribeInfo.h"
#include "net/protocol/NetworkDispatcher.h"

void TribeFetch::Fetch(std::vector<int> tribe_inst_ids, std::function<void()> then) {
  StopListening();
  m_awaited = std::move(tribe_inst_ids);
  m_then = std::move(then);
  Listen(NetworkDispatcher::OnGetTribeInstData, [this](const TribeInst& tribe) {
    std::erase(m_awaited, tribe.ID);
    GoOnWhenComplete();
  });
  for (const int id : m_awaited) NetworkDispatcher::SubmitGetTribeByID(id);
  GoOnWhenComplete();
}

void TribeFetch::FetchMissing(std::vector<int> tribe_inst_ids, std::function<void()> then) {
  std::erase_if(tribe_inst_ids, [](int id) { return TribeInfo::GetInst(id) != nullptr; });
  Fetch(std::move(tribe_inst_ids), std::move(then));
}

void TribeFetch::GoOnWhenComplete() {
  if (m_awaited.empty() && m_then) std::exchange(m_then, nullptr)();
}
