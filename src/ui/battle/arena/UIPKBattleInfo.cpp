#include "ui/battle/arena/UIPKBattleInfo.h"

#include <algorithm>

#include "app/network/CommonNetwork.h"
#include "app/openers/ArenaOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "data/rows/CommonData.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"
#include "platform/ui/DisplayText.h"
#include "scene/avatars/Avatar.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/battle/prepare/Formations.h"
#include "ui/common/cards/UIAvatarItem.h"

COMPONENT(UIPKWarriorSlot)
COMPONENT(UIPKBattleInfo)
COMPONENT(UIPKWarriorItem)

namespace {

// The number of positions in a formation. Their warriors enter the battle one after the other. The same warrior can
// hold several positions.
constexpr int ArenaPositions = 6;

// ProducedCount stores the avatar's positions in the formation. If it is 0, the avatar has none.
bool IsInFormation(const AvatarInst& avatar) { return avatar.ProducedCount > 0; }

// For warriors, ProducedCount has a bit for each position that they hold.
bool HoldsPosition(const AvatarInst& avatar, int position) { return (avatar.ProducedCount >> position & 1) != 0; }

// Counts the positions before `position` that this warrior holds in the formation.
int CountEarlierPositions(const AvatarInst& avatar, int position) {
  int count = 0;
  for (int earlier = 0; earlier < std::min(position, ArenaPositions); ++earlier) {
    if (HoldsPosition(avatar, earlier)) ++count;
  }
  return count;
}

// Returns how many seconds later a warrior enters the battle at `position` if he also holds earlier positions.
float ExtraWait(const AvatarInst& avatar, int position) {
  return CommonManager::MyCommonData().PKMultiWarriorPlusTime *
         static_cast<float>(CountEarlierPositions(avatar, position));
}

// Returns the next position in the formation. After the last position with a warrior, returns 0, the first position.
int PositionAfter(const TribeInst& tribe, int position) {
  int last_taken = -1;
  for (const AvatarInst* each : tribe.RecruitedAvatars(AvatarType::Warrior)) {
    for (int held = 0; held < ArenaPositions; ++held) {
      if (HoldsPosition(*each, held)) last_taken = std::max(last_taken, held);
    }
  }
  return position < last_taken ? position + 1 : 0;
}

}  // namespace

// Puts a warrior or boss into this slot, or clears the slot if `avatar` is null. `position` counts from 1.
void UIPKWarriorSlot::SetAvatar(AvatarInst* avatar, int position, bool notify) {
  const RecordPtr<AvatarInst> previous_warrior = MyInst;
  MyInst = avatar;
  const bool has_position = MyPosition > 0;
  if (!has_position) MyPosition = position;  // the slot keeps its first position
  SetShown(MyAvatarItem, avatar != nullptr);
  if (MyAvatarItem) MyAvatarItem->Create(avatar);
  SetShown(UISpritePlus, !avatar || MyPosition <= 0);

  const AvatarInst* changed_warrior = avatar;
  if (avatar) {
    ShowExtraTime(avatar, /*earlier_positions=*/position - 1);
  } else {
    changed_warrior = previous_warrior;
    ShowExtraTime(previous_warrior, /*earlier_positions=*/ArenaPositions);
  }
  if (notify && changed_warrior && changed_warrior->IsMine()) OnUIPKWarriorSlotChanged(*this, previous_warrior);
}

void UIPKWarriorSlot::ShowExtraTime(const AvatarInst* warrior, int earlier_positions) {
  const bool is_own = warrior && warrior->IsMine();
  const bool has_extra_time = is_own && CountEarlierPositions(*warrior, earlier_positions) > 0;
  SetShown(UILabelSpawnTime, has_extra_time);
  std::string text;
  if (has_extra_time) text = "+" + FormatText(Texts::Get("SendCD"), ExtraWait(*warrior, earlier_positions));
  SetText(UILabelSpawnTime, text);
}

// --- the panel ---

UIPKBattleInfo* UIManager::ShowUIPKBattleInfo(int tribe_inst_id) { return Replace<UIPKBattleInfo>(tribe_inst_id); }

void UIPKBattleInfo::Created() {
  if (UITweenAvatarRoot) {
    UITweenAvatarRoot->Reset();
    UITweenAvatarRoot->Stop();
  }
  UIGameBehavier::Created();
  Listen(UIPKWarriorSlot::OnUIPKWarriorSlotClicked, &UIPKBattleInfo::OnSlotClicked);
  Listen(UIPKWarriorSlot::OnUIPKWarriorSlotChanged, &UIPKBattleInfo::OnSlotChanged);
}

