#pragma once

#include "data/rows/TaskRows.h"
#include "model/tasks/TaskInst.h"
#include "tests/model/ModelTest.h"

// For tests with tasks and their boxes. The record of a task has the same id as its row in the table.
class TaskTest : public ModelTest {
 protected:
  static TaskData* AddTaskRow(int id, int type, int event = TaskEventType::None, int parent = 0) {
    TaskData* row = AddRow(DataBank().TaskDB, id);
    row->Type = type;
    row->EventTypeValue = event;
    row->ParentID = parent;
    return row;
  }
  static TaskInst* AddTask(int id, int stars = 0) {
    TaskInst* task = Add<TaskInst>(id, id);
    task->FinishStars = stars;
    return task;
  }
  static BoxInst* AddBox(int id, const TaskInst& task, BoxType type, const ProductStacks& products = {}) {
    BoxInst* box = Make<BoxInst>(id);
    box->Type = type;
    box->BindTargetTypeValue = BindTargetType::TaskInstID;
    box->BindInstID = task.ID;
    SplitStacks(products, box->ProductIDs, box->ProductNums);
    BoxInfo::UpdateInst(*box);
    return box;
  }
};
