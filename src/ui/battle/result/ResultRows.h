#pragma once

#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class AvatarInst;
struct AvatarResult;

// A piece of advice after a defeat. `index` chooses one of the texts "FailTipTitle0", "FailTipTitle1" and so on.
class UIFailTips : public Component {
 public:
  void Create(int index);

 private:
  Ref<Label> UILabelTitle, UILabelInfo;
  Ref<Sprite> UISpriteIcon;
  FIELDS(UIFailTips, UISpriteIcon, UILabelTitle, UILabelInfo)
};

// A row with a warrior's results in a battle: how many of his units came into the field, how many enemies they killed,
// and how many of them died.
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

// A row with a warrior's results and the experience that he gains. Creating the row adds the experience to his record.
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
