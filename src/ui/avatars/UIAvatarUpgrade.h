#pragma once

#include <vector>

#include "model/avatars/AvatarInst.h"
#include "platform/ui/Ui.h"

class EffectBase;
class UIAvatarAttribItem;
class UIAvatarItem;
class UIHomeSkillBlock;

// An avatar before and after a new grade or star. In a battle it also shows the hero's skills, and its end is that of
// the battle.
class UIAvatarUpgrade : public Component {
 public:
  static inline Event<UIAvatarUpgrade&, bool /*opened*/> OnUIAvatarUpgradeOpened;
  Event<UIAvatarUpgrade&, bool /*opened*/> OnTheUIAvatarUpgradeOpened;

  void Create(AvatarInst& avatar_inst, bool is_upstar);
  // Those of the battle's buttons stand there, those that he has learnt since fly in, and the rest are locked.
  void ShowSkills(const std::vector<int>& battle_skill_ids);
  void OnClickClose() { Object().Destroy(); }

  AvatarInst* MyInst() const { return m_avatar_inst; }
  Ref<Button> UIBtnConfirm;

 private:
  void Created() override;
  void Start() override { TellOpened(true); }
  void Destroyed() override;
  void TellOpened(bool opened);

  void ShowGradeUp();
  void ShowStarUp();
  UIHomeSkillBlock* CreateSkillIcon(int skill_id, SceneObject* parent, const Vec3& place);
  Routine PresentNewSkill(int skill_id, Vec3 place, float delay);

  Ref<Sprite> UISpriteIcon, UISpriteBg, AvatarSpriteOne, AvatarSpriteTwo, UISpriteIconBGOne, UISpriteIconBGTwo;
  Ref<Label> UILabelTitle, UILabelName, UILabelGradeOld, UILabelGradeNew, UILabelGradeTips;
  Template<UIAvatarAttribItem> PrefabUIAttribItemOld, PrefabUIAttribItemNew;
  Ref<Grid> AttribRootOld, AttribRootNew;
  Ref<SceneObject> SkillRoot, MyAvatarItemRoot, AvatarIconStarRoot, AvatarStarGridOne, AvatarStarGridTwo;
  Template<UIHomeSkillBlock> PrefabSkillIcon;
  Ref<TweenScale> TweenScaleNewSkill;  // holds a new skill while it is presented
  Ref<UIAvatarItem> MyAvatarItem;
  Template<EffectBase> PrefabEffectWarrior, PrefabEffectBoss, PrefabEffectHero;
  std::vector<Ref<Sprite>> OldStarList, NextStarList;

  RecordPtr<AvatarInst> m_avatar_inst;

  OPTIONAL_FIELDS(UIAvatarUpgrade, UIBtnConfirm, UISpriteIcon, UISpriteBg, AvatarSpriteOne, AvatarSpriteTwo,
                  UISpriteIconBGOne, UISpriteIconBGTwo, UILabelTitle, UILabelName, UILabelGradeOld, UILabelGradeNew,
                  PrefabUIAttribItemOld, PrefabUIAttribItemNew, AttribRootOld, AttribRootNew, SkillRoot,
                  MyAvatarItemRoot, AvatarIconStarRoot, AvatarStarGridOne, AvatarStarGridTwo, PrefabSkillIcon,
                  TweenScaleNewSkill, MyAvatarItem, PrefabEffectWarrior, PrefabEffectBoss, PrefabEffectHero,
                  OldStarList, NextStarList, UILabelGradeTips)
  OPERATIONS(UIAvatarUpgrade, OnClickClose)
};
