#include <numeric>

#include "model/avatars/Boss.h"
#include "scene/effects/EffectManager.h"
#include "ui/battle/BattleScreen.h"
#include "ui/battle/controls/BtnCreateFighterByFood.h"
#include "ui/common/cards/UIAvatarItem.h"

void BattleScreen::InitialFighterSlots(int count) {
  m_empty_slot_list.resize(static_cast<std::size_t>(count));
  std::iota(m_empty_slot_list.begin(), m_empty_slot_list.end(), 0);
}

// Removes all cards and their effects, so that all slots are free for the next battle.
void BattleScreen::ClearCards() {
  for (const Ref<BtnCreateFighterByFood>& card : m_fighter_btn_list) {
    if (card) card->Object().Destroy();
  }
  m_fighter_btn_list.clear();
  for (auto& [slot, flame] : m_flames) Discard(flame);
  for (const Ref<UIAvatarItem>& next_warrior : NextFighterList) SetShown(next_warrior, false);
  if (m_boss_btn) m_boss_btn->Object().Destroy();
  m_boss_btn = nullptr;
  InitialFighterSlots(SlotCount);
}

// Creates the card of a warrior in the next free slot, or an empty card if `inst` is null. Returns null if no slot is
// free.
SceneObject* BattleScreen::CreateAvatarIcon(AvatarInst* inst) {
  BtnCreateFighterByFood* card = m_empty_slot_list.empty() ? nullptr : PrefabFighterBtn.Create(FighterBtnRoot.Get());
  if (!card) return nullptr;
  const int slot = m_empty_slot_list.front();
  m_empty_slot_list.erase(m_empty_slot_list.begin());
  m_fighter_btn_list.push_back(card);
  card->Create(inst, slot);
  Listen(card->OnBtnEnabledForHuoYan, &BattleScreen::OnBtnEnabledForHuoYan);  // shows flames below usable cards
  SlideIntoSlot(*card, slot);
  if (inst) OnCreateAvatarIcon(*card);
  return &card->Object();
}

// Lets a new card slide into its slot, from the preview of the next warrior if the screen has one.
void BattleScreen::SlideIntoSlot(BtnCreateFighterByFood& card, int slot) const {
  constexpr Vec3 Below{0, 50};
  const Vec3 place{FighterIconWidth * static_cast<float>(slot)};
  Vec3 start = place;
  if (!NextFighterList.empty()) {
    start = NextFighterList[AttackingTeam]->Object().WorldPosition() - FighterBtnRoot->WorldPosition();
  }
  card.SlideIn(start - Below, place);
}

// Adds a card for the boss whom the player has chosen before the battle. A tired boss gets no card.
void BattleScreen::TakeAlong(AvatarInst& boss) {
  m_boss_btn = Boss::IsTired(boss) ? nullptr : PrefabBossBtn.Create(BossBtnRoot.Get());
  if (!m_boss_btn) return;
  constexpr int NoSlot = -1;
  m_boss_btn->Create(&boss, NoSlot);
  m_boss_btn->SlideIn({0, -200}, {});
}

BtnCreateFighterByFood* BattleScreen::FindCard(const AvatarInst& inst) const {
  for (const Ref<BtnCreateFighterByFood>& card : m_fighter_btn_list) {
    if (card && card->MyInst == &inst) return card.Get();
  }
  return nullptr;
}

// Lets automatic play use a card. This only works while the card is visible and enabled.
void BattleScreen::PressFighterIcon(const AvatarInst& inst) {
  BtnCreateFighterByFood* card = FindCard(inst);
  if (card && card->Object().IsShown() && card->Enable()) card->DoAction();
}

void BattleScreen::UpdateFighterIcons() {
  for (const Ref<BtnCreateFighterByFood>& card : m_fighter_btn_list) {
    if (card) card->UpdateReady();
  }
}

void BattleScreen::IndicateNextFighterIcon(const AvatarInst& inst) {
  if (BtnCreateFighterByFood* card = FindCard(inst)) PointAt(m_indicate_fight_effect, *card);
}

void BattleScreen::ClearIndicateFighterIcon() { Discard(m_indicate_fight_effect); }

SceneObject* BattleScreen::Pedestal(int slot) const {
  return slot < std::ssize(DiZuoList) ? DiZuoList[static_cast<std::size_t>(slot)].Get() : nullptr;
}

// Removes a used card and frees its slot, unless the card can be used again.
void BattleScreen::OnBtnDoAction(BtnCreateIcon& button, bool was_used) {
  auto* card = dynamic_cast<BtnCreateFighterByFood*>(&button);
  if (!card || !was_used) return;
  const bool is_boss_card = m_boss_btn.Get() == card;
  if (is_boss_card) {
    EffectManager::CreateEffect(PrefabEffectPoShui, BossBtnRoot.Get());
    return card->Object().Destroy();
  }
  const bool can_be_used_again = ShowHero;
  if (can_be_used_again) return;
  const bool was_in_slot = std::erase(m_fighter_btn_list, Ref(card)) > 0;
  if (!was_in_slot) return;
  m_empty_slot_list.push_back(card->MyPosition);
  Discard(m_flames[card->MyPosition]);
  EffectManager::CreateEffect(PrefabEffectPoShui, Pedestal(card->MyPosition));
  card->Object().Destroy();
}

// In the last part of a battle, food grows twice as fast (super food). A flame then burns below each card that can be
// used.
void BattleScreen::OnBtnEnabledForHuoYan(BtnCreateFighterByFood& card, bool enabled) {
  if (!IsSuperFood()) return;
  Ref<SceneObject>& flame = m_flames[card.MyPosition];
  if (!enabled) return Discard(flame);
  if (!flame) flame = PrefabEffectHuoYan.Create(Pedestal(card.MyPosition));
}

// Shows which warrior's card the team gets next.
void BattleScreen::OnBuildingHomePKUpdateNext(int team, AvatarInst* inst) {
  if (team >= std::ssize(NextFighterList)) return;
  const Ref<UIAvatarItem>& next = NextFighterList[static_cast<std::size_t>(team)];
  SetShown(next, inst != nullptr);
  if (inst) next->Create(inst);
}
