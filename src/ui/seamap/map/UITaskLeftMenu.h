#pragma once

#include "data/rows/TaskRows.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Countdown.h"
#include "platform/ui/Lists.h"
#include "ui/common/UIPromotionBtn.h"

class TaskInst;

// A task in the menu at the side of the map, with the remaining time of its event. A tap works like a tap on the task's
// icon on the map.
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

// A menu with some of the player's tasks. It slides out of a button at the side of the map.
class UITaskLeftMenu : public Component {
 public:
  // Raised when a menu opens or closes. When one opens, all others close. The owner is the button that opens the menu.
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

// A button that opens the menu for one type of tasks. A badge appears if the player may have something to do.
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

// A button with a caption that opens the menu for one type of tasks.
class UITaskLeftBtn : public UIBtnTaskEvent {
 public:
  void Create(TaskType task_type);

 private:
  int Count() override;
};
