#pragma once

#include "model/tasks/TaskInst.h"
#include "net/protocol/PendingRequest.h"
#include "ui/seamap/tasks/TaskPreview.h"

class UIPopBase;

// The panel of a level, with its enemies, rules and rewards. Here the player begins the battle, or skips it.
class UITaskTribeInfo : public TaskPreview {
 public:
  static inline Event<UITaskTribeInfo&, bool /*opened*/> OnTaskTribeInfoOpened;

  void Create(const TaskData& row, int grade);  // grade 0: uses the present grade of the opponents

  const TaskData* MyTaskData() const { return m_task_data; }
  TaskInst* MyTaskInst() const { return m_task_inst; }

  Ref<Button> UIBtnSkipLevel;

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;

  const TaskData& LevelToFight(const TaskData& row) const;
  std::string Title() const;
  void ShowEnemyPicture(const TaskData& row, int enemy_id, const AvatarData* first_enemy);
  void ShowVictoryRewards(int grade);
  void ShowStarsAndRules();
  std::vector<std::string> RulesOfChapterLevel() const;
  void UpdateLevelStatus();
  void ShowSkipButtons(bool can_skip, bool has_daily_limit);
  void UpdateHelpMeStatus();
  bool IsHelpRequested() const;
  int RemainCount() const;  // how many battles a tap on UIBtnSkipLevel3 skips
  bool CanAffordSkips(int runs) const;

  void OnClickBattleTribe();
  void OnClickLevelSkip() { DoLevelSkip(1); }
  void OnClickLevelSkip3() { DoMultiSkip(RemainCount()); }
  void OnClickLevelSkip4() { DoMultiSkip(100); }
  void OnClickLevelSkip5() { DoMultiSkip(1000); }
  void OnClickLevelReset();
  void OnClickBuyPower();
  void OnClickHelpMe();
  void OnDoHelpMeConfirm(bool to_world, bool confirm);
  void DoMultiSkip(int runs);
  void DoLevelSkip(int runs);
  void OnSkipTaskLevelData(TaskInst& task, int runs, const std::vector<ProductStacks>& rewards);
  Routine ShowSkipRewards(std::vector<ProductStacks> rewards);

  Ref<Label> UILabelTips, UILabelRemainCount, UILabelRemainCount1, UILabelRemainCountAD, UILabelLevelTimes,
      UILabelSkipTips;
  // Despite its name, UIBtnSkipLevel3 does not skip 3 battles, but as many as RemainCount returns.
  Ref<Button> UIBtnSkipLevel3, UIBtnSkipLevel100, UIBtnSkipLevel1000, UIBtnResetLevel;
  Ref<Button> UIBtnHelp;
  Ref<SceneObject> SkipRoot;
  Ref<UIPriceItem> UIPricePower, UIPriceSkipLevel, UIPriceResetLevel;
  std::vector<Ref<Sprite>> UISpriteStarList;
  std::vector<Ref<Label>> UILabelStarRuleList;

  const TaskData* m_task_data = nullptr;
  RecordPtr<TaskInst> m_task_inst;
  PendingRequest m_request;  // the request to skip or to reset the level
  // A message, for example about a new grade, that is hidden until the player has seen the rewards of skipped battles.
  Ref<UIPopBase> m_hidden_message;

  FIELDS(UITaskTribeInfo, UIBtnSkipLevel, UIBtnResetLevel, UIPricePower)
  OPTIONAL_FIELDS(UITaskTribeInfo, UILabelTips, UILabelRemainCount, UILabelRemainCount1, UILabelLevelTimes,
                  UILabelSkipTips, UIBtnSkipLevel3, UIBtnSkipLevel100, UIBtnSkipLevel1000, SkipRoot, UIPriceSkipLevel,
                  UIPriceResetLevel, UISpriteStarList, UILabelStarRuleList, UILabelRemainCountAD, UIBtnHelp)
  OPERATIONS(UITaskTribeInfo, OnClickBattleTribe, OnClickLevelSkip, OnClickLevelSkip3, OnClickLevelSkip4,
             OnClickLevelSkip5, OnClickLevelReset, OnClickBuyPower, OnClickHelpMe)
};
