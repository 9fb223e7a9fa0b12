#pragma once

#include <string>

#include "platform/ui/Lists.h"
#include "ui/common/UIPromotionBtn.h"

// What a VIP level brings beyond the one before, a line each. The row is counted from 0.
std::string VipPrivileges(std::size_t row);

// Shows a VIP level, and leads to the privileges.
class UIBtnVIP : public UIPromotionBtn {
 public:
  void UpdateStatus() override;
  void OnClickIcon() override;

  Ref<Label> UILabelVIP;

 private:
  void Subscribe() override;

  Ref<SpriteAnimation> UISpriteAnimIcon;
  float LoopDelay = 1;
  bool ShowCurrentVIPLevel = true;
  FIELDS(UIBtnVIP, UILabelVIP, LoopDelay, ShowCurrentVIPLevel)
  OPTIONAL_FIELDS(UIBtnVIP, UISpriteAnimIcon)
};

class UIStoreContentPrivilegePage : public Component {
 public:
  void Create(float width, const std::string& title, const std::string& content);
  void MoveLeft() { MoveTo(1); }
  void MoveRigft() { MoveTo(-1); }
  void MoveMid() { MoveTo(0); }

  int VipLevel = 0;

 private:
  void MoveTo(float position);

  float m_width = 0;
  Ref<Label> TitleLabel, TextLabel;
  FIELDS(UIStoreContentPrivilegePage, TitleLabel, TextLabel)
  OPERATIONS(UIStoreContentPrivilegePage, MoveLeft, MoveRigft, MoveMid)
};

// A row of pages, one for each VIP level, that arrows and drags turn.
class UIStoreContentPrivilegeRoot : public Component {
 public:
  void Create(int level);
  void OnBtnLeft() { TurnTo(m_cur_page - 1); }
  void OnBtnRight() { TurnTo(m_cur_page + 1); }

 private:
  void Created() override;
  void TurnTo(int page);
  void OnDragFinished();

  int m_cur_page = 0;
  bool m_is_dragged = false;
  RowList<UIStoreContentPrivilegePage> m_page_list;

  Ref<ScrollView> RootScrollView;
  Ref<Centering> CenterOnChild;  // the pages hang on it
  Template<UIStoreContentPrivilegePage> PrefabPage;
  Ref<Button> BtnLeft, BtnRight;
  FIELDS(UIStoreContentPrivilegeRoot, PrefabPage)
  OPTIONAL_FIELDS(UIStoreContentPrivilegeRoot, RootScrollView, CenterOnChild, BtnLeft, BtnRight)
  OPERATIONS(UIStoreContentPrivilegeRoot, OnBtnLeft, OnBtnRight)
};

// The head of the Treasure shop: the player's VIP level and the way to the next. It switches between the goods and the
// privileges.
class UIVipInfo : public Component {
 public:
  void SwitchPayAndPrivilege(int level);  // to that level's privileges, for good
  void ShowPay() { ShowSide(true, 0); }

 private:
  void Created() override;
  void Start() override { UpdateStatus(); }
  void UpdateStatus();
  void ShowSide(bool pay, int level);
  void OnBtnSwitchPayAndPrivilege();
  void OnBtnCurPayAndPrivilege();
  void OnBtnNextPayAndPrivilege();

  bool m_show_pay = true;
  bool disableUpdateStatus = false;

  Ref<ProgressBar> UISliderDiamonds;
  Ref<Label> UILabelDiamondNeeds, UILabelDiamondCurrent, UILabelBtn;
  Ref<UIBtnVIP> UIBtnVipCurrent, UIBtnVipNext;
  Ref<SceneObject> PayPanel;
  Ref<UIStoreContentPrivilegeRoot> Privileges;
  FIELDS(UIVipInfo, UISliderDiamonds, UILabelDiamondNeeds, UILabelDiamondCurrent, UILabelBtn, UIBtnVipCurrent,
         UIBtnVipNext, PayPanel, Privileges)
  OPERATIONS(UIVipInfo, OnBtnSwitchPayAndPrivilege, OnBtnCurPayAndPrivilege, OnBtnNextPayAndPrivilege)
};
