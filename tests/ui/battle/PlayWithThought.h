#pragma once

#include <algorithm>
#include <vector>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/SkillRows.h"
#include "model/avatars/AvatarInst.h"
#include "scene/avatars/Avatar.h"
#include "ui/battle/BattleScreen.h"
#include "ui/battle/controls/BtnCreateFighterByFood.h"
#include "ui/battle/controls/BtnCreateSkill.h"

// Whether at least three enemies, not counting heroes, stand close together at the front. Then a skill is worth using.
inline bool MeetsACrowd(const BattleScreen& battle) {
  constexpr float Reach = 170;
  constexpr int Crowd = 3;
  const UnitList& enemies = battle.TotalAvatarList[DefendingTeam];
  const Avatar* front = enemies.First([](const Avatar& unit) { return !unit.IsHero(); });
  return front && std::ranges::count_if(enemies.Units(), [front](const Avatar* unit) {
                    return !unit->IsHero() && std::abs(unit->CurPos().x - front->CurPos().x) < Reach;
                  }) >= Crowd;
}

// Plays the card of one warrior, so that there are about as many melee fighters as ranged ones. Chooses the melee
// fighter with the most hit points per food, or the ranged fighter with the strongest attack per food. If this card
// cannot be played yet, plays none, to save food.
inline void PlayBestCard(const BattleScreen& battle) {
  int in_front = 0, behind = 0;
  for (const Avatar* unit : battle.TotalAvatarList[AttackingTeam].Units()) {
    if (!unit->IsHero()) ++(unit->MyData()->LongShot ? behind : in_front);
  }
  const bool wants_melee = in_front <= behind;
  const auto worth = [wants_melee](const Ref<BtnCreateFighterByFood>& card) {
    const AvatarInst& warrior = *card->MyInst;
    const float use = wants_melee ? warrior.CurHP() : warrior.CurAttPhysx() + warrior.CurAttMagic();
    return std::pair(warrior.MyData()->LongShot != wants_melee, use / static_cast<float>(warrior.CurCost()));
  };
  const std::vector<Ref<BtnCreateFighterByFood>>& cards = battle.FighterBtnList();
  const auto best = std::ranges::max_element(cards, {}, worth);
  if (best != cards.end() && (*best)->Enable()) (*best)->UIBtnClick->Click();
}

// Whether the unit has a skill that hits only heroes.
inline bool SinglesOutHeroes(const Avatar& unit) {
  return std::ranges::any_of(unit.MyInst()->CurSkillIDs, [](int id) {
    const SkillData* skill = DataBank().SkillDB.Find(id);
    return skill && skill->AvatarType == AvatarType::Hero;
  });
}

// Steers the chief like a careful player. Usually the chief fights automatically. A wounded chief steps back in two
// cases:
// 1. An enemy is near, and no warrior stands in front of the chief.
// 2. An enemy with a skill that hits only heroes (`leader`) is not far enough away.
inline void KeepBehindTheShields(BattleScreen& battle) {
  constexpr float Near = 260,  // case 1: an enemy who is closer than this counts as near
      BehindThem = 60,         // case 1: to protect a chief who steps back, a warrior must be this far in front of him
      Away = 850;              // case 2: the `leader` is far enough away from here on
  const Avatar* hero = battle.ShowHero ? battle.HeroAvatarList[AttackingTeam].Get() : nullptr;
  if (!hero) return;
  const float x = hero->CurPos().x;
  const Avatar* shield = battle.TotalAvatarList[AttackingTeam].First([](const Avatar& unit) { return !unit.IsHero(); });
  const Avatar* enemy = battle.TotalAvatarList[DefendingTeam].First([](const Avatar&) { return true; });
  // The first enemy with a skill that hits only heroes, or null
  const Avatar* leader = battle.TotalAvatarList[DefendingTeam].First(SinglesOutHeroes);
  const bool is_alone = !shield || shield->CurPos().x < x + (battle.AutoBattleHero() ? 0 : BehindThem);
  const bool is_hurt = hero->CurHP() < hero->MaxHP * 0.6f;
  const bool steps_back =
      is_hurt && ((is_alone && enemy && enemy->CurPos().x - x < Near) || (leader && leader->CurPos().x - x < Away));
  const bool walks = !battle.AutoBattleHero() && hero->CurActStateMachine.IsIn(WalkState);
  if (steps_back) {
    if (!walks) battle.OnHeroLRPress(true, MoveDirection::Left);
  } else if (is_hurt && leader) {
    // The chief is wounded, but neither case applies now. If he was stepping back, he stops and waits. Does not switch
    // automatic play on yet, because it would let him walk towards the enemies again.
    if (walks) battle.OnHeroLRPress(false, MoveDirection::Left);
  } else if (!battle.AutoBattleHero()) {
    battle.SetAutoBattleHero(true);
  }
}

// Plays one moment of a battle like an attentive player: keeps the chief safe, uses skills on groups of enemies, and
// chooses the cards well.
inline void PlayWithThought(BattleScreen& battle) {
  KeepBehindTheShields(battle);
  if (MeetsACrowd(battle)) {
    for (const Ref<BtnCreateSkill>& skill : std::vector(battle.SkillBtnList())) {
      if (skill->Enable()) skill->DoAction();
    }
  }
  PlayBestCard(battle);
}
