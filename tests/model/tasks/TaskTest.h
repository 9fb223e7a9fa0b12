#pragma once

#include "data/rows/TaskRows.h"
#include "model/tasks/TaskInst.h"
#include "tests/model/ModelTest.h"

// Tasks and their boxes. A task's record has the id of its row.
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
