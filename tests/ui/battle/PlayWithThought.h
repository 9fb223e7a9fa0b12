#pragma once

#include <algorithm>
#include <vector>

#include "model/avatars/AvatarInst.h"
#include "scene/avatars/Avatar.h"
#include "ui/battle/BattleScreen.h"
#include "ui/battle/controls/BtnCreateFighterByFood.h"
#include "ui/battle/controls/BtnCreateSkill.h"

inline bool MeetsACrowd(const BattleScreen& battle) {
  constexpr float Reach = 170;
  constexpr int Crowd = 3;
  const UnitList& enemies = battle.TotalAvatarList[1];
  const Avatar* front = enemies.First([](const Avatar& unit) { return !unit.IsHero(); });
  return front && std::ranges::count_if(enemies.Units(), [front](const Avatar* unit) {
                    return !unit->IsHero() && std::abs(unit->CurPos().x - front->CurPos().x) < Reach;
                  }) >= Crowd;
}

// Who fights at arm's length goes in front, as many as shoot from behind; of each kind whoever gives most for his food.
// What is too dear yet is saved for.
inline void SendWhoIsMissing(const BattleScreen& battle) {
  int in_front = 0, behind = 0;
  for (const Avatar* unit : battle.TotalAvatarList[0].Units()) {
    if (!unit->IsHero()) ++(unit->MyData()->LongShot ? behind : in_front);
  }
  const bool wants_shield = in_front <= behind;
  const auto worth = [wants_shield](const Ref<BtnCreateFighterByFood>& card) {
    const AvatarInst& warrior = *card->MyInst;
    const float use = wants_shield ? warrior.CurHP() : warrior.CurAttPhysx() + warrior.CurAttMagic();
    return std::pair(warrior.MyData()->LongShot != wants_shield, use / static_cast<float>(warrior.CurCost()));
  };
  const std::vector<Ref<BtnCreateFighterByFood>>& cards = battle.FighterBtnList();
  const auto best = std::ranges::max_element(cards, {}, worth);
  if (best != cards.end() && (*best)->Enable()) (*best)->UIBtnClick->Click();
}

// A chief who fights himself lets his warriors go first: where nobody stands before him, he steps back until they do.
inline void KeepBehindTheShields(BattleScreen& battle) {
  constexpr float Near = 260, BehindThem = 60;
  const Avatar* hero = battle.ShowHero ? battle.HeroAvatarList[0].Get() : nullptr;
  if (!hero) return;
  const float x = hero->CurPos().x;
  const Avatar* shield = battle.TotalAvatarList[0].First([](const Avatar& unit) { return !unit.IsHero(); });
  const Avatar* enemy = battle.TotalAvatarList[1].First([](const Avatar&) { return true; });
  const bool is_alone = !shield || shield->CurPos().x < x + (battle.AutoBattleHero() ? 0 : BehindThem);
  const bool is_hurt = hero->CurHP() < hero->MaxHP * 0.6f;
  const bool steps_back = is_hurt && is_alone && enemy && enemy->CurPos().x - x < Near;
  if (steps_back == !battle.AutoBattleHero()) return;
  steps_back ? battle.OnHeroLRPress(true, MoveDirection::Left) : battle.SetAutoBattleHero(true);
}

// What somebody does at one look at the fight who chooses cards and skill well.
inline void PlayWithThought(BattleScreen& battle) {
  KeepBehindTheShields(battle);
  if (MeetsACrowd(battle)) {
    for (const Ref<BtnCreateSkill>& skill : std::vector(battle.SkillBtnList())) {
      if (skill->Enable()) skill->DoAction();
    }
  }
  SendWhoIsMissing(battle);
}
