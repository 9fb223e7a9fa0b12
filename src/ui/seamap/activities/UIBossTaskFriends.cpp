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

// Shows a tribe that has joined the hunt. The row is hidden until the tribe's record has arrived.
void UIBossTaskFriendsItem::Create(PlayerInst& player) {
  MyPlayerInst = &player;
  Object().Show(false);
  if (player.IsMine()) return OnGetTribeInstData(SeaMap::MyTribe());
  Listen(RecordEvents::OnGetTribeInstData, &UIBossTaskFriendsItem::OnGetTribeInstData);
  TribeMessages::SubmitGetTribeByID(player.TribeInstID);
}

// Shows the row when the record of its tribe has arrived.
void UIBossTaskFriendsItem::OnGetTribeInstData(TribeInst& tribe) {
  if (tribe.ID != MyPlayerInst->TribeInstID) return;
  Object().Show(true);
  SetText(UILabelName, EscapeMarkup(tribe.Name));
  SetText(UILabelGrade, tribe.Grade);
  SetText(UILabelBattlePoint, tribe.TotalBattlePoint());
  SetText(UILabelScore, MyPlayerInst->Score);
  SetText(UILabelJoinStatus, MyPlayerInst->Score <= 0 ? "未助阵" : "");
  SetText(UILabelVip, tribe.VIP);
  SetShown(UIButtonAddAttention, !MyPlayerInst->IsMine() && !SeaMap::MyTribe().IsMyFriend(tribe.ID));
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
