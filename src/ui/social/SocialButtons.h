#pragma once

#include <optional>

#include "model/tribe/TribeInst.h"
#include "ui/common/UIPromotionBtn.h"

// Base of the display's buttons that open the hub. They step aside for it.
class UIBtnSNS : public UIPromotionBtn {
 public:
  static inline Event<UIBtnSNS&> OnUIBtnSNSClick;

  void OnClickIcon() override;

 protected:
  void Created() override;

 private:
  void OnUISNSBoardOpenAndClose(bool closed);

  std::optional<Vec3> m_org_position;
};

// A tab of the friend board, marked while its list has something new.
class UIBtnFriendType : public UIPromotionBtn {
 public:
  void UpdateSelection(bool selected) override;

  FriendListType MyType = FriendListType::FriendList;

 private:
  void Subscribe() override;
  int Count() override;

  FIELDS(UIBtnFriendType, MyType)
};

// Follows a tribe, or ends that.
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
