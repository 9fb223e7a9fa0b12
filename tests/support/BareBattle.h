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

// A running battle without a screen and without servers, for tests and benchmarks. It goes the same way every time.
// Nothing stands on the field, which reaches from 0 to its length, until it is put there.
class BareBattle {
 public:
  enum Kind { Spearman = 100500, Archer = 100501, Bear = 100217, Witch = 100102, Priest = 100105, Drake = 100400 };

  explicit BareBattle(float length = 3000) {
    Common::InitialLocalData();
    Avatar::LaneRandom = Random(1);
    SceneObject::Copy(Templates::Declare("Test/BareBattle", R"(
      <BattleManager ShowHero="true" SuperTime="100000" FogRoot="" PrefabStarRuleItem="">
        <WorldManager><Camera Name="MainCamera"/><Object Name="AvatarRoot"/></WorldManager>
      </BattleManager>)"),
                      nullptr);
    WorldManager::Instance->BuildingStartPosX = length;
    WriteTicket();
    while (!BattleManager::Instance->IsFighting()) Engine::Frame(0.1f);
  }
  ~BareBattle() { EndRun(); }

  BattleManager* operator->() const { return BattleManager::Instance.Get(); }

  // One who fights by himself, and one who only stands there.
  Avatar& Send(int kind, int team, float x) const {
    return *(*this)->CreateWarrior((*this)->BattleRecord(kind, 1)->ID, {.Team = team, .Position = {x, 0, 2}});
  }
  Avatar& Place(int kind, int team, float x) const {
    Avatar& unit = Send(kind, team, x);
    unit.SetAIFighter(false);
    unit.FaceTo(team == 1);
    return unit;
  }

 private:
  static void WriteTicket() {
    BattleInfo& ticket = BattleInfo::Instance();
    ticket.CurCombatType = CombatType::HelpMe;
    ticket.TribeInstID = AccountInfo::TribeInstID = TribeInfo::GenerateTribeInst(0, 0, 1, "We", 0, 0, false)->ID;
    ticket.TargetTribeInstID = TribeInfo::GenerateTribeInst(0, 0, 1, "They", 0, 0, false)->ID;
    ticket.CurCombatInst = Create<CombatInst>();
    ticket.CurCombatInst->ID = 1;
    ticket.CurCombatInst->IsFinished = false;
    CombatInfo::UpdateInst(*ticket.CurCombatInst);
  }
};

// Keeps both armies at their size: whoever falls is replaced at his own end of the field.
class EndlessWar : public Listener {
 public:
  // The armies stand in depth over so many units of the field; with 0, each on one spot.
  EndlessWar(const BareBattle& battle, int units_a_side, float depth) : m_battle(battle) {
    for (int i = 0; i < units_a_side; ++i) {
      const float back = Gap + depth * static_cast<float>(i) / static_cast<float>(units_a_side);
      for (int team : {0, 1}) Send(team, back);
    }
    Listen(Avatar::OnAvatarDeath, [this](const Avatar& unit) { m_fallen.push_back(unit.Team); });
  }

  void Frame() {
    Engine::Frame(1.0f / 45);
    Deaths += static_cast<int>(m_fallen.size());
    for (const int team : std::exchange(m_fallen, {})) Send(team, 2 * Gap);
  }

  int Deaths = 0;

 private:
  static constexpr float Gap = 300;

  void Send(int team, float from_the_middle) {
    using enum BareBattle::Kind;
    constexpr int Kinds[] = {Spearman, Archer, Spearman, Witch, Bear, Drake, Spearman, Archer, Priest, Spearman};
    const float middle = WorldManager::Instance->MarginRight() / 2;
    m_battle.Send(Kinds[m_sent[team]++ % std::size(Kinds)], team, middle - Forward(team) * from_the_middle);
  }

  const BareBattle& m_battle;
  std::size_t m_sent[2] = {};
  std::vector<int> m_fallen;
};
