#pragma once

#include "model/base/PayWith.h"
#include "model/base/RecordPtr.h"
#include "ui/common/cards/HoldInfo.h"
#include "ui/common/cards/UIHeroItemBase.h"

class AvatarInst;
struct SkillData;
struct SkillEvolutionData;

// Shows one skill of an avatar on a panel. The player can upgrade the skill and put it into a slot. While he presses
// the block, a pop-up describes the skill.
class UIHomeSkillBlock : public UIHeroItemBase {
 public:
  // Raised after each update, but not if the block has no skill or no avatar.
  static inline Event<UIHomeSkillBlock&> OnHomeSkillBlockOpened;
  Event<UIHomeSkillBlock&> OnHomeSkillBlockSelected;

  // `skill_id`: 0 for an empty slot. `classes`: the skill's evolution stage, shown as stars; 0 for no stars.
  // `has_studied`: shows the skill as learnt, even if it is not.
  void Create(AvatarInst* avatar_inst, int skill_id, int classes = 0, bool has_studied = false);

  void UpdateStatus() override;
  int UpdateNums() override;
  void UpdateSelection(bool on_select);  // marks the skill as selected, or removes the mark
  void OnOtherHomeSkillBlockSelected(const UIHomeSkillBlock& skill_block);

  void OnClickIcon() override;
  void OnClickUpgrade();
  void OnClickEvolution();
  void OnPurchaseConfirmEvolution() { Evolve(PayWith::GoodsAndDiamonds); }
  void OnClickSelect() { PutIntoSlot(0); }
  void OnClickSelect2();  // puts the skill into the slot that belongs to the current formation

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
  bool IsOwned() const;  // a recruited avatar has learnt the skill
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
