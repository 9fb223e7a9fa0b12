#pragma once

#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class AvatarInst;
struct AvatarResult;

// What a player can do after a defeat.
class UIFailTips : public Component {
 public:
  void Create(int index);

 private:
  Ref<Label> UILabelTitle, UILabelInfo;
  Ref<Sprite> UISpriteIcon;
  FIELDS(UIFailTips, UISpriteIcon, UILabelTitle, UILabelInfo)
};

// What a warrior has done in the battle.
class UIAvatarResultItem : public Component {
 public:
  void Create(const AvatarInst& avatar, const AvatarResult& result);

 protected:
  Ref<Label> UILabelGrade;
  Ref<ProgressBar> UISliderExp;

 private:
  Ref<Sprite> UISpriteIcon;
  Ref<Label> UILabelName, UILabelSpawnCount, UILabelKillCount, UILabelDeathCount;
  Ref<Grid> VictimRoot;
  Template<Sprite> PrefabVictim;
  RowList<Sprite> m_victims;

  FIELDS(UIAvatarResultItem, UISpriteIcon, UILabelName, UILabelGrade, UISliderExp, UILabelSpawnCount, UILabelKillCount,
         UILabelDeathCount, VictimRoot, PrefabVictim)
};

// The same with experience, which it gives him. His bar fills once for each grade that he gains.
class UIAvatarResultItemAddExp : public UIAvatarResultItem {
 public:
  void Create(AvatarInst& avatar, const AvatarResult& result, int exp, float delay);

 private:
  void Grow();

  Ref<TweenScale> TweenScaleGrade;

  int m_shown_grade = 0, m_new_grade = 0;
  float m_new_share = 0;
  TimedCall m_growing;

  OPTIONAL_FIELDS(UIAvatarResultItemAddExp, TweenScaleGrade)
};
