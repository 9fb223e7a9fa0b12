#pragma once

#include "ui/seamap/tasks/TaskPreview.h"

class TaskInst;

// Base of the panels of battles that are numbered and cost no power.
class TrialPanel : public TaskPreview {
 protected:
  void Fill(const TaskInst& host, const TaskData& fought, int grade, const std::string& number,
            const std::string& name);

 private:
  void OnClickBattle();
  void OnClickShowMarket();

  Ref<Label> UILabelTaskNum, UILabelNextRefreshTime;

  const TaskData* m_task_data = nullptr;

  FIELDS(TrialPanel, UILabelTaskNum)
  OPTIONAL_FIELDS(TrialPanel, UILabelNextRefreshTime)
  OPERATIONS(TrialPanel, OnClickBattle, OnClickShowMarket)
};

class UIEliteTaskInfo : public TrialPanel {
 public:
  void Create(const TaskInst& host);
};

class UITowerTaskInfo : public TrialPanel {
 public:
  void Create(const TaskInst& floor);
};

class UIEndLessTaskInfo : public TrialPanel {
 public:
  void Create(const TaskInst& tower);
};
