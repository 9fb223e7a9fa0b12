#pragma once

#include "model/tasks/TaskInst.h"
#include "ui/seamap/tasks/TaskPreview.h"

// Base of the panels for numbered battles that cost no power: elite levels and the floors of towers.
class TrialPanel : public TaskPreview {
 protected:
  // `host` is a place with battles, such as the endless tower. `number` is a text such as "第3层" (third floor).
  void Fill(TaskInst& host, const TaskData& level, int grade, const std::string& number, const std::string& name);
  virtual bool IsStillOffered() const { return true; }

  RecordPtr<TaskInst> m_host;
  const TaskData* m_task_data = nullptr;

 private:
  void OnClickBattle();
  void OnClickShowMarket();

  Ref<Label> UILabelTaskNum, UILabelNextRefreshTime;

  FIELDS(TrialPanel, UILabelTaskNum)
  OPTIONAL_FIELDS(TrialPanel, UILabelNextRefreshTime)
  OPERATIONS(TrialPanel, OnClickBattle, OnClickShowMarket)
};

// The panel of the elite levels, a series of battles that starts again each day.
class UIEliteTaskInfo : public TrialPanel {
 public:
  void Create(TaskInst& host);

 private:
  void ShowLevel(TaskInst& host);
  bool IsStillOffered() const override;
};

// The panel of one floor of the tower.
class UITowerTaskInfo : public TrialPanel {
 public:
  void Create(TaskInst& floor);
};

// The panel of the endless tower.
class UIEndLessTaskInfo : public TrialPanel {
 public:
  void Create(TaskInst& tower);
};
