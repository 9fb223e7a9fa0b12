#include "ui/battle/arena/UIPKBattleInfo.h"

#include <bit>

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

constexpr int ArenaSeats = 6;

// The positions that a warrior holds, as bits. With a second argument, only his positions before that one.
unsigned SeatsOf(const AvatarInst& avatar, int below = ArenaSeats) {
  return static_cast<unsigned>(avatar.ProducedCount) & ((1u << std::clamp(below, 0, ArenaSeats)) - 1);
}

// Extra seconds before a warrior comes from this position: more for each earlier position that he holds, too.
float ExtraWait(const AvatarInst& avatar, int seat) {
  return CommonManager::MyCommonData().PKMultiWarriorPlusTime *
         static_cast<float>(std::popcount(SeatsOf(avatar, seat)));
}

}  // namespace

// Puts a warrior on this position, or clears it (null). If the player's own warrior also holds earlier positions, shows
// the extra time that he needs.
void UIPKWarriorSlot::SetAvatar(AvatarInst* avatar, int position, bool notify) {
  const RecordPtr<AvatarInst> before = MyInst;
  MyInst = avatar;
  SetShown(MyAvatarItem, avatar != nullptr);
  if (MyAvatarItem) MyAvatarItem->Create(nullptr, nullptr, avatar);

  // Shows the extra time of the new warrior. If the position was cleared, shows the time that the old warrior would
  // need on one more position.
  const AvatarInst* warrior = avatar ? avatar : static_cast<AvatarInst*>(before);
  const bool is_own = warrior && warrior->IsMine();
  const int seat = avatar ? position - 1 : ArenaSeats;
  const bool has_extra_time = is_own && SeatsOf(*warrior, seat) != 0;
  SetShown(UILabelSpawnTime, has_extra_time);
  SetText(UILabelSpawnTime, has_extra_time ? "+" + FormatText(Texts::Get("SendCD"), ExtraWait(*warrior, seat)) : "");

  if (MyPosition <= 0) MyPosition = position;
  SetShown(UISpritePlus, !avatar || MyPosition <= 0);
  if (notify && is_own) OnUIPKWarriorSlotChanged(*this, before);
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

// Shows a tribe's warriors in the positions that they hold, and its boss.
int UIPKBattleInfo::FillSlots(const TribeInst& tribe, const Slots& slots, const Ref<UIPKWarriorSlot>& boss_slot) {
  std::vector<AvatarInst*> seated = tribe.RecruitedAvatars(AvatarType::Warrior);
  std::erase_if(seated, [](const AvatarInst* each) { return each->ProducedCount <= 0; });
  for (int seat = 0; seat < std::min<int>(std::ssize(slots), ArenaSeats); ++seat) {
    const auto holder = std::ranges::find_if(seated, [seat](const auto* each) { return SeatsOf(*each) >> seat & 1; });
    slots[seat]->SetAvatar(holder == seated.end() ? nullptr : *holder, seat + 1, false);
  }

  const std::vector<AvatarInst*> bosses = tribe.RecruitedAvatars(AvatarType::Boss);
  const auto boss = std::ranges::find(bosses, 1, &AvatarInst::ProducedCount);
  if (boss_slot) boss_slot->SetAvatar(boss == bosses.end() ? nullptr : *boss, 1, false);
  if (boss != bosses.end()) seated.push_back(*boss);
  return Formations::BattlePoint(seated);
}

// Each warrior comes some seconds after the one before him.
void UIPKBattleInfo::ShowSpawnTimes(const Slots& slots, const std::vector<Ref<Label>>& labels) {
  float time = 0;
  for (int seat = 0; seat < std::ssize(labels); ++seat) {
    const AvatarInst* warrior = seat < std::ssize(slots) ? slots[seat]->MyInst : nullptr;
    if (!warrior || warrior->ProducedCount <= 0) {
      SetText(labels[seat], "");
      continue;
    }
    time += ExtraWait(*warrior, seat);
    SetText(labels[seat], Texts::Get("SendCD"), time);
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
  if (!own || m_cur_avatar_type == slot.MyType) return;
  m_cur_avatar_type = slot.MyType;

  SetShown(UISpritePK, false);
  if (UITweenAvatarRoot) UITweenAvatarRoot->PlayForward();
  const auto fill = [this](UIAvatarItem& icon, AvatarInst* avatar) {
    icon.Create(nullptr, this, avatar);
    if (icon.UIBtnMsgClick) Listen(icon.UIBtnMsgClick->OnClick, [this, &icon] { OnClickIconOf(*icon.MyInst); });
  };
  m_avatar_icon_list.Rebuild(slot.MyType == AvatarType::Boss ? PrefabBossIcon : PrefabWarriorIcon, AvatarRoot,
                             own->RecruitedAvatars(slot.MyType), fill);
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
    if (BossSlot) BossSlot->SetAvatar(&avatar, 1, true);
  } else if (m_cur_slot_idx >= 0 && m_cur_slot_idx < std::ssize(WarriorSlots)) {
    WarriorSlots[m_cur_slot_idx]->SetAvatar(&avatar, m_cur_slot_idx + 1, true);
  }
}

// A position has changed: updates all times. The strength stays that of the stored formation, as changes are not saved.
void UIPKBattleInfo::OnSlotChanged() {
  for (const Ref<UIPKWarriorSlot>& slot : WarriorSlots) slot->SetAvatar(slot->MyInst, slot->MyPosition, false);
  std::vector<AvatarInst*> seated = AccountInfo::MyTribe()->AvatarInstList();
  std::erase_if(seated, [](const AvatarInst* each) {
    return !each->Permanent || each->Type == AvatarType::Hero || each->ProducedCount <= 0;
  });
  SetText(UILabelPoint, Formations::BattlePoint(seated));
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

// Shows the warrior of a position, and how often he will come into the field.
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

// To be called when any position of the tribe has sent out its warrior. If it was this position, it lights up. If this
// position is the next one, its countdown starts.
void UIPKWarriorItem::OnWarriorSpawned(const AvatarInst& avatar, int position) {
  if (!MyInst || !MyInst->MyTribeInst() || avatar.TribeInstID != MyInst->TribeInstID) return;
  const bool is_mine = &avatar == MyInst && position == MyPos;
  SetColor(UISpriteIcon, is_mine ? Palette::White : Palette::Night);
  SetColor(UISpriteBG, is_mine ? Palette::White : Palette::Night);
  if (m_effect) m_effect->RemoveEffect();
  m_effect = nullptr;
  if (is_mine) {
    SetText(UILabelCount, --m_remain_count);
    Common::PlaySound(m_spawn_sound);
    m_effect = EffectManager::CreateEffect(PrefabEffect, &Object());
  }

  // After the last taken position the first one follows again.
  unsigned taken = 0;  // a bit for each position that has a warrior
  for (const AvatarInst* each : MyInst->MyTribeInst()->RecruitedAvatars(AvatarType::Warrior)) taken |= SeatsOf(*each);
  const int end = static_cast<int>(std::bit_width(taken));
  const int next = position + 1 < end ? position + 1 : 0;
  const bool is_next = next == MyPos && m_remain_count > 0;
  m_remain_time = is_next ? CommonManager::MyCommonData().PKWarriorInterval + ExtraWait(*MyInst, MyPos) : -1;
  if (!is_next) SetText(UILabelTime, "");
}

void UIPKWarriorItem::Step(float seconds) {
  if (m_remain_time < 0 || !BattleManager::Instance || !BattleManager::Instance->IsFighting()) return;
  m_remain_time -= seconds;
  ShowTime(UILabelTime, ToInt(m_remain_time));
}
