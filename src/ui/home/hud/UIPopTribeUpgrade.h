#pragma once

#include <vector>

#include "app/panels/UIPopBase.h"

class UIItemTaskSlot;

// Tells of the tribe's new grade, and of what that opens.
class UIPopTribeUpgrade : public UIPopBase {
 public:
  using Place = UIPopBase;
  static constexpr bool IsAskedFor = false;
  static inline Event<> OnClosed;  // but not by the end of its scene; a battle goes on then

  void Create(int old_grade, int new_grade);
  void SetTribeValue(int index, int old_value, int new_value);

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;
  bool ShowUnlocks();  // of all grades that were gained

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
