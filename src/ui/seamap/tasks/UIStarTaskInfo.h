#pragma once

#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"
#include "ui/seamap/map/MapPanel.h"

class BoxInst;
class TaskInst;
class UIPriceItem;

// One opponent in the trial of stars, with the rewards for beating him.
class UIStarTaskItem : public Component {
 public:
  Event<> OnChosen;

  void Create(BoxInst& box, int star_grade);
  void SetChosen(bool chosen) { SetShown(SpriteChosenBg, chosen); }
  void OnClickBtnStart();
  void OnNoPowerDlgConfirm(bool confirm) {
    if (confirm) OnClickBtnStart();
  }

  RecordPtr<BoxInst> MyBoxInst;

 private:
  void OnBtnGrade() { OnChosen(); }

  Template<UIPriceItem> PrefabRewardItem;
  Ref<Grid> RewardRoot;
  Ref<Label> UILabelTitle;
  Ref<Sprite> UISpriteIcon, SpriteChosenBg;
  // Objects with one, two and three stars. Create shows one of them, and hides the others.
  std::vector<Ref<SceneObject>> StarList;

  RowList<UIPriceItem> m_rewards;

  FIELDS(UIStarTaskItem, PrefabRewardItem, RewardRoot, UILabelTitle, UISpriteIcon)
  OPTIONAL_FIELDS(UIStarTaskItem, SpriteChosenBg, StarList)
  OPERATIONS(UIStarTaskItem, OnBtnGrade, OnClickBtnStart)
};

// The trial of stars. The player chooses one of three opponents, and can beat one a day.
class UIStarTaskInfo : public MapPanel {
 public:
  void Create(const TaskInst& host);

 private:
  void Choose(UIStarTaskItem& item);
  void OnClickBtnStart() { m_chosen->OnClickBtnStart(); }

  Ref<Label> UILabelName, UILabelInfo;
  Template<UIStarTaskItem> PrefabItem;
  Template<UIPriceItem> PrefabRewardItem;
  Ref<Grid> ItemRoot, RewardRoot;
  Ref<Button> ButtonStart;

  RowList<UIStarTaskItem> m_items;
  RowList<UIPriceItem> m_rewards;
  Ref<UIStarTaskItem> m_chosen;

  FIELDS(UIStarTaskInfo, UILabelName, UILabelInfo, PrefabItem, ItemRoot, ButtonStart)
  OPTIONAL_FIELDS(UIStarTaskInfo, PrefabRewardItem, RewardRoot)
  OPERATIONS(UIStarTaskInfo, OnClickBtnStart)
};
