#pragma once

#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"
#include "ui/seamap/map/MapPanel.h"

class ActivityInst;
class PlayerInst;
class TribeInst;

// A row for a tribe that has joined a hunt, with the damage that it has done to the boss. Hidden until the client has
// received the tribe's record.
class UIBossTaskFriendsItem : public Component {
 public:
  void Create(PlayerInst& player);

 private:
  void OnGetTribeInstData(TribeInst& tribe);
  void OnClickAddFriend();

  Ref<Label> UILabelName, UILabelGrade, UILabelBattlePoint, UILabelScore, UILabelJoinStatus, UILabelVip;
  Ref<Sprite> UISpriteIcon;
  Ref<Button> UIButtonAddAttention;

  RecordPtr<PlayerInst> MyPlayerInst;

  FIELDS(UIBossTaskFriendsItem, UILabelName, UILabelGrade, UILabelBattlePoint, UILabelScore, UILabelJoinStatus,
         UILabelVip, UISpriteIcon, UIButtonAddAttention)
  OPERATIONS(UIBossTaskFriendsItem, OnClickAddFriend)
};

// Lists the tribes that have joined a hunt.
class UIBossTaskFriends : public MapPanel {
 public:
  void Create(const ActivityInst& activity);

 private:
  Ref<Label> LabelInfo;  // shown if the list is empty
  Template<UIBossTaskFriendsItem> PrefabItem;
  Ref<Grid> UIGridRoot;

  RowList<UIBossTaskFriendsItem> m_rows;

  FIELDS(UIBossTaskFriends, LabelInfo, PrefabItem, UIGridRoot)
};
