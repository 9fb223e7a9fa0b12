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

// The three classes in this file are unused. They belong to an arena that the game does not have, in which warriors
// enter the battle one after the other.

// A slot for one position of a formation.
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
  void ShowExtraTime(const AvatarInst* warrior, int earlier_positions);
  void OnClickItem() { OnUIPKWarriorSlotClicked(*this); }

  Ref<SceneObject> SelectBG;
  Ref<Label> UILabelSpawnTime;
  Ref<Sprite> UISpritePlus;
  Ref<UIAvatarItem> MyAvatarItem;

  FIELDS(UIPKWarriorSlot, MyType, UILabelSpawnTime)
  OPTIONAL_FIELDS(UIPKWarriorSlot, UIBtnBG, SelectBG, UISpritePlus, MyAvatarItem)
  OPERATIONS(UIPKWarriorSlot, OnClickItem)
};

// Unused. Compares the formations of the player and his opponent.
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

  // Shows a tribe's formation in the slots. Returns its strength.
  static int FillSlots(const TribeInst& tribe, const Slots& slots, const Ref<UIPKWarriorSlot>& boss_slot);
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
  AvatarType m_cur_avatar_type;  // whether the player chooses among warriors or bosses; None if the list is closed

  FIELDS(UIPKBattleInfo, BossSlot, TargetBossSlot, WarriorSlots, TargetWarriorSlots, SpawnTimeList, TargetSpawnTimeList,
         UILabelTitle, UILabelTargetTitle, UILabelPoint, UILabelTargetPoint, UIBtnBattle, UIBtnConfirm, PrefabBossIcon,
         PrefabWarriorIcon, AvatarRoot)
  OPTIONAL_FIELDS(UIPKBattleInfo, UISpriteTargetBG, UISpritePK, UITweenAvatarRoot)
  OPERATIONS(UIPKBattleInfo, CloseAvatarIconList, OnClickBattle, OnClickAuto)
};

// Unused. Shows the warrior on one position of a formation, and the seconds until he enters the battle.
class UIPKWarriorItem : public Component {
 public:
  void Create(AvatarInst& avatar, int position);
  void OnWarriorSpawned(const AvatarInst& avatar, int position);

  RecordPtr<AvatarInst> MyInst;
  int MyPos = -1;

 private:
  void Step(float seconds) override;
  void LightUp(bool on);

  Ref<Sprite> UISpriteBG, UISpriteIcon;
  Ref<Label> UILabelName, UILabelCount, UILabelTime;
  Template<EffectBase> PrefabEffect;

  int m_remain_count = 0;
  float m_remain_time = -1;  // seconds until the warrior enters the battle; below 0 while no countdown runs
  SoundClip m_spawn_sound;
  Ref<EffectBase> m_effect;

  FIELDS(UIPKWarriorItem, UISpriteIcon, UILabelName, UILabelCount, UILabelTime)
  OPTIONAL_FIELDS(UIPKWarriorItem, UISpriteBG, PrefabEffect)
};
