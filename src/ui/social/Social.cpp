#include "ui/social/Social.h"

#include <cmath>

#include "app/network/CommonNetwork.h"
#include "app/panels/UIManager.h"
#include "app/scenes/UIFogBoard.h"
#include "app/widgets/Looks.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tasks/IslandInst.h"
#include "model/tribe/TribeInfo.h"
#include "ui/common/Portraits.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/social/UISNSBoard.h"
#include "world/HomeManager.h"

int Social::OtherTribeID(const BaseInst& friendship) {
  return friendship.IsMine() ? friendship.ProtoID : friendship.TribeInstID;
}

bool Social::IsFollowed(int tribe_inst_id) {
  return AccountInfo::MyTribe() && AccountInfo::MyTribe()->IsMyFriend(tribe_inst_id);
}

bool Social::IsFresh(int tribe_inst_id) {
  const TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  return tribe && CommonManager::CompareDateTime(tribe->LastGetDataTime) < TribeFetch::FreshFor;
}

// Returns "online", or for how many days or hours the tribe has been offline.
std::string Social::OnlineText(const TribeInst& tribe) {
  if (tribe.IsOnline) return "在线";
  const double hours_away = CommonManager::CompareDateTime(tribe.LastOfflineTime()) / 3600.0;
  const long days = std::lrint(hours_away / 24), hours = std::lrint(std::fmod(hours_away, 24));
  if (days > 0) return FormatText("离线{0}天", days);
  return hours > 0 ? FormatText("离线{0}小时", hours) : "刚刚离线";
}

// Shows the tribe's name, grade, portrait and so on.
void UITribeRow::ShowTribe(const TribeInst& tribe) {
  constexpr Color Online{0.2f, 0.5f, 0.16f}, Away{0.48f, 0.38f, 0.27f};
  SetShown(UISpriteIcon, tribe.MasterAvatarInst() != nullptr);
  ShowChief(UISpriteIcon, tribe);
  SetText(UILabelName, DisplayName(tribe.Name));
  SetText(UILabelGrade, tribe.Grade);
  SetText(UILabelStars, tribe.Star);
  SetText(UILabelBattlePoint, tribe.TotalBattlePoint());
  SetText(UILabelOnline, Social::OnlineText(tribe));
  SetColor(UILabelOnline, tribe.IsOnline ? Online : Away);
  SetShown(RootVIP, tribe.VIP > 0);
  SetText(UILabelVip, tribe.VIP);
}

// --- visits ---

// Goes to the village of another tribe. If the client's record of the tribe is old or missing, fetches it first.
void TribeVisit::Begin(int tribe_inst_id, IslandInst* island) {
  std::vector<int> tribes_to_fetch;
  if (!Social::IsFresh(tribe_inst_id)) tribes_to_fetch.push_back(tribe_inst_id);
  m_fetch.Fetch(tribes_to_fetch, [tribe_inst_id, island = RecordPtr(island)] { GoTo(tribe_inst_id, island); });
}

// Begins the visit, unless the player has gone elsewhere while the tribe's record was fetched.
void TribeVisit::GoTo(int tribe_inst_id, IslandInst* island) {
  HomeManager* home = HomeManager::Instance.Get();
  const bool has_gone_elsewhere = !home || UIFogBoard::HidesScene();
  if (has_gone_elsewhere) return;
  UIManager::ClearUIs();
  UISNSBoard::CloseIfOpen();
  if (home->CurShowMap() && UITaskBoard::Instance) {
    TaskBoard().OnClickVisitTribe(tribe_inst_id, island);  // also closes the map
  } else {
    home->ReloadTribe(tribe_inst_id, island);
  }
}
