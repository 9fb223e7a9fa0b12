#pragma once

#include "battle/BattleInfo.h"
#include "data/rows/ActivityRows.h"
#include "model/missions/ActivityInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "net/protocol/messages/BattleMessages.h"
#include "scene/avatars/Avatar.h"
#include "tests/support/AtHome.h"
#include "ui/battle/BattleScreen.h"
#include "ui/battle/controls/BtnCreateFighterByFood.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

// Base of tests that play battles in the real scene. A sandbox is their server.
class InBattle : public AtHome {
 protected:
  static BattleInfo& Ticket() { return BattleInfo::Instance(); }
  static BattleScreen& Battle() { return dynamic_cast<BattleScreen&>(*BattleManager::Instance); }
  static Building& Home(int team) { return *WorldManager::Instance->HomeList[static_cast<std::size_t>(team)]; }

  void FightTask(const std::string& tribe_name, int task_id) {
    Enter(tribe_name);
    ASSERT_TRUE(Ticket().BeginTask(task_id));
    AwaitFight();
  }

  RecordPtr<ActivityInst> JoinTheWorldBoss() {
    ActivityMessages::SubmitGetLastActivityInst(ActivityType::World, ActivityState::Started, Tribe().ID);
    AwaitReplies();
    const RecordPtr<ActivityInst> round = ActivityInfo::GetActivitiesByType(ActivityType::World).at(0);
    ActivityMessages::SubmitCreateNewPlayer(round->ID);
    AwaitReplies();
    EXPECT_TRUE(Ticket().BeginCombatActivityTribe(round, round->GetPlayerInstByTribeInstID(Tribe().ID)));
    AwaitFight();
    return round;
  }

  // Uses every card as soon as possible, until the condition is met, the fight has ended or the time is over.
  template <class Condition>
  static void PlayUntil(const Condition& condition, float seconds = 300) {
    const double end = Engine::Time() + seconds;
    while (!condition() && Battle().IsFighting() && Engine::Time() < end) {
      for (const Ref<BtnCreateFighterByFood>& card : std::vector(Battle().FighterBtnList())) {
        if (card->Enable()) card->UIBtnClick->Click();
      }
      Frame();
    }
  }
  static void PlayFor(float seconds) {
    PlayUntil([] { return false; }, seconds);
  }

  // Waits for the server's reply to the report of the battle, and returns its rewards.
  ProductStacks AwaitRewards() {
    std::optional<ProductStacks> rewards;
    Listener ear;
    ear.Listen(BattleMessages::OnFinishCombatData, [&](int, const ProductStacks& granted) { rewards = granted; });
    Await([&] { return rewards.has_value(); });
    return rewards.value_or(ProductStacks());
  }
  void Leave() {
    Battle().DoContinue();
    AwaitHome();
  }
};
