#pragma once

#include <vector>

#include "model/avatars/AvatarInst.h"
#include "platform/ui/Ui.h"

class EffectBase;
class UIAvatarAttribItem;
class UIAvatarItem;
class UIHomeSkillBlock;

// Compares an avatar before and after it has reached a new grade or star. In a battle, closing the panel also leaves
// the battle.
class UIAvatarUpgrade : public Component {
 public:
  static inline Event<UIAvatarUpgrade&, bool /*opened*/> OnUIAvatarUpgradeOpened;
  Event<UIAvatarUpgrade&, bool /*opened*/> OnTheUIAvatarUpgradeOpened;

  enum class Reached { NewGrade, NewStar };
  void Create(AvatarInst& avatar_inst, Reached reached);
  // Lists the hero's skills. `battle_skill_ids` are the skills that had a button in the battle.
  void ShowSkills(const std::vector<int>& battle_skill_ids);
  void OnClickClose() { Object().Destroy(); }

  AvatarInst* MyInst() const { return m_avatar_inst; }
  Ref<Button> UIBtnConfirm;

 private:
  void Created() override;
  void Start() override { RaiseOpened(true); }
  void Destroyed() override;
  void RaiseOpened(bool opened);

  void ShowTitle();
  void PlayOpeningEffect();
  void ShowGradeUp();
  void ShowStarUp();
  void ShowIcons();
  void CreateLockedIcon(int skill_id, const Vec3& place);
  UIHomeSkillBlock* CreateSkillIcon(int skill_id, SceneObject* parent, const Vec3& place);
  Routine PresentNewSkill(int skill_id, Vec3 place, float delay);

  Ref<Sprite> UISpriteIcon, UISpriteBg, AvatarSpriteOne, AvatarSpriteTwo, UISpriteIconBGOne, UISpriteIconBGTwo;
  Ref<Label> UILabelTitle, UILabelName, UILabelGradeOld, UILabelGradeNew, UILabelGradeTips;
  Template<UIAvatarAttribItem> PrefabUIAttribItemOld, PrefabUIAttribItemNew;
  Ref<Grid> AttribRootOld, AttribRootNew;
  Ref<SceneObject> SkillRoot, MyAvatarItemRoot, AvatarIconStarRoot, AvatarStarGridOne, AvatarStarGridTwo;
  Template<UIHomeSkillBlock> PrefabSkillIcon;
  Ref<TweenScale> TweenScaleNewSkill;  // lets the icon of a newly learnt skill grow, before it flies into the list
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
