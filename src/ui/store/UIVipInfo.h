#pragma once

#include <string>

#include "platform/ui/Lists.h"
#include "ui/common/UIPromotionBtn.h"

// Returns a text that lists the privileges of a VIP level. `row` is the index of the level in the table of VIP levels.
std::string VipPrivileges(std::size_t row);

// A button that shows a VIP level, such as the player's. By default, a tap opens the list of VIP privileges.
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

// A page that lists the privileges of one VIP level.
class UIStoreContentPrivilegePage : public Component {
 public:
  void Create(float width, const std::string& title, const std::string& content);
  // The names are the wrong way round: MoveLeft puts this page on the right, and MoveRigft on the left.
  void MoveLeft() { MoveTo(1); }
  void MoveRigft() { MoveTo(-1); }
  void MoveMid() { MoveTo(0); }

  int VipLevel = 0;

 private:
  // Moves this page to the place of the first page (0), to the right of it (1) or to the left of it (-1).
  void MoveTo(float position);

  float m_width = 0;
  Ref<Label> TitleLabel, TextLabel;
  FIELDS(UIStoreContentPrivilegePage, TitleLabel, TextLabel)
  OPERATIONS(UIStoreContentPrivilegePage, MoveLeft, MoveRigft, MoveMid)
};

// A row of pages with the privileges of the VIP levels, one page for each level. The player changes the page with two
// arrow buttons or by dragging.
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
  Ref<Centering> CenterOnChild;  // the parent of the pages, which scrolls one of them into the middle
  Template<UIStoreContentPrivilegePage> PrefabPage;
  Ref<Button> BtnLeft, BtnRight;
  FIELDS(UIStoreContentPrivilegeRoot, PrefabPage)
  OPTIONAL_FIELDS(UIStoreContentPrivilegeRoot, RootScrollView, CenterOnChild, BtnLeft, BtnRight)
  OPERATIONS(UIStoreContentPrivilegeRoot, OnBtnLeft, OnBtnRight)
};

// The content of the Treasure shop: the player's VIP level, and below it either the goods or the privileges of the VIP
// levels.
class UIVipInfo : public Component {
 public:
  void SwitchPayAndPrivilege(int level);  // shows the privileges of a VIP level
  void ShowGoods();

 private:
  void Created() override;
  void Start() override { UpdateStatus(); }
  void UpdateStatus();
  enum class Part { Goods, Privileges };
  void ShowPrivileges(int level);
  void ShowPart(Part part);
  void OnBtnSwitchPayAndPrivilege();
  void OnBtnCurPayAndPrivilege();
  void OnBtnNextPayAndPrivilege();

  Part m_shown_part = Part::Goods;
  bool m_opened_for_privileges = false;  // if true, UpdateStatus does not switch back to the goods

  Ref<ProgressBar> UISliderDiamonds;
  Ref<Label> UILabelDiamondNeeds, UILabelDiamondCurrent, UILabelBtn;
  Ref<UIBtnVIP> UIBtnVipCurrent, UIBtnVipNext;
  Ref<SceneObject> PayPanel;
  Ref<UIStoreContentPrivilegeRoot> Privileges;
  FIELDS(UIVipInfo, UISliderDiamonds, UILabelDiamondNeeds, UILabelDiamondCurrent, UILabelBtn, UIBtnVipCurrent,
         UIBtnVipNext, PayPanel, Privileges)
  OPERATIONS(UIVipInfo, OnBtnSwitchPayAndPrivilege, OnBtnCurPayAndPrivilege, OnBtnNextPayAndPrivilege)
};
