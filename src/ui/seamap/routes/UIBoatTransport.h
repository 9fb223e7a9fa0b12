#pragma once

#include "model/tasks/TaskInst.h"
#include "platform/ui/Countdown.h"
#include "ui/seamap/routes/BoatBase.h"

class UIRootBoxItem;
struct TaskData;

// The boat that carries a port's gold to the port's first island. It stops at treasure and at pirates.
class UIBoatTransport : public BoatBase {
 public:
  void Create(TaskInst& port);
  void OnClickBoat();

  TaskInst* MyTaskInst() const { return m_task_inst; }

 private:
  std::string PictureName(int heading) const override { return "BoatG" + std::to_string(heading); }

  std::vector<UIRootBoxItem*> BoxesHere() const;
  void SailOn();
  void Arrive();
  void TryFinishBoat();

  Ref<Label> UILabelTime;

  RecordPtr<TaskInst> m_task_inst;
  const TaskData* m_target_data = nullptr;  // the island at the end of the route
  int m_last_root_spot = 0;                 // the point where the boat is, or to which it sails
  Countdown m_countdown;

  OPTIONAL_FIELDS(UIBoatTransport, UILabelTime)
  OPERATIONS(UIBoatTransport, OnClickBoat)
};
