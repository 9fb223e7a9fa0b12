#pragma once

#include <vector>

#include "app/panels/UIPopBase.h"

class UIItemTaskSlot;
struct TaskData;

// A message that the tribe has reached a new grade. It lists the tasks that the grade unlocks, or says that it unlocks
// skills.
class UIPopTribeUpgrade : public UIPopBase {
 public:
  // Messages with the same Place appear one after the other, not at the same time.
  using Place = UIPopBase;
  static constexpr bool IsAskedFor = false;  // opens by itself, so it ignores taps until the player has seen it
  static inline Event<> OnClosed;            // is not raised if the message disappears together with its scene

  void Create(int old_grade, int new_grade);
  void SetTribeValue(int index, int old_value, int new_value);  // shows both in the row TribeValueList[index]

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;
  bool ShowUnlocks();  // returns false if there is nothing to show
  void AddTask(const TaskData& task);
  bool IsUnlockedNow(int needed_grade) const { return needed_grade > m_old_grade && needed_grade <= m_new_grade; }

  Ref<Label> UILabelOldGrade, UILabelNewGrade, UILabelUnlockTips, UILabelPowerTips;
  Template<UIItemTaskSlot> PrefabTaskItem;
  Template<SceneObject> PrefabSkillUnlockItem;
  Ref<Grid> TaskRoot;
  Ref<SceneObject> NothingUnlocked, TribeValueTable;
  std::vector<Ref<SceneObject>> TribeValueList;  // each with the labels "value_old" and "value_new"

  int m_old_grade = 0, m_new_grade = 0;

  FIELDS(UIPopTribeUpgrade, UILabelOldGrade, UILabelNewGrade, UILabelUnlockTips, UILabelPowerTips)
  OPTIONAL_FIELDS(UIPopTribeUpgrade, PrefabTaskItem, PrefabSkillUnlockItem, TaskRoot, NothingUnlocked, TribeValueTable,
                  TribeValueList)
};
