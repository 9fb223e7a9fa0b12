#include <algorithm>

#include "model/base/CommonManager.h"
#include "model/social/ShareInst.h"
#include "model/tribe/TribeInst.h"

// Functions for the tribe's requests for help, and for how often it has helped others.

void TribeInst::AddShareInst(ShareInst& inst) {
  if (std::find(ShareInstList.begin(), ShareInstList.end(), &inst) == ShareInstList.end()) {
    ShareInstList.push_back(&inst);
  }
}

void TribeInst::RemoveShareInst(ShareInst& inst) { std::erase(ShareInstList, &inst); }

namespace {

// Whether a request for help (share) was addressed to this audience.
bool HasAudience(const ShareInst& share, ShareAudience audience) {
  switch (audience) {
    case ShareAudience::World:
      return share.ToWorld;
    case ShareAudience::Friends:
      return !share.ToWorld;
    default:
      return true;
  }
}

}  // namespace

// Returns the tribe's requests for help to this audience. `stype` has no effect: ShareInstList has no achievements.
std::vector<ShareInst*> TribeInst::GetShareList(ShareType stype, ShareAudience audience) {
  std::vector<ShareInst*> shares;
  // Goes through a copy, because CheckShareAvailible removes expired shares from the list.
  const std::vector<RecordPtr<ShareInst>> candidates = ShareInstList;
  for (ShareInst* share : candidates) {
    const ShareType type = share->MyType();
    const bool is_request = type == ShareType::PortCarrier || type == ShareType::IslandExplorer;
    const bool has_wanted_type = stype != ShareType::None && type == stype;
    if (!is_request && !has_wanted_type) continue;
    if (HasAudience(*share, audience) && share->CheckShareAvailible()) shares.push_back(share);
  }
  return shares;
}

float TribeInst::GetWorldShareRemainTime(ShareType) const { return 0; }

// How often the tribe has helped others today. The first call on a new day resets the counter.
int TribeInst::GetFinishHelpMeCountToday() {
  if (!CommonManager::IsToday(LastFinishHelpMeTime())) {
    FinishHelpMeCountToday = 0;
    LastFinishHelpMeTimeOA = CommonManager::CurDateTimeOA();
    UpdateToDB();
  }
  return FinishHelpMeCountToday;
}

void TribeInst::AddFinishHelpMeCount() {
  GetFinishHelpMeCountToday();  // resets the counter on a new day
  ++FinishHelpMeCountToday;
  ++FinishHelpMeCountTotal;
  LastFinishHelpMeTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
}
