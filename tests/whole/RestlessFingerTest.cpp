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
#include "tests/whole/CompareWithServer.h"
#include "world/HomeManager.h"

namespace {

// Taps at random while the server refuses requests, drops connections and sends unexpected messages. There must be no
// errors, the way home must never be blocked, and in the end client and server must agree on the tribe.
class Restless : public AtHome, public testing::WithParamInterface<const char*> {
 protected:
  void MakeServerMisbehaveSometimes() {
    constexpr const char* faults[] = {"game delay 0.3", "game refusing", "game drop",   "game mail",
                                      "game chat",      "game fan",      "game marquee"};
    if (m_finger.Below(8) == 0) MakeServerBehave("game moody " + std::to_string(m_finger.Below(1000)));
    if (m_finger.Below(40) == 0) sandbox.Tell(faults[m_finger.Below(std::size(faults))]);
    if (m_finger.Below(300) == 0) MoveClock();
  }
  void MoveClock() {
    constexpr int Seconds = 4000;
    sandbox.Tell(FormatText("game clock {0}", Seconds));
    m_clock_difference += Seconds;
  }
  void MakeServerBehave(const std::string& behaviour = "game good") {
    sandbox.Tell(behaviour);
    sandbox.Tell("game delay 0");
  }

  static bool IsAtLogin() { return EqualsIgnoreCase(Engine::SceneName(), "login"); }
  void EnterWithNewAccount() {
    MakeServerBehave();
    SetOut(m_tribe + std::to_string(++m_accounts));
    Await([] { return !IsAtLogin(); });
  }

  // Fails if the log shows a fault of the client, or if a text on the screen has an unfilled placeholder. Ignores
  // all other log lines, as the log also reports each refused request.
  void CheckLogAndTexts() {
    for (const std::string& line : Logged()) {
      for (const char* sign : {"Exception in", "There is no text", "There is no picture", "There is no template"}) {
        if (line.starts_with(sign)) Report(line);
      }
    }
    FindUnfilledTexts(Engine::Root());
  }
  void FindUnfilledTexts(const SceneObject& object) {
    if (!object.IsShown()) return;
    const Label* label = object.Get<Label>();
    if (label && label->Text().find("{0") != std::string::npos) Report(object.Name() + " reads " + label->Text());
    for (const SceneObject* each : object.Children()) FindUnfilledTexts(*each);
  }
  // Reports each fault once, with the taps that led to it.
  void Report(const std::string& fault) {
    if (m_faults.insert(fault).second) ADD_FAILURE() << fault << "\nafter\n" << m_finger.LastMoves();
  }

  static bool IsHome() {
    const HomeManager* home = HomeManager::Instance.Get();
    return home && home->FinishInitialHome && !home->CurShowMap() && Common::CheckCurrentMyTribe() &&
           std::ranges::none_of(UIManager::UIObjList(), [](const auto& each) { return each && each->IsOpened(); });
  }

  // Makes random moves. After a logout, enters the game again with a new account.
  void Roam(int moves) {
    for (; moves > 0; --moves) {
      if (IsAtLogin()) EnterWithNewAccount();
      MakeServerMisbehaveSometimes();
      m_finger.Move();
      // Without these pauses, all moves would be over before a slow server has answered.
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
      CheckLogAndTexts();
    }
  }
  // Taps like a player who wants to go home. Fails if that does not succeed within 1000 moves.
  void GoHome() {
    MakeServerBehave();
    for (int moves = 0; !IsHome() && moves < 1000; ++moves) {
      if (IsAtLogin()) EnterWithNewAccount();
      m_finger.MoveHomeward();
      CheckLogAndTexts();
      // Waits longer each time, as the server may be slow.
      std::this_thread::sleep_for(std::chrono::milliseconds(moves / 20));
    }
    if (IsHome()) return;
    Snap("DeadEnd");
    FAIL() << "a dead end in the scene " << Engine::SceneName() << ", after\n" << m_finger.LastMoves();
  }

  // Returns home and waits until no request is pending. A battle that was requested before can still begin meanwhile,
  // so this may take several attempts.
  void GoHomeAndSettle() {
    do {
      GoHome();
      Run(2);
      if (IsHome()) AwaitReplies();
    } while (!HasFatalFailure() && !IsSettled());
  }
  static bool IsSettled() {
    return IsHome() && !TribeCorrection::IsUnderWay() && !Requests::HasUnconfirmedOrQueuedChanges();
  }

  std::string m_tribe = GetParam();  // the beginning of the account's name, which decides the kind of tribe
  RestlessFinger m_finger{RestlessFinger::Seed()};
  // How much the clocks of client and server may differ, in seconds. Game time runs faster than real time here, and the
  // client learns late that the server's clock was moved.
  double m_clock_difference = 1000;

 private:
  std::set<std::string> m_faults;
  int m_accounts = 0;
};

// The parameter is the kind of tribe. If the taps have touched only twenty different things or fewer, they have tested
// too little, and the test fails.
TEST_P(Restless, RandomTapsCauseNoErrorAndLeadHome) {
  constexpr int MovesBetweenVisitsHome = 300;
  EnterWithNewAccount();
  for (int moves = RestlessFinger::MovesOr(300); moves > 0 && !HasFatalFailure(); moves -= MovesBetweenVisitsHome) {
    Roam(MovesBetweenVisitsHome);
    GoHome();
  }
  GoHomeAndSettle();
  if (HasFatalFailure()) return;
  ExpectSameTribeAsServer(m_clock_difference);
  EXPECT_FALSE(Engine::IsQuitting());
  EXPECT_GT(m_finger.CountTouched(), 20u);
  std::printf("%zu things touched\n", m_finger.CountTouched());
}

// Taps at random in battles in which the player controls the chief. Whenever the taps have left a battle, the test
// begins another one.
class RestlessOnTheField : public Restless {
 protected:
  RestlessOnTheField() { m_tribe = "sailor"; }

  static bool IsInHeroBattle() { return EqualsIgnoreCase(Engine::SceneName(), "battle_hero"); }

  // Begins the battle that the test's parameter names. Returns false if that is impossible. This can happen if the
  // battle is a hunt: usually, a friend of the tribe has to begin the hunt, and the random taps may have removed all
  // friends.
  bool SendTheChief() {
    LetPass(86'400);  // one day, as the number of hunts a day is limited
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
  // Joins a running activity of this type and begins its battle. Returns false if there is none.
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

// The parameter tells which battle the test begins, such as "Valley" or "WorldBoss".
TEST_P(RestlessOnTheField, RandomTapsCauseNoErrorAndLeadHome) {
  EnterWithNewAccount();
  for (int moves = RestlessFinger::MovesOr(60); moves > 0 && !HasFatalFailure(); --moves) {
    if (!IsInHeroBattle()) {
      GoHomeAndSettle();
      if (HasFatalFailure()) return;
      if (!SendTheChief()) EnterWithNewAccount();
    }
    Roam(1);
  }
  GoHomeAndSettle();
  if (!HasFatalFailure()) ExpectSameTribeAsServer(m_clock_difference);
}

INSTANTIATE_TEST_SUITE_P(As, RestlessOnTheField,
                         testing::Values("Valley", "Oracle", "Tower", "EndlessTower", "Hunt", "WorldBoss"),
                         [](const auto& each) { return each.param; });

INSTANTIATE_TEST_SUITE_P(As, Restless, testing::Values("new", "young", "grown", "sailor"),
                         [](const auto& each) { return each.param; });

}  // namespace
