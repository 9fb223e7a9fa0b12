#pragma once

#include "data/rows/TaskRows.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Countdown.h"
#include "platform/ui/Lists.h"
#include "ui/common/UIPromotionBtn.h"

class TaskInst;

// One task in the menu of its type: what its event is waiting for. A tap does what one on its icon does.
class UITaskButton : public Component {
 public:
  void Create(TaskInst& task);

 private:
  void Created() override;
  void UpdateTime();
  void OnClickItem();

  Ref<Sprite> UISpriteIcon;
  Ref<UINums> UINumsIcon;
  Ref<Label> UILabelTime, UILabelName, UILabelInfo;

  RecordPtr<TaskInst> m_task_inst;

  OPTIONAL_FIELDS(UITaskButton, UISpriteIcon, UINumsIcon, UILabelTime, UILabelName, UILabelInfo)
  OPERATIONS(UITaskButton, OnClickItem)
};

// The player's tasks of one type, in a row that slides out of a button at the side of the map.
class UITaskLeftMenu : public Component {
 public:
  // One menu is open at a time: all others close when they hear of it.
  static inline Event<SceneObject* /*owner*/, bool /*opened*/> OnTaskLeftMemuOpen;

  void Create(SceneObject& owner, TaskType task_type);
  void CloseUI();

 private:
  void Destroyed() override { OnTaskLeftMemuOpen(Owner.Get(), false); }

  Ref<Sprite> UISpriteBG;
  Ref<SceneObject> BattleRoot;
  Template<UITaskButton> PrefabUIBattleBtn;
  Ref<Tween> TweenBG;
  float BtnWidth = 90;

  Ref<SceneObject> Owner;
  RowList<UITaskButton> m_battle_btn_list;

  FIELDS(UITaskLeftMenu, UISpriteBG, BattleRoot, PrefabUIBattleBtn, BtnWidth)
  OPTIONAL_FIELDS(UITaskLeftMenu, TweenBG)
  OPERATIONS(UITaskLeftMenu, CloseUI)
};

// Opens the menu of a type of tasks. Its badge tells that one of them needs the player.
class UIBtnTaskEvent : public UIPromotionBtn {
 public:
  static inline Event<TaskType> OnTaskLeftBtnClick;

  void OnClickIcon() override;

 protected:
  void Subscribe() override;
  int Count() override;

  TaskType MyTaskType;

 private:
  void CloseLeftMenu();

  Template<UITaskLeftMenu> PrefabUITaskLeftMenu;

  Ref<UITaskLeftMenu> m_left_menu;

  FIELDS(UIBtnTaskEvent, MyTaskType, PrefabUITaskLeftMenu)
};

// The same with the name of its type, and with a badge that counts all tasks whose event is on.
class UITaskLeftBtn : public UIBtnTaskEvent {
 public:
  void Create(TaskType task_type);

 private:
  int Count() override;
};
