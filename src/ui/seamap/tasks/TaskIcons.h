#pragma once

#include "ui/seamap/map/UITaskItem.h"

class ActivityInst;

// A chapter on the map, or one of its levels on its board.
class UIChildTaskIcon : public UITaskIconBase {
 public:
  void UpdateStatus() override;

 private:
  void ShowChapter();
  void ShowLevel();

  Ref<Sprite> UISpriteFlag;

  OPTIONAL_FIELDS(UIChildTaskIcon, UISpriteFlag)
};

// What can be played a few times a day: the elite road, the trial of stars, the arena.
class UIChildExtTaskIcon : public UITaskIconBase {
 public:
  void UpdateStatus() override;
};

// A level of an explorer's island.
class UIChildExplorerIcon : public UITaskIconBase {
 public:
  void UpdateStatus() override;

 private:
  Ref<Sprite> UISpriteFire;
  Ref<Label> UILabelGrade;

  OPTIONAL_FIELDS(UIChildExplorerIcon, UISpriteFire, UILabelGrade)
};

// A boss that many fight: while he is there, his time and what is left of him.
class UIChildActTaskIcon : public UITaskIconBase {
 public:
  void UpdateStatus() override;

 private:
  void Start() override;
  void ShowBossHP();

  Ref<ProgressBar> UISliderBossHP;
  Ref<Label> UILabelHpPercent;

  RecordPtr<ActivityInst> m_activity_inst;

  OPTIONAL_FIELDS(UIChildActTaskIcon, UISliderBossHP, UILabelHpPercent)
};

class UITowerTaskIcon : public UITaskIconBase {
 public:
  void UpdateStatus() override;
};

class UIEndLessTaskIcon : public UITaskIconBase {};
