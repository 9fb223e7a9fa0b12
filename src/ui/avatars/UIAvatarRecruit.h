#pragma once

#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIGameBehavier.h"
#include "model/base/RecordPtr.h"

class AvatarInst;
class EffectBase;
class UIAvatarItem;
class UICommonAttribItem;
class UIHomeSkillBlock;

// Presents an avatar that has joined the tribe, with attributes and skill.
class UIAvatarRecruit : public UIGameBehavier {
 public:
  // Raised in this order when the panel closes. The avatar is null if the panel had none to show.
  Event<AvatarInst*> OnAvatarRecruitFinish;
  static inline Event<AvatarInst*> OnUIAvatarRecruitFinish;
  Event<UIAvatarRecruit&> OnAvatarRecruitFinishFromBattleResult;

  void Create(AvatarInst& avatar_inst, const RecruitView& view);
  void Create(int proto_id, const RecruitView& view);
  void OnClickConfirm() { CloseUI(); }

  Ref<Button> UIBtnContinue;

 private:
  void Destroyed() override;
  void CreateAttribItems(const AvatarInst& avatar);
  void ShowSkillInfo();
  void CreateAvatarItem();

  Ref<Label> UILabelTitle, UILabelInfo, UILabelName, UILabelRecruitTips;
  Template<UICommonAttribItem> PrefabAttribItem;
  Ref<Grid> AttribRoot;
  Template<EffectBase> PrefabEffectStart;
  Ref<UIAvatarItem> MyAvatarItem;
  Ref<UIHomeSkillBlock> MySkillItem;
  SoundClip AudioClipRecruit;

  RecordPtr<AvatarInst> m_avatar_inst;

  FIELDS(UIAvatarRecruit, AudioClipRecruit)
  OPTIONAL_FIELDS(UIAvatarRecruit, UILabelTitle, UILabelInfo, UILabelName, UILabelRecruitTips, PrefabAttribItem,
                  AttribRoot, PrefabEffectStart, MyAvatarItem, MySkillItem, UIBtnContinue)
  OPERATIONS(UIAvatarRecruit, OnClickConfirm)
};
