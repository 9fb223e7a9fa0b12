#include <cstdio>
#include <set>

#include "app/network/TribeCorrection.h"
#include "app/panels/UIManager.h"
#include "battle/BattleInfo.h"
#include "data/rows/ActivityRows.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/PlayerInst.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "tests/support/AtHome.h"
#include "tests/support/RestlessFinger.h"
#include "tests/whole/ServersTribe.h"
#include "world/HomeManager.h"

namespace {

class Restless : public AtHome, public testing::WithParamInterface<const char*> {
 protected:
  void MakeMischief() {
    constexpr const char* mischief[] = {"game delay 0.3", "game refusing", "game drop",   "game mail",
                                        "game chat",      "game fan",      "game marquee"};
    if (m_finger.Below(8) == 0) Behave("game moody " + std::to_string(m_finger.Below(1000)));
    if (m_finger.Below(40) == 0) sandbox.Tell(mischief[m_finger.Below(std::size(mischief))]);
    if (m_finger.Below(300) == 0) MoveClock();
  }
  void MoveClock() {
    constexpr int Seconds = 4000;
    sandbox.Tell(FormatText("game clock {0}", Seconds));
    m_clocks_apart += Seconds;
  }
  void Behave(const std::string& manner = "game good") {
    sandbox.Tell(manner);
    sandbox.Tell("game delay 0");
  }

  static bool IsAtLogin() { return EqualsIgnoreCase(Engine::SceneName(), "login"); }
  void EnterAnew() {
    Behave();
    SetOut(m_tribe + std::to_string(++m_accounts));
    Await([] { return !IsAtLogin(); });
  }

  // Refusals are errors, too, and belong to the game.
  void LookForFaults() {
    for (const std::string& line : Logged()) {
      for (const char* sign : {"Exception in", "There is no text", "There is no picture", "There is no template"}) {
        if (line.starts_with(sign)) Report(line);
      }
    }
    LookForGaps(Engine::Root());
  }
  void LookForGaps(const SceneObject& object) {
    if (!object.IsShown()) return;
    const Label* label = object.Get<Label>();
    if (label && label->Text().find("{0") != std::string::npos) Report(object.Name() + " reads " + label->Text());
    for (const SceneObject* each : object.Children()) LookForGaps(*each);
  }
  void Report(const std::string& fault) {
    if (m_faults.insert(fault).second) ADD_FAILURE() << fault << "\nafter\n" << m_finger.LastMoves();
  }

  static bool IsHome() {
    const HomeManager* home = HomeManager::Instance.Get();
    return home && home->FinishInitialHome && !home->CurShowMap() && Common::CheckCurrentMyTribe() &&
           std::ranges::none_of(UIManager::UIObjList(), [](const auto& each) { return each && each->IsOpened(); });
  }

  void Roam(int moves) {
    for (; moves > 0; --moves) {
      if (IsAtLogin()) EnterAnew();
      MakeMischief();
      m_finger.Move();
      // Or it would be done before a slow server has answered.
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
      LookForFaults();
    }
  }
  void GoHome() {
    Behave();
    for (int moves = 0; !IsHome() && moves < 1000; ++moves) {
      if (IsAtLogin()) EnterAnew();
      m_finger.MoveHomeward();
      LookForFaults();
      std::this_thread::sleep_for(std::chrono::milliseconds(moves / 20));  // it may be the server that is slow
    }
    if (IsHome()) return;
    Snap("DeadEnd");
    FAIL() << "a dead end in the scene " << Engine::SceneName() << ", after\n" << m_finger.LastMoves();
  }

  // Until nothing is under way any more, also no battle that was asked for, and no count of what was just granted.
  void ComeToRest() {
    do {
      GoHome();
      Run(2);
      if (IsHome()) AwaitReplies();
    } while (!HasFatalFailure() && !IsAtRest());
  }
  static bool IsAtRest() {
    return IsHome() && !TribeCorrection::IsUnderWay() && !Requests::HasUnconfirmedOrQueuedChanges();
  }

  std::string m_tribe = GetParam();  // how its name begins, which tells how grown it is
  RestlessFinger m_finger{RestlessFinger::Seed()};
  double m_clocks_apart = 1000;  // at most, in seconds: the game's runs faster, and it hears late of a move

 private:
  std::set<std::string> m_faults;
  int m_accounts = 0;
};

TEST_P(Restless, FingerBreaksNothingAndFindsHome) {
  constexpr int MovesOfAnOuting = 300;
  EnterAnew();
  for (int moves = RestlessFinger::MovesOr(300); moves > 0 && !HasFatalFailure(); moves -= MovesOfAnOuting) {
    Roam(MovesOfAnOuting);
    GoHome();
  }
  ComeToRest();
  if (HasFatalFailure()) return;
  ExpectServersTribe(m_clocks_apart);
  EXPECT_FALSE(Engine::IsQuitting());
  EXPECT_GT(m_finger.CountTouched(), 20u);
  std::printf("%zu things touched\n", m_finger.CountTouched());
}

// Where the chief fights himself, the finger is sent back each time that it has left.
class RestlessOnTheField : public Restless {
 protected:
  RestlessOnTheField() { m_tribe = "sailor"; }

  static bool IsThere() { return EqualsIgnoreCase(Engine::SceneName(), "battle_hero"); }

  // False where nothing is to be fought, as the finger may have no friends left.
  bool SendTheChief() {
    LetPass(86'400);  // as he hunts once a day
    AwaitReplies();
    if (!BeginFight(GetParam())) return false;
    AwaitFight();
    return true;
  }
  bool BeginFight(const std::string& place) {
    if (place == "Hunt") return Join(ActivityType::BossTask);
    if (place == "WorldBoss") return Join(ActivityType::World);
    const std::map<std::string, int> tasks = {
        {"Valley", 150101}, {"Oracle", 121101}, {"Tower", 20001}, {"EndlessTower", 1701}};
    return BattleInfo::Instance().BeginTask(tasks.at(place));
  }
  bool Join(ActivityType type) {
    ActivityMessages::SubmitGetActivitiesByType(type, false);
    AwaitReplies();
    for (ActivityInst* each : ActivityInfo::GetActivitiesByType(type)) {
      if (each->MyState() != ActivityState::Started || each->RemainTime() <= 0) continue;
      Listener ear;
      ear.Listen(ActivityMessages::OnCreateNewPlayerData, [each](int, PlayerInst* player) {
        if (player) BattleInfo::Instance().BeginCombatActivityTribe(each, player);
      });
      ActivityMessages::SubmitCreateNewPlayer(each->ID);
      AwaitReplies();
      return true;
    }
    return false;
  }
};

TEST_P(RestlessOnTheField, FingerSteersTheChiefAndFindsHome) {
  EnterAnew();
  for (int moves = RestlessFinger::MovesOr(60); moves > 0 && !HasFatalFailure(); --moves) {
    if (!IsThere()) {
      ComeToRest();
      if (HasFatalFailure()) return;
      if (!SendTheChief()) EnterAnew();
    }
    Roam(1);
  }
  ComeToRest();
  if (!HasFatalFailure()) ExpectServersTribe(m_clocks_apart);
}

INSTANTIATE_TEST_SUITE_P(As, RestlessOnTheField,
                         testing::Values("Valley", "Oracle", "Tower", "EndlessTower", "Hunt", "WorldBoss"),
                         [](const auto& each) { return each.param; });

INSTANTIATE_TEST_SUITE_P(As, Restless, testing::Values("new", "young", "grown", "sailor"),
                         [](const auto& each) { return each.param; });

}  // namespace