void UIPKBattleInfo::Create(int target_tribe_id) {
  m_target_tribe_id = target_tribe_id;
  const TribeInst* target = TribeInfo::GetInst(target_tribe_id);
  if (target) SetText(UILabelTitle, Texts::Get("PKTarget"), DisplayName(target->Name));
  SetShown(UISpriteTargetBG, target != nullptr);
  SetShown(UILabelTargetTitle, target != nullptr);
  SetShown(UIBtnBattle, target != nullptr);
  SetShown(UIBtnConfirm, !target);
}

void UIPKBattleInfo::Start() {
  UIGameBehavier::Start();
  if (const TribeInst* target = TribeInfo::GetInst(m_target_tribe_id)) {
    SetText(UILabelTargetPoint, FillSlots(*target, TargetWarriorSlots, TargetBossSlot));
    ShowSpawnTimes(TargetWarriorSlots, TargetSpawnTimeList);
  }
  OnClickAuto();
  OnUIPKBattleInfoOpened(*this, true);
}

void UIPKBattleInfo::Destroyed() {
  UIGameBehavier::Destroyed();
  OnUIPKBattleInfoOpened(*this, false);
}

// Shows a tribe's warriors on their positions of the formation, and the boss that helps them. Returns their total
// strength.
int UIPKBattleInfo::FillSlots(const TribeInst& tribe, const Slots& slots, const Ref<UIPKWarriorSlot>& boss_slot) {
  std::vector<AvatarInst*> fighters = tribe.RecruitedAvatars(AvatarType::Warrior);
  std::erase_if(fighters, [](const AvatarInst* each) { return !IsInFormation(*each); });
  for (int i = 0; i < std::min<int>(std::ssize(slots), ArenaPositions); ++i) {
    const auto holder = std::ranges::find_if(fighters, [i](const auto* each) { return HoldsPosition(*each, i); });
    slots[i]->SetAvatar(holder == fighters.end() ? nullptr : *holder, i + 1, /*notify=*/false);
  }

  AvatarInst* helping_boss = nullptr;
  for (AvatarInst* boss : tribe.RecruitedAvatars(AvatarType::Boss)) {
    const bool helps = boss->ProducedCount == 1;  // for a boss, 1 means that he helps the warriors
    if (helps && !helping_boss) helping_boss = boss;
  }
  if (boss_slot) boss_slot->SetAvatar(helping_boss, 1, /*notify=*/false);
  if (helping_boss) fighters.push_back(helping_boss);
  return Formations::BattlePoint(fighters);
}

// Shows for each slot when its warrior enters the battle.
void UIPKBattleInfo::ShowSpawnTimes(const Slots& slots, const std::vector<Ref<Label>>& labels) {
  float time = 0;
  for (int i = 0; i < std::ssize(labels); ++i) {
    const AvatarInst* warrior = i < std::ssize(slots) ? slots[i]->MyInst : nullptr;
    if (!warrior || !IsInFormation(*warrior)) {
      SetText(labels[i], "");
      continue;
    }
    time += ExtraWait(*warrior, i);
    SetText(labels[i], Texts::Get("SendCD"), time);
    time += CommonManager::MyCommonData().PKWarriorInterval;
  }
}

void UIPKBattleInfo::Select(const UIPKWarriorSlot* slot) {
  for (const Ref<UIPKWarriorSlot>& each : WarriorSlots) each->SetSelected(each.Get() == slot);
  if (BossSlot) BossSlot->SetSelected(BossSlot.Get() == slot);
}

// Opens the list of warriors, or of bosses, from which the player can choose for this position.
void UIPKBattleInfo::OnSlotClicked(UIPKWarriorSlot& slot) {
  m_cur_slot_idx = slot.MyPosition - 1;
  Select(&slot);
  const TribeInst* own = AccountInfo::MyTribe();
  const bool is_list_open = m_cur_avatar_type == slot.MyType;
  if (!own || is_list_open) return;
  m_cur_avatar_type = slot.MyType;

  SetShown(UISpritePK, false);  // until the list closes
  if (UITweenAvatarRoot) UITweenAvatarRoot->PlayForward();
  const auto fill = [this](UIAvatarItem& icon, AvatarInst* avatar) {
    icon.Create(/*building=*/nullptr, this, avatar);
    if (icon.UIBtnMsgClick) Listen(icon.UIBtnMsgClick->OnClick, [this, &icon] { OnClickIconOf(*icon.MyInst); });
  };
  const Template<UIAvatarItem>& prefab = slot.MyType == AvatarType::Boss ? PrefabBossIcon : PrefabWarriorIcon;
  m_avatar_icon_list.Rebuild(prefab, AvatarRoot, own->RecruitedAvatars(slot.MyType), fill);
  OnUIPKBattleInfoUpdateSelectList(*this);
}

