#pragma once

#include "model/base/Teams.h"
#include "platform/ui/Ui.h"

class FightSkill;

// The banner that flies in from a team's side and names a great skill. See Common::ShowPopFullScreenTips.
class UIPopFullScreenTips : public Component {
 public:
  void Create(FightSkill& skill, int idx);  // so many of its team are open already
  bool IsAbout(const FightSkill& skill) const;
  int Team() const { return m_team; }
  static bool IsAnyOpen();
  void CloseUI() { Object().Destroy(); }

 private:
  Ref<Sprite> UISpriteIcon, UISpriteStreak;
  Ref<Label> UILabelTips;
  Ref<TweenPosition> TweenPositionStart;
  Template<SceneObject> PrefabBossSkill;  // where the enemy's chief casts
  Ref<SceneObject> BossSkillRoot;

  int m_team = AttackingTeam;
  int m_owner_id = 0, m_skill_id = 0;

  FIELDS(UIPopFullScreenTips, UISpriteIcon, UISpriteStreak, UILabelTips, TweenPositionStart)
  OPTIONAL_FIELDS(UIPopFullScreenTips, PrefabBossSkill, BossSkillRoot)
};
