#pragma once

#include <optional>

#include "model/tribe/TribeInst.h"
#include "ui/common/UIPromotionBtn.h"

// Base of the buttons in the main display that open the social panel (UISNSBoard). They move aside while it is open.
class UIBtnSNS : public UIPromotionBtn {
 public:
  static inline Event<UIBtnSNS&> OnUIBtnSNSClick;

  void OnClickIcon() override;

 protected:
  void Created() override;

 private:
  void OnUISNSBoardOpenAndClose(bool closed);

  std::optional<Vec3> m_org_position;  // the place of the button while the panel is closed
};

// The button of a tab in UIFriendBoard, such as the tab for friends.
class UIBtnFriendType : public UIPromotionBtn {
 public:
  void UpdateSelection(bool selected) override;

  FriendListType MyType = FriendListType::FriendList;

 private:
  void Subscribe() override;
  int Count() override;

  FIELDS(UIBtnFriendType, MyType)
};

// Makes another tribe a friend of the player's tribe, or ends the friendship.
class UIBtnAddFriend : public UIPromotionBtn {
 public:
  using UIPromotionBtn::Initial;
  void Initial(int tribe_inst_id);
  void UpdateStatus() override;
  void OnClickIcon() override;

 private:
  void Subscribe() override;

  Ref<Label> UILabelCount;
  Ref<Sprite> UISpritePlusMinus;

  int m_tribe_inst_id = 0;

  OPTIONAL_FIELDS(UIBtnAddFriend, UILabelCount, UISpritePlusMinus)
};
