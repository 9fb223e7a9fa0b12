#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "model/social/ShareInst.h"
#include "platform/ui/Countdown.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class UIPriceItem;

// A row of UIShareList: another tribe's request for help, or the news of what another tribe has achieved.
class UIShareItem : public Component {
 public:
  void Create(ShareInst& inst);

  RecordPtr<ShareInst> MyInst;

 private:
  void ShowInfo();
  void UpdateStatus();
  void OnClickHelp();
  void OnConfirmCarriorDlg(bool confirm);  // delivers the goods, unless `confirm` is false

  Ref<Label> UILabelTitle, UILabelTaskName, UILabelInfo, UILabelTime, UILabelExpireTime, UILabelTips, UILabelGrade;
  Ref<Sprite> UISpriteIcon, UISpriteFinished;
  Ref<Button> UIBtnHelp;
  std::vector<Ref<UIPriceItem>> UIProductList, UIRewardList;

  Countdown m_countdown;  // to the end of the time in which players can help

  FIELDS(UIShareItem, UILabelInfo, UILabelExpireTime, UILabelTips, UIBtnHelp)
  OPTIONAL_FIELDS(UIShareItem, UILabelTitle, UILabelTaskName, UILabelTime, UILabelGrade, UISpriteIcon, UISpriteFinished,
                  UIProductList, UIRewardList)
  OPERATIONS(UIShareItem, OnClickHelp)
};

// Lists the open calls for help of the kind MyType. If MyType is None, lists the achievements of other players instead.
class UIShareList : public UIGameBehavier {
 public:
  // Panels that open by themselves ignore taps at first. This one does not, because the player has opened the board
  // that contains it.
  static constexpr bool IsAskedFor = true;

 private:
  void Start() override;
  void RequestOutdatedKinds();
  void ShowShares();
  void OnTryFinishShareInstData(int share_inst_id, bool ret);
  void RemoveRow(int share_inst_id);

  ShareType MyType = ShareType::PortCarrier;
  Template<UIShareItem> PrefabItem;
  Ref<Grid> ItemRoot;
  Ref<SceneObject> EmptyListTip;

  std::vector<ShareType> m_kinds;  // the kinds of requests or achievements in the list
  RowList<UIShareItem> m_item_list;

  FIELDS(UIShareList, MyType, PrefabItem, ItemRoot)
  OPTIONAL_FIELDS(UIShareList, EmptyListTip)
};
