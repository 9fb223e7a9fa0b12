#pragma once

#include "model/base/PayWith.h"
#include "model/base/RecordPtr.h"
#include "ui/common/cards/HoldInfo.h"
#include "ui/common/cards/UIHeroItemBase.h"

class AvatarInst;
struct SkillData;
struct SkillEvolutionData;

// One skill of an avatar, wherever a skill is shown. It can raise the skill and put it to use; held, it describes it.
// What a template has for evolving stays hidden while the avatar knows no evolution of the skill.
class UIHomeSkillBlock : public UIHeroItemBase {
 public:
  static inline Event<UIHomeSkillBlock&> OnHomeSkillBlockOpened;  // after each refresh
  Event<UIHomeSkillBlock&> OnHomeSkillBlockSelected;

  // Skill 0 is an empty slot. `classes` is the stage that the block stands for, 0 for the skill as it is. With
  // has_studied it is shown as learnt, whatever the avatar knows.
  void Create(AvatarInst* avatar_inst, int skill_id, int classes = 0, bool has_studied = false);

  void UpdateStatus() override;
  int UpdateNums() override;
  void UpdateSelection(bool on_select);  // the skill is in use
  void OnOtherHomeSkillBlockSelected(const UIHomeSkillBlock& skill_block);

  void OnClickIcon() override;
  void OnClickUpgrade();
  void OnClickEvolution();
  void OnPurchaseConfirmEvolution() { Evolve(PayWith::GoodsAndDiamonds); }
  void OnClickSelect() { PutIntoSlot(0); }
  void OnClickSelect2();  // into the slot of the present formation

  int SkillID() const { return m_skill_id; }
  const SkillData* MyData() const { return m_skill_data; }
  bool HasStudied() const;
  bool CanUpgrade() const;
  bool CanEvolution() const;
  bool LastReleasePress() const { return m_hold.LastReleasePress; }

  int MyClasses = 0;
  bool IsCurrentSelected = false;

 private:
  void Created() override;
  void Destroyed() override { m_hold.End(); }
  void Pressed(bool pressed) override;

  bool IsOf(int avatar_inst_id) const;
  bool IsOwned() const;  // learnt by an avatar of the tribe
  int Grade() const;
  const SkillEvolutionData* NextEvolution() const;
  void ShowDescription();
  void ShowValue();
  void ShowLocks();
  void ShowEvolution();
  bool Evolve(PayWith pay_with);
  void PutIntoSlot(int slot);
  void OnAvatarInstUpgradeSkill(AvatarInst& avatar, int skill_id);
  void OnAvatarInstStudySkill(int avatar_inst_id, int skill_id);
  void OnAvatarInstEvoSkill(AvatarInst& avatar, int old_id, int next_id);

  bool PressPopup = true;
  Ref<Button> UIBtnStudy, UIBtnSelect, UIBtnSelectForBattleGroup;
  Ref<Label> UILabelType, UILabelActionChance, UILabelCost, UILabelCD;
  Ref<Sprite> UISpriteFinished, UISpriteFromArrow;
  std::vector<Ref<Sprite>> StarList;
  SoundClip AudioClipStudied;

  RecordPtr<AvatarInst> m_avatar_inst;
  int m_skill_id = 0;
  const SkillData* m_skill_data = nullptr;
  bool m_has_studied = false;
  HoldInfo m_hold;

  FIELDS(UIHomeSkillBlock, PressPopup, AudioClipStudied)
  OPTIONAL_FIELDS(UIHomeSkillBlock, UIBtnStudy, UIBtnSelect, UIBtnSelectForBattleGroup, UILabelType,
                  UILabelActionChance, UILabelCost, UILabelCD, UISpriteFinished, UISpriteFromArrow, StarList)
  OPERATIONS(UIHomeSkillBlock, OnClickUpgrade, OnClickEvolution, OnClickSelect, OnClickSelect2)
};
