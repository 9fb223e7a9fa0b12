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

inline bool SinglesOutHeroes(const Avatar& unit) {
  return std::ranges::any_of(unit.MyInst()->CurSkillIDs, [](int id) {
    const SkillData* skill = DataBank().SkillDB.Find(id);
    return skill && skill->AvatarType == AvatarType::Hero;
  });
}

// Where nobody stands before a chief who fights himself, he steps back until somebody does. Once a leader has struck
// him over the heads of his warriors, he keeps away until that leader has fallen.
inline void KeepBehindTheShields(BattleScreen& battle) {
  constexpr float Near = 260, BehindThem = 60, Away = 850;
  const Avatar* hero = battle.ShowHero ? battle.HeroAvatarList[0].Get() : nullptr;
  if (!hero) return;
  const float x = hero->CurPos().x;
  const Avatar* shield = battle.TotalAvatarList[0].First([](const Avatar& unit) { return !unit.IsHero(); });
  const Avatar* enemy = battle.TotalAvatarList[1].First([](const Avatar&) { return true; });
  const Avatar* leader = battle.TotalAvatarList[1].First(SinglesOutHeroes);
  const bool is_alone = !shield || shield->CurPos().x < x + (battle.AutoBattleHero() ? 0 : BehindThem);
  const bool is_hurt = hero->CurHP() < hero->MaxHP * 0.6f;
  const bool steps_back =
      is_hurt && ((is_alone && enemy && enemy->CurPos().x - x < Near) || (leader && leader->CurPos().x - x < Away));
  const bool walks = !battle.AutoBattleHero() && hero->CurActStateMachine.IsIn(WalkState);
  if (steps_back) {
    if (!walks) battle.OnHeroLRPress(true, MoveDirection::Left);
  } else if (is_hurt && leader) {
    if (walks) battle.OnHeroLRPress(false, MoveDirection::Left);
  } else if (!battle.AutoBattleHero()) {
    battle.SetAutoBattleHero(true);
  }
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
