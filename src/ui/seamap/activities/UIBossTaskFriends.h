#pragma once

#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"
#include "ui/seamap/map/MapPanel.h"

class ActivityInst;
class PlayerInst;
class TribeInst;

// A tribe that has joined a hunt, and its damage. It shows once the tribe has been fetched.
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

class UIBossTaskFriends : public MapPanel {
 public:
  void Create(const ActivityInst& activity);

 private:
  Ref<Label> LabelInfo;  // in place of an empty list
  Template<UIBossTaskFriendsItem> PrefabItem;
  Ref<Grid> UIGridRoot;

  RowList<UIBossTaskFriendsItem> m_rows;

  FIELDS(UIBossTaskFriends, LabelInfo, PrefabItem, UIGridRoot)
};
