#pragma once

#include <string>

#include "app/Common.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInfo.h"
#include "platform/scene/Engine.h"
#include "scene/avatars/Avatar.h"
#include "tests/support/EndRun.h"
#include "world/WorldManager.h"

// A running battle without panels and without servers, for tests and benchmarks. With the same units it takes the same
// course every time. The field reaches from x = 0 to its length, and is empty at first.
class BareBattle {
 public:
  // Some units, by their rows in LocalAvatarData.xml
  enum Kind { Spearman = 100500, Archer = 100501, Bear = 100217, Witch = 100102, Priest = 100105, Drake = 100400 };

  // Creates the smallest scene in which a battle can run, and waits until the fight begins. The field is `length` units
  // long. SuperTime is the battle's time limit in seconds, here so high that it is never reached.
  explicit BareBattle(float length = 3000) {
    Common::LoadTablesIfNeeded();
    Avatar::LaneRandom = Random(1);
    SceneObject::Copy(Templates::Declare("Test/BareBattle", R"(
      <BattleManager ShowHero="true" SuperTime="100000" FogRoot="" PrefabStarRuleItem="">
        <WorldManager><Camera Name="MainCamera"/><Object Name="AvatarRoot"/></WorldManager>
      </BattleManager>)"),
                      nullptr);
    WorldManager::Instance->BuildingStartPosX = length;
    DescribeBattle();
    while (!BattleManager::Instance->IsFighting()) Engine::Frame(0.1f);
  }
  ~BareBattle() { EndRun(); }

  BattleManager* operator->() const { return BattleManager::Instance.Get(); }

  // Creates a unit that walks towards the enemy and fights.
  Avatar& Send(int kind, int team, float x) const {
    return *(*this)->CreateWarrior((*this)->BattleRecord(kind, 1)->ID, {.Team = team, .Position = {x, 0, 2}});
  }
  // Creates a unit that stands still and does not fight by itself.
  Avatar& Place(int kind, int team, float x) const {
    Avatar& unit = Send(kind, team, x);
    unit.SetAIFighter(false);
    unit.FaceTo(team == 1);  // the defending team looks to the left
    return unit;
  }

 private:
  // Tells the game which battle to play: two new tribes, and a combat record, which otherwise the server creates.
  static void DescribeBattle() {
    BattleInfo& battle = BattleInfo::Instance();
    battle.CurCombatType = CombatType::HelpMe;
    battle.TribeInstID = AccountInfo::TribeInstID = TribeInfo::GenerateTribeInst(0, 0, 1, "We", 0, 0, false)->ID;
    battle.TargetTribeInstID = TribeInfo::GenerateTribeInst(0, 0, 1, "They", 0, 0, false)->ID;
    battle.CurCombatInst = Create<CombatInst>();
    battle.CurCombatInst->ID = 1;
    battle.CurCombatInst->IsFinished = false;
    CombatInfo::UpdateInst(*battle.CurCombatInst);
  }
};

// A battle that never ends, to measure its speed: each unit that dies is replaced by a new one, some way behind the
// front.
class EndlessWar : public Listener {
 public:
  // At first, each army is spread evenly over a distance of `depth`. With 0, all its units start in one place.
  EndlessWar(const BareBattle& battle, int units_a_side, float depth) : m_battle(battle) {
    for (int i = 0; i < units_a_side; ++i) {
      const float back = Gap + depth * static_cast<float>(i) / static_cast<float>(units_a_side);
      for (int team : {0, 1}) Send(team, back);
    }
    Listen(Avatar::OnAvatarDeath, [this](const Avatar& unit) { m_fallen.push_back(unit.Team); });
  }

  // Plays a frame, and replaces the units that have died in it.
  void Frame() {
    Engine::Frame(1.0f / 45);
    Deaths += static_cast<int>(m_fallen.size());
    for (const int team : std::exchange(m_fallen, {})) Send(team, 2 * Gap);
  }

  int Deaths = 0;

 private:
  static constexpr float Gap = 300;  // distance from the middle of the field to the first unit of each army

  // Sends the next unit into battle. The kinds take turns, so that the armies stay mixed.
  void Send(int team, float from_the_middle) {
    using enum BareBattle::Kind;
    constexpr int Kinds[] = {Spearman, Archer, Spearman, Witch, Bear, Drake, Spearman, Archer, Priest, Spearman};
    const float middle = WorldManager::Instance->MarginRight() / 2;
    m_battle.Send(Kinds[m_sent[team]++ % std::size(Kinds)], team, middle - Forward(team) * from_the_middle);
  }

  const BareBattle& m_battle;
  std::size_t m_sent[2] = {};
  std::vector<int> m_fallen;  // the teams of the units that have died in this frame
};
