#pragma once

#include "model/tasks/TaskInst.h"
#include "ui/seamap/tasks/TaskPreview.h"

// Base of the panels of battles that are numbered and cost no power.
class TrialPanel : public TaskPreview {
 protected:
  void Fill(TaskInst& host, const TaskData& fought, int grade, const std::string& number, const std::string& name);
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

class UIEliteTaskInfo : public TrialPanel {
 public:
  void Create(TaskInst& host);

 private:
  void ShowLevel(TaskInst& host);
  bool IsStillOffered() const override;
};

class UITowerTaskInfo : public TrialPanel {
 public:
  void Create(TaskInst& floor);
};

class UIEndLessTaskInfo : public TrialPanel {
 public:
  void Create(TaskInst& tower);
};
