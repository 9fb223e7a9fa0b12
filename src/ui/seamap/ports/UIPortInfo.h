#pragma once

#include "platform/ui/Lists.h"
#include "ui/seamap/map/MapPanel.h"

class TaskInst;
class UIPriceItem;
struct TaskData;

// One of the islands that a port's boat can sail to.
class UIIslandIcon : public Component {
 public:
  void Create(const TaskData& island);
  bool IsEnable() const;
  void OnSelected(bool is_current);

  const TaskData* MyData = nullptr;
  Ref<Button> UIBtnClick;

 private:
  Ref<Label> UILabelName;
  Ref<Sprite> UISpriteBG, UISpriteIcon;

  Color m_title_color;

  FIELDS(UIIslandIcon, UIBtnClick, UILabelName, UISpriteBG, UISpriteIcon)
};

// The panel of a port that is not won yet. Shows the islands that its boat can sail to, with their rewards, and sends
// the boat out.
class UIPortInfo : public MapPanel {
 public:
  static inline Event<UIPortInfo&> OnPortInfoOpened;

  void Create(const TaskData& port);
  void Refresh() override;

  Ref<Button> UIBtnConfirm;

 private:
  void SelectIslandIcon(UIIslandIcon& icon);
  void UpdateTargetStatus();
  void ShowNextLeg(const TaskInst& island);
  void OnClickBoat();

  Ref<Label> UILabelName, UILabelInfo, UILabelBoatTips, UILabelButton, UILabelProcess;
  Ref<ProgressBar> UISliderProcess;
  Template<UIIslandIcon> PrefabIslandIcon;
  Template<UIPriceItem> PrefabRewardItem;
  Ref<Grid> IslandRoot, RewardRoot;
  Ref<UIPriceItem> UIGoPriceItem;  // price of the boat's next leg

  Ref<UIIslandIcon> m_target;
  RowList<UIIslandIcon> m_island_icon_list;
  RowList<UIPriceItem> m_reward_obj_list;

  FIELDS(UIPortInfo, UIBtnConfirm, UILabelName, UILabelInfo, UILabelBoatTips, UILabelButton, UILabelProcess,
         UISliderProcess, PrefabIslandIcon, PrefabRewardItem, IslandRoot, RewardRoot, UIGoPriceItem)
  OPERATIONS(UIPortInfo, OnClickBoat)
};
