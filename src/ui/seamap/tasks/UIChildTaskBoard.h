#pragma once

#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"
#include "ui/seamap/map/MapPanel.h"

class TaskInst;
class UINums;
class UIPriceItem;
class UIPromotionBtn;
class UITaskItem;

// The panel of a chapter: its levels at one difficulty, connected by a dotted path.
class UIChildTaskBoard : public MapPanel {
 public:
  // Panels that open by themselves ignore the first taps. This panel counts as opened by the player.
  static constexpr bool IsAskedFor = true;

  // `opened` is true when the panel opens or shows another difficulty or chapter, and false when the panel closes.
  static inline Event<UIChildTaskBoard&, bool /*opened*/> OnUIChildTaskBoardOpened;

  void Create(TaskInst& chapter, int child_id);  // child_id: the level to show; 0: none in particular
  void OnClickBtnClose() override;

  int CurLevel() const { return m_cur_level; }
  UITaskItem* FindTaskItem(int task_id) const;
  void ClearPointEffect();

  using MapPanel::UIBtnClose;
  RecordPtr<TaskInst> MyInst;
  Ref<Button> UIBtnFullStar, UIBtnLevel0, UIBtnLevel1, UIBtnLeve20, UIBtnLeve21;
  Ref<UIPromotionBtn> UIBtnGroup;

 private:
  void Created() override;
  void Destroyed() override;

  static void ForgetWantedItem();
  int FirstLevel() const;
  bool HasAllStars(int level) const;
  void UpdateStatus(bool first_open, int level);
  void UpdateIcons();
  void ShowProgress();
  void ShowTabs();
  void ShowPicture(bool fades);
  void ShowFullStarReward();
  void CreateItems(bool first_open);
  void MarkLevelToPlay();
  void DrawPathBetween(const UITaskItem& from, const UITaskItem& to, int number);

  void ChooseLevel(int level);
  void ChooseChapter(int step);
  void OnClickLevel0() { UpdateStatus(false, 0); }
  void OnClickLevel1() { ChooseLevel(1); }
  void OnClickLevel20() { ChooseLevel(2); }
  void OnClickLevel21() { ChooseLevel(3); }
  void OnClickPrev() { ChooseChapter(-1); }
  void OnClickNext() { ChooseChapter(1); }
  void OnClickGetFullStarRewards();
  void GoToNextLevel();

  Ref<Label> UILableName, UILabelStars;
  Ref<Button> UIBtnPrev, UIBtnNext;
  Ref<UINums> UINumsLevel0;
  Ref<UIPriceItem> UIPriceItemFullStar;
  Ref<SceneObject> FullStarEffectRoot, ItemRoot;
  Template<TweenAlpha> PrefabSpot;
  std::vector<Ref<FreePicture>> UITextureBGList;  // the old background, and the new one that fades in over it
  float SpotDist = 40;

  int m_cur_level = 0;
  int m_requested_level_id = 0;
  int m_spot_count = 0;
  std::vector<Ref<UITaskItem>> m_task_item_list;
  Ref<SceneObject> m_last_point_effect;

  FIELDS(UIChildTaskBoard, UIBtnFullStar, UIBtnLevel0, UIBtnLevel1, UILableName, UILabelStars, UIBtnPrev, UIBtnNext,
         UINumsLevel0, UIPriceItemFullStar, ItemRoot, SpotDist)
  OPTIONAL_FIELDS(UIChildTaskBoard, UIBtnLeve20, UIBtnLeve21, UIBtnGroup, FullStarEffectRoot, PrefabSpot,
                  UITextureBGList)
  OPERATIONS(UIChildTaskBoard, OnClickLevel0, OnClickLevel1, OnClickLevel20, OnClickLevel21, OnClickPrev, OnClickNext,
             OnClickGetFullStarRewards)
};
