#pragma once

#include "model/base/Teams.h"
#include "platform/ui/Ui.h"

class FightSkill;

// A banner with the name of a powerful skill. It flies in from the side of the caster's team. See
// Common::ShowPopFullScreenTips.
class UIPopFullScreenTips : public Component {
 public:
  void Create(FightSkill& skill, int idx);  // idx: how many banners of this team are open already
  bool IsAbout(const FightSkill& skill) const;
  int Team() const { return m_team; }
  static bool IsAnyOpen();
  void CloseUI() { Object().Destroy(); }

 private:
  void FlyIn(int open_banners);
  Ref<Sprite> UISpriteIcon, UISpriteStreak;
  Ref<Label> UILabelTips;
  Ref<TweenPosition> TweenPositionStart;
  Template<SceneObject> PrefabBossSkill;  // added to the banner if the caster is the enemy's chief
  Ref<SceneObject> BossSkillRoot;

  int m_team = AttackingTeam;
  int m_owner_id = 0, m_skill_id = 0;

  FIELDS(UIPopFullScreenTips, UISpriteIcon, UISpriteStreak, UILabelTips, TweenPositionStart)
  OPTIONAL_FIELDS(UIPopFullScreenTips, PrefabBossSkill, BossSkillRoot)
};