void UIPKBattleInfo::CloseAvatarIconList() {
  SetShown(UISpritePK, true);
  if (UITweenAvatarRoot) UITweenAvatarRoot->PlayReverse();
  m_cur_avatar_type = AvatarType::None;
  Select(nullptr);
}

void UIPKBattleInfo::OnClickIconOf(AvatarInst& avatar) {
  if (avatar.Type == AvatarType::Boss) {
    if (BossSlot) BossSlot->SetAvatar(&avatar, 1, /*notify=*/true);
  } else if (m_cur_slot_idx >= 0 && m_cur_slot_idx < std::ssize(WarriorSlots)) {
    WarriorSlots[m_cur_slot_idx]->SetAvatar(&avatar, m_cur_slot_idx + 1, /*notify=*/true);
  }
}

// Updates the panel after the player has put a warrior or a boss into a slot.
void UIPKBattleInfo::OnSlotChanged() {
  for (const Ref<UIPKWarriorSlot>& slot : WarriorSlots) {
    slot->SetAvatar(slot->MyInst, slot->MyPosition, /*notify=*/false);
  }
  std::vector<AvatarInst*> stored_formation = AccountInfo::MyTribe()->AvatarInstList();
  std::erase_if(stored_formation, [](const AvatarInst* each) {
    return !each->Permanent || each->Type == AvatarType::Hero || !IsInFormation(*each);
  });
  SetText(UILabelPoint, Formations::BattlePoint(stored_formation));
  ShowSpawnTimes(WarriorSlots, SpawnTimeList);
}

void UIPKBattleInfo::OnClickAuto() {
  const TribeInst* own = AccountInfo::MyTribe();
  if (!own) return;
  SetText(UILabelPoint, FillSlots(*own, WarriorSlots, BossSlot));
  ShowSpawnTimes(WarriorSlots, SpawnTimeList);
}

void UIPKBattleInfo::OnClickBattle() {
  if (m_target_tribe_id <= 0 || !BattleInfo::Instance().BeginCombatPK(m_target_tribe_id)) return;
  CloseUI();
}

// --- during the battle ---

// Shows the warrior on one position of a formation, and how many times he will enter the battle from there. Also loads
// the sound that is played each time.
void UIPKWarriorItem::Create(AvatarInst& avatar, int position) {
  MyInst = &avatar;
  MyPos = position;
  m_remain_count = CommonManager::MyCommonData().PKWarriorWaves;
  SetText(UILabelCount, m_remain_count);
  const AvatarData* row = avatar.MyData();
  if (!row) return;
  SetSprite(UISpriteIcon, row->Icon);
  SetText(UILabelName, row->Name);
  const SceneObject* figure = CommonNetwork::LoadResource(ResourceType::Avatar, row->PrefabName);
  if (figure && figure->Get<Avatar>()) m_spawn_sound = figure->Get<Avatar>()->AudioOnSpawn;
}

// To be called when a warrior has entered the battle. If the warrior of this item is next, starts the countdown to his
// entry.
void UIPKWarriorItem::OnWarriorSpawned(const AvatarInst& avatar, int position) {
  if (!MyInst || !MyInst->MyTribeInst() || avatar.TribeInstID != MyInst->TribeInstID) return;
  // Compares the position, too, because the same warrior can hold several positions.
  const bool is_mine = &avatar == MyInst && position == MyPos;
  LightUp(is_mine);
  if (is_mine) {
    --m_remain_count;  // how many times this warrior will still enter the battle from this position
    SetText(UILabelCount, m_remain_count);
    Common::PlaySound(m_spawn_sound);
  }

  const bool is_next = PositionAfter(*MyInst->MyTribeInst(), position) == MyPos && m_remain_count > 0;
  if (is_next) {
    m_remain_time = CommonManager::MyCommonData().PKWarriorInterval + ExtraWait(*MyInst, MyPos);
  } else {
    m_remain_time = -1;  // no countdown
    SetText(UILabelTime, "");
  }
}

void UIPKWarriorItem::LightUp(bool on) {
  SetColor(UISpriteIcon, on ? Palette::White : Palette::Night);
  SetColor(UISpriteBG, on ? Palette::White : Palette::Night);
  if (m_effect) m_effect->RemoveEffect();
  m_effect = on ? EffectManager::CreateEffect(PrefabEffect, &Object()) : nullptr;
}

void UIPKWarriorItem::Step(float seconds) {
  if (m_remain_time < 0 || !BattleManager::Instance || !BattleManager::Instance->IsFighting()) return;
  m_remain_time -= seconds;
  ShowTime(UILabelTime, ToInt(m_remain_time));
}
