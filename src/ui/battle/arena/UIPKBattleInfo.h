#pragma once

#include <string>
#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "data/rows/AvatarRows.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"

class AvatarInst;
class EffectBase;
class TribeInst;
class UIAvatarItem;

// An arena line-up of six seats that send their warriors one after the other; a warrior's ProducedCount has a bit for
// each of his seats. No battle is fought by it, and no button leads to these three.

class UIPKWarriorSlot : public Component {
 public:
  static inline Event<UIPKWarriorSlot&, AvatarInst* /*before*/> OnUIPKWarriorSlotChanged;
  static inline Event<UIPKWarriorSlot&> OnUIPKWarriorSlotClicked;

  void SetAvatar(AvatarInst* avatar, int position, bool notify);
  void SetSelected(bool selected) { SetShown(SelectBG, selected); }

  AvatarType MyType = AvatarType::Warrior;
  int MyPosition = 0;  // from 1
  RecordPtr<AvatarInst> MyInst;
  Ref<Button> UIBtnBG;

 private:
  void Created() override { SetSelected(false); }
  void OnClickItem() { OnUIPKWarriorSlotClicked(*this); }

  Ref<SceneObject> SelectBG;
  Ref<Label> UILabelSpawnTime;
  Ref<Sprite> UISpritePlus;
  Ref<UIAvatarItem> MyAvatarItem;

  FIELDS(UIPKWarriorSlot, MyType, UILabelSpawnTime)
  OPTIONAL_FIELDS(UIPKWarriorSlot, UIBtnBG, SelectBG, UISpritePlus, MyAvatarItem)
  OPERATIONS(UIPKWarriorSlot, OnClickItem)
};

// Both line-ups, with the time at which each seat sends. What the player chooses here is only shown.
class UIPKBattleInfo : public UIGameBehavier {
 public:
  static inline Event<UIPKBattleInfo&, bool /*opened*/> OnUIPKBattleInfoOpened;
  static inline Event<UIPKBattleInfo&> OnUIPKBattleInfoUpdateSelectList;

  void Create(int target_tribe_id);

 private:
  using Slots = std::vector<Ref<UIPKWarriorSlot>>;

  void Created() override;
  void Start() override;
  void Destroyed() override;

  static int FillSlots(const TribeInst& tribe, const Slots& slots,
                       const Ref<UIPKWarriorSlot>& boss_slot);  // its points
  static void ShowSpawnTimes(const Slots& slots, const std::vector<Ref<Label>>& labels);
  void Select(const UIPKWarriorSlot* slot);
  void OnSlotClicked(UIPKWarriorSlot& slot);
  void OnSlotChanged();
  void OnClickIconOf(AvatarInst& avatar);
  void CloseAvatarIconList();
  void OnClickBattle();
  void OnClickAuto();

  Ref<UIPKWarriorSlot> BossSlot, TargetBossSlot;
  Slots WarriorSlots, TargetWarriorSlots;
  std::vector<Ref<Label>> SpawnTimeList, TargetSpawnTimeList;
  Ref<Label> UILabelTitle, UILabelTargetTitle, UILabelPoint, UILabelTargetPoint;
  Ref<Sprite> UISpriteTargetBG, UISpritePK;
  Ref<Button> UIBtnBattle, UIBtnConfirm;
  Template<UIAvatarItem> PrefabBossIcon, PrefabWarriorIcon;
  Ref<Grid> AvatarRoot;
  Ref<TweenScale> UITweenAvatarRoot;

  int m_target_tribe_id = 0;
  RowList<UIAvatarItem> m_avatar_icon_list;
  int m_cur_slot_idx = -1;
  AvatarType m_cur_avatar_type;  // of the icons

  FIELDS(UIPKBattleInfo, BossSlot, TargetBossSlot, WarriorSlots, TargetWarriorSlots, SpawnTimeList, TargetSpawnTimeList,
         UILabelTitle, UILabelTargetTitle, UILabelPoint, UILabelTargetPoint, UIBtnBattle, UIBtnConfirm, PrefabBossIcon,
         PrefabWarriorIcon, AvatarRoot)
  OPTIONAL_FIELDS(UIPKBattleInfo, UISpriteTargetBG, UISpritePK, UITweenAvatarRoot)
  OPERATIONS(UIPKBattleInfo, CloseAvatarIconList, OnClickBattle, OnClickAuto)
};

// A seat during the battle: its waves that are left, and the time until the next.
class UIPKWarriorItem : public Component {
 public:
  void Create(AvatarInst& avatar, int position);
  void OnWarriorSpawned(const AvatarInst& avatar, int position);

  RecordPtr<AvatarInst> MyInst;
  int MyPos = -1;

 private:
  void Step(float seconds) override;

  Ref<Sprite> UISpriteBG, UISpriteIcon;
  Ref<Label> UILabelName, UILabelCount, UILabelTime;
  Template<EffectBase> PrefabEffect;

  int m_remain_count = 0;
  float m_remain_time = -1;  // below 0 while it is not the next
  SoundClip m_spawn_sound;
  Ref<EffectBase> m_effect;

  FIELDS(UIPKWarriorItem, UISpriteIcon, UILabelName, UILabelCount, UILabelTime)
  OPTIONAL_FIELDS(UIPKWarriorItem, UISpriteBG, PrefabEffect)
};
