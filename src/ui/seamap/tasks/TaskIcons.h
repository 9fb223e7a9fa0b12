#pragma once

#include "ui/seamap/map/UITaskItem.h"

class ActivityInst;

// The icon of a chapter or of a level.
class UIChildTaskIcon : public UITaskIconBase {
 public:
  void UpdateStatus() override;

 private:
  void ShowChapter();
  void ShowLevel();
  void ShowMovingSwords();

  Ref<Sprite> UISpriteFlag;

  OPTIONAL_FIELDS(UIChildTaskIcon, UISpriteFlag)
};

// The icon for one of these: the elite levels, the trial of stars, the arena, or a battle against a visiting boss.
class UIChildExtTaskIcon : public UITaskIconBase {
 public:
  void UpdateStatus() override;

 private:
  void ShowNextEliteLevel();
  void ShowArenaCoolDown();
};

// The icon of a level on an explorer's island.
class UIChildExplorerIcon : public UITaskIconBase {
 public:
  void UpdateStatus() override;

 private:
  Ref<Sprite> UISpriteFire;
  Ref<Label> UILabelGrade;

  OPTIONAL_FIELDS(UIChildExplorerIcon, UISpriteFire, UILabelGrade)
};

// The icon of a boss that several tribes fight together. Shows how long he stays, and his hit points.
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
