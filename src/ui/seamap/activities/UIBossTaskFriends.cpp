#include "ui/seamap/activities/UIBossTaskFriends.h"

#include "model/missions/ActivityInst.h"
#include "model/missions/PlayerInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/common/Portraits.h"
#include "ui/seamap/map/SeaMap.h"

COMPONENT(UIBossTaskFriendsItem)
COMPONENT(UIBossTaskFriends)

// Shows a tribe that has joined the hunt. The row of another player's tribe is hidden until its record has arrived.
void UIBossTaskFriendsItem::Create(PlayerInst& player) {
  MyPlayerInst = &player;
  Object().Show(false);
  if (player.IsMine()) return OnGetTribeInstData(SeaMap::MyTribe());
  Listen(RecordEvents::OnGetTribeInstData, &UIBossTaskFriendsItem::OnGetTribeInstData);
  TribeMessages::SubmitGetTribeByID(player.TribeInstID);
}

// Fills the row with the tribe's record, and shows it.
void UIBossTaskFriendsItem::OnGetTribeInstData(TribeInst& tribe) {
  if (tribe.ID != MyPlayerInst->TribeInstID) return;
  const bool has_fought = MyPlayerInst->Score > 0;  // the score is the damage to the boss
  const bool can_become_friend = !MyPlayerInst->IsMine() && !SeaMap::MyTribe().IsMyFriend(tribe.ID);
  Object().Show(true);
  SetText(UILabelName, EscapeMarkup(tribe.Name));
  SetText(UILabelGrade, tribe.Grade);
  SetText(UILabelBattlePoint, tribe.TotalBattlePoint());
  SetText(UILabelScore, MyPlayerInst->Score);
  SetText(UILabelJoinStatus, has_fought ? "" : "未助阵");  // "has not helped yet"
  SetText(UILabelVip, tribe.VIP);
  SetShown(UIButtonAddAttention, can_become_friend);
  ShowChief(UISpriteIcon, tribe);
}

void UIBossTaskFriendsItem::OnClickAddFriend() {
  SocialMessages::SubmitAddFriend(MyPlayerInst->TribeInstID).OnConfirmed([self = Ref(*this)] {
    if (self) SetShown(self->UIButtonAddAttention, false);
  });
}

void UIBossTaskFriends::Create(const ActivityInst& activity) {
  constexpr float SecondsPerRow = 0.2f;
  const std::vector<PlayerInst*> players = activity.PlayerInstList();
  SetShown(LabelInfo, players.empty());
  m_rows.RebuildOneByOne(*this, SecondsPerRow, PrefabItem, UIGridRoot,
                         std::vector<RecordPtr<PlayerInst>>(players.begin(), players.end()),
                         [](UIBossTaskFriendsItem& row, PlayerInst* player) { row.Create(*player); });
}
