#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "model/social/ShareInst.h"
#include "platform/ui/Countdown.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class UIPriceItem;

// A share: what it is about, what it asks for and pays, and how long it still runs.
class UIShareItem : public Component {
 public:
  void Create(ShareInst& inst);

  RecordPtr<ShareInst> MyInst;

 private:
  void ShowInfo();
  void UpdateStatus();
  void OnClickHelp();
  void OnConfirmCarriorDlg(bool confirm);

  Ref<Label> UILabelTitle, UILabelTaskName, UILabelInfo, UILabelTime, UILabelExpireTime, UILabelTips, UILabelGrade;
  Ref<Sprite> UISpriteIcon, UISpriteFinished;
  Ref<Button> UIBtnHelp;
  std::vector<Ref<UIPriceItem>> UIProductList, UIRewardList;

  Countdown m_life;

  FIELDS(UIShareItem, UILabelInfo, UILabelExpireTime, UILabelTips, UIBtnHelp)
  OPTIONAL_FIELDS(UIShareItem, UILabelTitle, UILabelTaskName, UILabelTime, UILabelGrade, UISpriteIcon, UISpriteFinished,
                  UIProductList, UIRewardList)
  OPERATIONS(UIShareItem, OnClickHelp)
};

// The world's running shares of one kind, or with the kind None all news, the latest first.
class UIShareList : public UIGameBehavier {
 public:
  static constexpr bool IsAskedFor = true;  // also the first, which comes with the board

 private:
  void Start() override;
  void ShowShares();
  void OnTryFinishShareInstData(int share_inst_id, bool ret);
  void RemoveRow(int share_inst_id);

  ShareType MyType = ShareType::PortCarrier;
  Template<UIShareItem> PrefabItem;
  Ref<Grid> ItemRoot;
  Ref<SceneObject> EmptyListTip;

  std::vector<ShareType> m_kinds;
  RowList<UIShareItem> m_item_list;

  FIELDS(UIShareList, MyType, PrefabItem, ItemRoot)
  OPTIONAL_FIELDS(UIShareList, EmptyListTip)
};
