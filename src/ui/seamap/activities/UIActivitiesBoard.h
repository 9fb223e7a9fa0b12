#pragma once

#include <string>

#include "data/rows/TaskRows.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class TaskInst;

// One kind of event, with a button that shows the event's task on the map.
class UIEventTypeItem : public Component {
 public:
  void Create(TaskEventType event_type, TaskInst* task);

 private:
  void ShowTexts(const std::string& name, const std::string& info);
  void OnClickBtn();

  Ref<Label> UILabelName, UILabelInfo;
  Ref<Sprite> UISpriteIcon;
  Ref<Button> UIBtnGoto;

  RecordPtr<TaskInst> m_task_inst;

  FIELDS(UIEventTypeItem, UILabelName, UILabelInfo, UISpriteIcon, UIBtnGoto)
  OPERATIONS(UIEventTypeItem, OnClickBtn)
};

// Lists the special battles that the sea map offers, such as the elite levels and the world boss. There is one
// row for each kind.
class UIActivitiesBoard : public Component {
 private:
  void Start() override;

  Template<UIEventTypeItem> PrefabItem;
  Ref<Grid> ItemRoot;

  RowList<UIEventTypeItem> m_left_btn_list;

  FIELDS(UIActivitiesBoard, PrefabItem, ItemRoot)
};
