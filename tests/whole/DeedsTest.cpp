/*
 * Plays the deeds of the tables against a sandbox server that is told to refuse, lose, deny or
 * hold back its answers, then compares the client's tribe with the server's. Doing turns the steps
 * of a Deed into taps. Deeds takes one row for each test and stops before the last step, so that
 * the test can set the server's behaviour first; OnAVisit and Gathering go through whole lists in
 * one test. A comparison has to wait until no TribeCorrection is under way. The last test searches
 * the sources for requests that have no row.
 */
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <regex>
#include <span>

#include "app/network/TribeCorrection.h"
#include "app/openers/ArenaOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "data/rows/MissionRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/missions/MissionInst.h"
#include "model/social/FriendInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/TaskInst.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "platform/ui/touch/EarlyTaps.h"
#include "tests/support/Impatience.h"
#include "tests/support/OwnTables.h"
#include "tests/support/Touchscreen.h"
#include "tests/whole/Deeds.h"
#include "tests/whole/Goals.h"
#include "tests/whole/ServersTribe.h"

// Whatever a player does: where the server does not agree, he is told, and his tribe is what the server holds.

namespace {

// Serves as a base for the other fixtures, and as the fixture of tests that write out their own
// taps. Take returns a text instead of failing, so Try can give up on a deed where TakeSoon
// repeats the step until it works.
class Doing : public Everywhere, public Listener {
 protected:
  // The answer says what stood in the way; see Hand.
  std::string Take(const Deed& deed, const std::string& step) {
    if (step.starts_with("game ")) {
      sandbox.Tell(step);
    } else if (step.starts_with("type ")) {
      // The field and the text are the second and third word, so a text in a table must not
      // contain a space. A step with fewer words makes at() throw.
      const std::vector<std::string_view> words = Split(step, ' ');
      return Hand::Type(words.at(1), words.at(2));
    } else if (step.starts_with("await ")) {
      // Looks just once, at what follows the six characters of "await ". The waiting is done by
      // TakeSoon, which calls this again, or by the Settle before it in Try.
      return IsShown(step.substr(6)) ? "" : "it has not come";
    } else if (step.starts_with("win ")) {
      // A failed ASSERT_TRUE returns from Win alone, and the step still counts as taken. GetReady
      // therefore looks at HasFatalFailure before its next step.
      Win(std::stoi(step.substr(4)));
    } else if (step == "open") {
      deed.Open();
    } else {
      return Hand::Click(step);
    }
    return "";
  }
  // Has to return void because of ASSERT_TRUE. If the level does not begin, the waits for the
  // fight and its rewards are skipped.
  void Win(int level) {
    ASSERT_TRUE(Ticket().BeginTask(level));
    AwaitFight();
    Battle().WaitToGameOver(0, BattleManager::AllStars);
    AwaitRewards();
    Leave();
  }
  // The replies come first, because what they set going on the screen needs the half second after
  // them.
  void Settle() {
    AwaitReplies();
    Run(0.5f);
  }
  // From where he is, with whatever is open closed first. False where he finds no way to it.
  bool Try(const Deed& deed) {
    UIManager::ClearUIs();
    Frame();  // they are gone only then
    deed.Open();
    Settle();
    // Stops at the first step that cannot be taken, so that later taps do not land on some other
    // panel.
    return std::ranges::all_of(deed.Steps, [&](const std::string& step) {
      // Cleared before each step, so that WasReported, when asked after Try, speaks only of the
      // last step that was tried.
      ForgetWarnings();
      const bool is_taken = Take(deed, step).empty();
      Settle();
      return is_taken;
    });
  }
  static bool WasReported() { return !Engine::Root().AllBelow<WarningDlg>().empty(); }
  static void ForgetWarnings() {
    // They must be gone when this returns: the next step is taken without a frame in between, and
    // an old warning would pass for a new one.
    for (const WarningDlg* each : Engine::Root().AllBelow<WarningDlg>()) each->Object().DestroyNow();
  }
};

class Deeds : public OwnTables, public Doing, public testing::WithParamInterface<Deed> {
 protected:
  // Steps must not be empty. Here back() would have nothing to return, and in GetReady the size
  // minus one would wrap around.
  const std::string& LastStep() const { return GetParam().Steps.back(); }
  void TakeSoon(const std::string& step) {
    std::string problem;
    // Repeats the step until Take returns an empty text. The last problem is kept outside the
    // lambda, so that the check below can say what stood in the way.
    Await([&] { return (problem = Take(GetParam(), step)).empty(); });
    EXPECT_EQ(problem, "");
  }
  void GetReady() {
    const Deed& deed = GetParam();
    if (!deed.Mission.empty()) {
      // The row must be added before the server restarts, since the server is handed the tables as
      // they are then. The port is read again after the restart, and before GoTo connects.
      AddRows("LocalMissionData", "<Data " + deed.Mission + "/>");
      sandbox.RestartWith(LoadOwnTables());
      NetworkDispatcher::LoginServerPort = sandbox.LoginPort();
    }
    GoTo(deed.Place, "", deed.Tribe);
    {
      // The braces limit it to the call of Open; it has ended before Settle runs any frames.
      const Touches::ByPlayer finger;  // which would have opened it
      deed.Open();
    }
    Settle();
    // Leaves the last step to the test. Of three steps, two are taken here.
    for (const std::string& step : std::span(deed.Steps).first(deed.Steps.size() - 1)) {
      if (HasFatalFailure()) return;
      TakeSoon(step);
      Settle();
    }
    // A warning from the way here would otherwise look like the notice about the deed itself.
    ForgetWarnings();
    // Registered after the steps, so failures on the way here are not recorded. Other requests may
    // fail alongside, hence the comparison with the row's own.
    Listen(Requests::OnRequestFailed, [this](NetProtocol id, const Requests::Failure& failure) {
      if (id == GetParam().Request) m_failures.push_back(failure);
    });
  }
  // Called once the deed is done while the server still misbehaves. The order matters: first the
  // notice, then a server that answers again, then the way out of a battle, and the comparison
  // only after the correction.
  void ExpectToldAndPutRight() {
    // But for a battle's report, which is sent again, and for a chief who turns out to be there.
    const auto goes_on = [] { return IsShown("UIBattleResult") || Engine::SceneName() == "play"; };
    // Two different things are asked here: the flag in the first recorded failure, and the
    // function that looks for a warning on the screen. Either will do, but a failure must have
    // been recorded in any case.
    Await([&] { return !m_failures.empty() && (m_failures.front().WasReported || WasReported() || goes_on()); });
    Snap(std::string(GetParam().Request.Name()));
    // From here on the server has to answer normally, as leaving the battle and the correction
    // both depend on it.
    sandbox.Tell("game good");
    LeaveBattle();
    Await([] { return !TribeCorrection::IsUnderWay(); });
    Settle();
    ExpectServersTribe();
    Logged();  // the refusal
  }

  void LeaveBattle() {
    if (!BattleManager::Instance) return;
    BattleManager::Instance->DoQuit();
    // Taps again on each try and ignores the result, because the button may not have appeared yet
    // or may be gone already. HomeManager has no instance until the home is there, so that is
    // tested first.
    Await([] {
      Hand::Click("UIBattleResult/UIBtnContinue");
      return HomeManager::Instance && HomeManager::Instance->FinishInitialHome;
    });
  }

  // Failures of the row's own request since GetReady, oldest first.
  std::vector<Requests::Failure> m_failures;
};

TEST_P(Deeds, RefusedAfterADoubleTap) {
  ASSERT_NO_FATAL_FAILURE(GetReady());
  sandbox.Tell(FormatText("game refuse {0}", GetParam().Request.Name()));
  TakeSoon(LastStep());
  // The second tap may miss, as the first can have closed the panel, so its result is not checked.
  Hand::Click(LastStep());
  EXPECT_EQ(Said(Texts::Get("FinishBuild")), 0);
  AwaitReplies();
  // Two failures are accepted only where the client had already made the change itself. Without
  // such a change, a second failure means that the second tap went out as a request of its own.
  const bool is_booked = !m_failures.empty() && m_failures.front().HasLocalChange;
  EXPECT_TRUE(is_booked || m_failures.size() <= 1) << "the server counts it twice";
  ExpectToldAndPutRight();
}

TEST_P(Deeds, Unanswered) {
  ASSERT_NO_FATAL_FAILURE(GetReady());
  sandbox.Tell(FormatText("game lose {0}", GetParam().Request.Name()));
  // Shortened only after GetReady, so that the replies on the way there still have the usual time.
  Requests::AnswerTimeout = 0.5;
  TakeSoon(LastStep());
  ExpectToldAndPutRight();
}

// Taps as a finger does, in quick succession. What costs more each time is bought once.
class RisingPrices : public Deeds {
 protected:
  // What is gone from the stock afterwards.
  int Spend(int taps) {
    // Adds up the losses alone; a gain does not offset them. If one product falls from 100 to 80
    // and another rises from 5 to 6, the result is 20.
    const std::map<int, int> before = Stock();
    for (int i = 0; i < taps; ++i) {
      m_screen.Tap(LastStep());
      AwaitReplies();  // the server is quick, too
    }
    // Keeps the taps of one call apart from those of the next, which would otherwise follow in
    // quick succession, too.
    m_screen.Rest(2 * EarlyTaps::TimeToPause);
    int spent = 0;
    for (const auto& [product, count] : Stock()) spent += std::max(before.at(product) - count, 0);
    return spent;
  }

 private:
  // Has an entry for each product in the table, even where the stock is zero, so that before.at()
  // in Spend finds all of them.
  static std::map<int, int> Stock() {
    std::map<int, int> counts;
    for (const auto& [product, row] : DataBank().ProductDB) counts[product] = AccountInfo::MyStock(product);
    return counts;
  }

  Touchscreen m_screen{{768, 384}};
};

TEST_P(RisingPrices, ADoubleTapPaysOnce) {
  ASSERT_NO_FATAL_FAILURE(GetReady());
  // Makes a double payment visible. With prices of 10, 20, 30 and 40, paying 20 + 30 is more than
  // the next 40, and the test fails. Without this first purchase, 10 + 20 would equal the next 30
  // and pass.
  Spend(1);
  const int spent = Spend(2);
  EXPECT_GT(spent, 0);
  EXPECT_LE(spent, Spend(1));
}

std::vector<Deed> DeedsOfRisingPrice() {
  using Id = NetProtocol;
  constexpr NetProtocol ids[] = {Id::EVENT_MGS_START_EQUIPUPGRADE, Id::EVENT_MGS_UP_AVATARINST_UPGRADESKILL,
                                 Id::EVENT_MGS_START_AVATARUPGRADINGBYTIME, Id::EVENT_MGS_START_EQUIPUPGRADE2,
                                 Id::EVENT_MGS_BUY_POWER_BY_DIAMONDS};
  std::vector<Deed> deeds = DeedsOnPanels();
  // Keeps only the listed requests. One that has no row among the deeds on panels simply yields no
  // test.
  std::erase_if(deeds, [&](const Deed& deed) { return std::ranges::count(ids, deed.Request) == 0; });
  return deeds;
}

// The server is asked for a record, and answers when the player has done something about it that it has yet to hear of.
class OvertakingDeeds : public Deeds {};

TEST_P(OvertakingDeeds, AreNotUndoneByAnOlderRecord) {
  ASSERT_NO_FATAL_FAILURE(GetReady());
  // Holds the answers back until "go-on". The records are asked for before the deed, so they reach
  // the client when it is already ahead of them.
  sandbox.Tell("game stall");
  // The record has to be one that the deed touches: the fights on the islands for their rewards,
  // otherwise the tasks.
  if (GetParam().Request == NetProtocol::EVENT_MGS_GET_COMBATINST_DEFENCEREWARDS) {
    for (const auto& each : Tribe().IslandCombatInstList) BattleMessages::SubmitGetCombatRelayDatas(each->ID);
  } else {
    Tribe().ForEachChild<TaskInst>([](const TaskInst& each) { TaskMessages::SubmitGetTaskInstByID(each.ID); });
  }
  TakeSoon(LastStep());
  sandbox.Tell("game go-on");
  Settle();
  Await([] { return !TribeCorrection::IsUnderWay(); });
  ExpectServersTribe();
}

std::vector<Deed> DeedsOnRecords() {
  using Id = NetProtocol;
  constexpr NetProtocol ids[] = {Id::EVENT_MGS_GET_COMBATINST_DEFENCEREWARDS, Id::EVENT_MGS_BOXINST_HELP_ME,
                                 Id::EVENT_MGS_TASKINST_HELP_ME};
  std::vector<Deed> deeds = DeedsOnPanels();
  std::erase_if(deeds, [&](const Deed& deed) { return std::ranges::count(ids, deed.Request) == 0; });
  return deeds;
}

// The "no" stands in the content of a reply that is a success.
class DeniedDeeds : public Deeds {};

TEST_P(DeniedDeeds, AreNoSuccess) {
  ASSERT_NO_FATAL_FAILURE(GetReady());
  sandbox.Tell(FormatText("game deny {0}", GetParam().Request.Name()));
  TakeSoon(LastStep());
  AwaitReplies();
  // Checked before the correction, while a panel that celebrates too early would still be open.
  EXPECT_FALSE(IsShown("UIPopGetReward") || IsShown("UIPopMainMissionAchieved"));
  ExpectToldAndPutRight();
}

// But for those whose reply cannot say it, or says why in words of its own.
std::vector<Deed> DeedsThatCanBeDenied() {
  using Id = NetProtocol;
  constexpr NetProtocol others[] = {Id::EVENT_MGS_EXCHANGE_BUILDINGPOSITION,
                                    Id::EVENT_MGS_CHANGE_BUILDINGINSTSTATE,
                                    Id::EVENT_MGS_START_EQUIPUPGRADE,
                                    Id::EVENT_MGS_START_EQUIPEVOLUTION,
                                    Id::EVENT_MGS_UP_AVATARINST_UPGRADESKILL,
                                    Id::EVENT_MGS_GET_FANS_GIFT,
                                    Id::EVENT_MGS_GET_TRIBEINST_POPGRADEREWARDS,
                                    Id::EVENT_MGS_GET_COMBATINST_DEFENCEREWARDS,
                                    Id::EVENT_MGS_REMOVE_REDUCEITEMPRODUCEQUEUE,
                                    Id::EVENT_MGS_CHANGE_ORDERINST_BY_INSTID,
                                    Id::EVENT_MGS_CHANGE_AVATAR_GROUP,
                                    Id::EVENT_MGS_BUY_HORSE_BY_TRIBEINSTID_HORSEID,
                                    Id::EVENT_MGS_CHANGE_HORSE_BY_AVATARINSTID_HORSEID,
                                    Id::EVENT_MGS_CHANGE_MISSIONINSTSTEP,
                                    Id::EVENT_MGS_SEND_FRIEND_GIFT,
                                    Id::EVENT_MGS_SEND_MESSAGE,
                                    Id::EVENT_MGS_TRIBE_USE_GIFTCARD2,
                                    Id::EVENT_MGS_FINISH_COMBATINST,
                                    Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE,
                                    Id::EVENT_MGS_BUY_POWER_BY_DIAMONDS,
                                    Id::EVENT_MGS_BUY_POWER_BY_AD};
  std::vector<Deed> deeds;
  for (const auto list : {DeedsOnTheStrip, DeedsOnPanels, DeedsElsewhere}) {
    // Here the listed requests are the ones left out, the reverse of the two lists above.
    std::ranges::copy_if(list(), std::back_inserter(deeds),
                         [&](const Deed& deed) { return std::ranges::count(others, deed.Request) == 0; });
  }
  return deeds;
}

// Turns EVENT_MGS_SEND_MESSAGE into SEND_MESSAGE. GoogleTest needs a distinct name for each test
// of an instantiation, so one list must not hold two rows for the same request.
constexpr auto name_of_request = [](const auto& each) {
  return std::string(each.param.Request.Name().substr(std::string_view("EVENT_MGS_").size()));
};
INSTANTIATE_TEST_SUITE_P(OnTheStrip, Deeds, testing::ValuesIn(DeedsOnTheStrip()), name_of_request);
INSTANTIATE_TEST_SUITE_P(OnPanels, Deeds, testing::ValuesIn(DeedsOnPanels()), name_of_request);
INSTANTIATE_TEST_SUITE_P(Elsewhere, Deeds, testing::ValuesIn(DeedsElsewhere()), name_of_request);
// A TEST_P belongs to the fixture it names, so the tests of Deeds do not run again for the
// fixtures derived from it.
INSTANTIATE_TEST_SUITE_P(All, RisingPrices, testing::ValuesIn(DeedsOfRisingPrice()), name_of_request);
INSTANTIATE_TEST_SUITE_P(All, OvertakingDeeds, testing::ValuesIn(DeedsOnRecords()), name_of_request);
INSTANTIATE_TEST_SUITE_P(All, DeniedDeeds, testing::ValuesIn(DeedsThatCanBeDenied()), name_of_request);

class OnAVisit : public Doing {
 protected:
  // Tries the deeds on panels one after another during a single visit. If is_refused, each must
  // lead to a warning; otherwise none may leave the client with something to undo.
  void DoAll(bool is_refused) {
    // A fight would end the visit, and a level that is skipped brings the whole tribe, which would hide a difference.
    using Id = NetProtocol;
    const std::vector<Id> only_refused{Id::EVENT_MGS_CREATE_COMBATINST, Id::EVENT_MGS_RESET_TASK_LEVEL,
                                       Id::EVENT_MGS_SKIP_TASK_LEVEL};
    GoTo(Whereabouts::Visit, "");
    Listen(Requests::OnRequestFailed, [this](NetProtocol, const Requests::Failure& failure) {
      // Stays set once it is true, so the deeds after the first culprit fail as well. The first
      // one reported is the one to look at.
      m_has_to_undo |= failure.HasLocalChange || !failure.IsAnswered;
    });
    int taps = 0;
    for (const Deed& deed : DeedsOnPanels()) {
      if (deed.Tribe != "grown" || (!is_refused && std::ranges::count(only_refused, deed.Request) > 0)) continue;
      SCOPED_TRACE(deed.Request.Name());
      if (is_refused) sandbox.Tell(FormatText("game refuse {0}", deed.Request.Name()));
      // Not every panel can be reached on a visit, and that is no failure. The number printed at
      // the end shows how many deeds were really tried.
      if (!Try(deed)) continue;
      ++taps;
      EXPECT_TRUE(is_refused ? WasReported() : !m_has_to_undo);
    }
    std::printf("%d taps\n", taps);
    Logged();
  }

 private:
  bool m_has_to_undo = false;
};

TEST_F(OnAVisit, EachTapThatBringsNothingSaysWhy) { DoAll(true); }

// The server grants what may be asked for from here: a refusal would put right what has changed without it.
TEST_F(OnAVisit, NothingOfOnesOwnChangesButByTheServer) {
  DoAll(false);
  ExpectServersTribe();
}

TEST_F(OnAVisit, WhatTheModelHasDoneUnaskedIsTakenBack) {
  GoTo(Whereabouts::Visit, "");
  constexpr int SecondFormation = 1;
  // Changes the model directly, ahead of the request. The comparison at the end fails if the
  // client keeps a formation that the server does not have.
  ASSERT_TRUE(Tribe().ChangeCurrentGroup(SecondFormation));
  AvatarMessages::SubmitChangeAvatarGroup(SecondFormation);
  Settle();
  Await([] { return !TribeCorrection::IsUnderWay(); });
  ExpectServersTribe();
}

TEST_F(OnAVisit, TheMonthsCardPaysAndItsGoalEndsAtHome) {
  GoTo(Whereabouts::Visit, "");
  UIManager::ShowStore(ShopType::Treasure, ProductType::Diamond);
  ClickSoon("UIBtnGetReward");
  Settle();
  // The reward itself must be accepted during the visit. Only the goal is looked for later, at
  // home.
  EXPECT_FALSE(TribeCorrection::IsUnderWay());
  HomeManager::Instance->OnClickBackHome();
  AwaitHome();
  Settle();
  const auto is_done = [](const MissionInst& mission) {
    return mission.MyData()->PrefabName == "MissionMothlyCard" && mission.MyStep() == MissionStep::Finished;
  };
  EXPECT_TRUE(Tribe().FindChild<MissionInst>(is_done));
  ExpectServersTribe();
}

TEST_F(Doing, EachGoalCountsADeedAtOnce) {
  Enter("grown");
  Win(FirstLevel);
  int taps = 0;
  for (const auto list : {DeedsOnTheStrip, DeedsOnPanels}) {
    for (const Deed& deed : list()) {
      if (deed.Tribe != "grown" || deed.Request == NetProtocol::EVENT_MGS_CREATE_COMBATINST) continue;
      SCOPED_TRACE(deed.Request.Name());
      taps += Try(deed);
      Await([] { return !TribeCorrection::IsUnderWay(); });
      // Compared after each deed and not once at the end, so that the trace names the deed that
      // was miscounted.
      ExpectGoalsAsAfterLogin();
    }
  }
  // Try gives up silently, so without this minimum the test would pass even if hardly any deed
  // could be reached.
  EXPECT_GT(taps, 40);
}

// With goals that are never reached, for what lies in the tribe's store.
class Gathering : public OwnTables, public Doing, public testing::WithParamInterface<std::string> {
 protected:
  struct Account {
    int Stock, Counted;
  };
  static constexpr int Products[] = {CommonManager::MoneyProductID, CommonManager::WoodsProductID, 3101, 3102};
  // Gives each product a goal of its own: 3101 gets 993101. LoadGoals, EnterAsSomebodyElse and
  // Accounts must all use the same id.
  static int GoalFor(int product) { return 990000 + product; }

  void LoadGoals() {
    for (const int product : Products) {
      // The line break inside the raw string falls between two attributes, where XML allows any
      // white space.
      AddRows("LocalMissionData",
              FormatText(R"(<Data ID="{0}" Type="{1}" ParentID="9999" TargetID="{2}" TotalCount="1000000000"
                            PrefabName="MissionGatherToTribe"/>)",
                         GoalFor(product), int{MissionType::Activity}, product));
    }
    sandbox.RestartWith(LoadOwnTables());
    NetworkDispatcher::LoginServerPort = sandbox.LoginPort();
  }
  void EnterAsSomebodyElse() {
    // The number makes each name new, such as grown1 and then grown2. A new player does not have
    // the goals yet, so the server is told to give them; LoadGoals must have run before.
    Enter(FormatText("{0}{1}", GetParam(), ++m_players));
    for (const int product : Products) sandbox.Tell(FormatText("game mission {0}", GoalFor(product)));
    Settle();
  }

  static std::map<int, Account> Accounts() {
    std::map<int, Account> accounts;
    for (const int product : Products) {
      const auto is_its_goal = [product](const MissionInst& each) { return each.ProtoID == GoalFor(product); };
      // The result is used without a test for null, so the goals must have arrived already.
      // EnterAsSomebodyElse sees to that.
      const int counted = Tribe().FindChild<MissionInst>(is_its_goal)->GetFinishCount();
      accounts[product] = {AccountInfo::MyStock(product), counted};
    }
    return accounts;
  }
  bool TryAndCompare(const Deed& deed) {
    const std::map<int, Account> before = Accounts();
    const bool is_taken = Try(deed);
    Await([] { return !TribeCorrection::IsUnderWay(); });
    for (const auto& [product, now] : Accounts()) {
      // From 300 to 350, the goal must count 50 more. From 500 down to 300, it must not move at
      // all, neither up nor down.
      const int gained = std::max(now.Stock - before.at(product).Stock, 0);
      EXPECT_EQ(now.Counted - before.at(product).Counted, gained) << "of " << product;
      m_gains += gained > 0;
    }
    return is_taken;
  }

  int m_players = 0, m_gains = 0;
};

TEST_P(Gathering, CountsWhatTheStockHasGainedByADeed) {
  using Id = NetProtocol;
  LoadGoals();
  EnterAsSomebodyElse();
  for (const auto list : {DeedsOnTheStrip, DeedsOnPanels}) {
    for (const Deed& deed : list()) {
      const bool ends_in_a_fight = deed.Request == Id::EVENT_MGS_CREATE_COMBATINST ||
                                   deed.Request == Id::EVENT_MGS_CREATE_NEW_PLAYER ||
                                   deed.Request == Id::EVENT_MGS_GATHER_THRONE_REWARDS;
      if (deed.Tribe != GetParam() || ends_in_a_fight) continue;
      SCOPED_TRACE(deed.Request.Name());
      // A deed may be out of reach because an earlier one used something up. It gets a second try
      // with a new player, and fails only then. The stock is compared even after a try that got
      // stuck.
      if (TryAndCompare(deed)) continue;
      EnterAsSomebodyElse();  // who has not done anything yet
      Run(11);                // the boats come in
      EXPECT_TRUE(TryAndCompare(deed)) << "no way was found";
    }
  }
  // If no stock ever grew, every comparison would be zero with zero and prove nothing.
  EXPECT_GE(m_gains, 3);
}
INSTANTIATE_TEST_SUITE_P(All, Gathering, testing::Values("grown", "sailor"));

// But for what no message can tell: the next order, a boss who was roused.
TEST_F(Doing, AServerThatTellsOnlyWhatItHasMessagesForIsEnough) {
  using Id = NetProtocol;
  constexpr NetProtocol left_out[] = {
      Id::EVENT_MGS_CREATE_COMBATINST,  // fought below
      Id::EVENT_MGS_RESET_PKRANK_CD,    // only the client has made up a defeat
      // They need stars, which this command to the server does not tell either
      Id::EVENT_MGS_BUY_HORSE_BY_TRIBEINSTID_HORSEID,
      Id::EVENT_MGS_CHANGE_HORSE_BY_AVATARINSTID_HORSEID,
  };
  Enter("grown");
  sandbox.Tell("game terse");
  Listen(Requests::OnRequestFailed, [](NetProtocol id, const Requests::Failure& failure) {
    if (failure.IsByPlayer) ADD_FAILURE() << "one reads that this was refused: " << id.Name();
  });
  Win(FirstLevel);
  int taps = 0;
  std::string missed;
  for (const auto list : {DeedsOnTheStrip, DeedsOnPanels}) {
    for (const Deed& deed : list()) {
      if (deed.Tribe != "grown" || std::ranges::count(left_out, deed.Request) > 0) continue;
      const bool is_taken = Try(deed);
      taps += is_taken;
      // A single deed that cannot be reached is no failure. The names are collected for the
      // message in case too few are left.
      if (!is_taken) missed += FormatText(" {0}", deed.Request.Name());
    }
  }
  EXPECT_GT(taps, 40) << "no way was found to" << missed;
  ExpectServersTribe(10, {"OrderInst", "ActivityInst"});
}

TEST_F(Doing, AWarriorWhoWasDismissedWithoutAnAnswerIsGone) {
  constexpr int Spearman = 100500;
  Enter("grown");
  UIManager::ShowUIAvatarRecycle();
  // The card's name ends in the id of Spearman, so the two have to be changed together.
  ClickSoon("Card_100500");
  sandbox.Tell("game lose EVENT_MGS_SELL_PRODUCT");
  Requests::TimeoutOnceOvertaken = 0.5;
  ClickSoon("UIBtnRecycle");
  ClickSoon("ConfirmDlgYesNo/UIBtnYes");
  Await([] { return !Tribe().FindAvatarInstByProtoID(Spearman); });
  ExpectServersTribe();
}

// What the player has opened since, he goes on with.
TEST_F(Doing, ACorrectionClosesWhatWasOpenAtTheDeed) {
  Enter("grown");
  UIManager::ShowUIBattleGroup();
  Settle();  // it asks for a formation itself
  sandbox.Tell("game lose EVENT_MGS_CHANGE_AVATAR_GROUP");
  // Long enough to open the two other panels and type before the correction comes. With a shorter
  // time, it could come before they are there.
  Requests::AnswerTimeout = 2;
  ClickSoon("BtnGroupList2");
  Frame();
  UIManager::ShowUICheckInBoard();
  UIManager::ShowUIChatP2p(Tribe().FriendInstList().front()->ProtoID, "海风");
  Run(0.5f);
  Type("PlayerP2pInput", "你好");
  Await([] { return !IsShown("UIBattleGroup"); });
  Snap("AfterACorrection");
  // These two were opened after the deed and must outlast the correction, including the text that
  // is half typed.
  EXPECT_TRUE(IsShown("UITribeCheckIn"));
  EXPECT_EQ(Read("PlayerP2pInput"), "你好");
}

TEST_F(Doing, AHeartbeatThatGetsLostCorrectsNothing) {
  Enter("grown");
  bool is_lost = false;
  Listen(Requests::OnRequestFailed, [&is_lost] { is_lost = true; });
  Requests::TimeoutOnceOvertaken = 0;
  sandbox.Tell("game lose EVENT_MGS_SYNC_DATETIME");
  TribeMessages::SubmitSyncDateTime();
  AwaitReplies();
  // The failure must have been noticed first. Before that, no correction could have begun, and the
  // check below would pass for nothing.
  Await([&is_lost] { return is_lost; });
  EXPECT_FALSE(TribeCorrection::IsUnderWay());
}

TEST_F(Doing, ACorrectionLeavesTheSearchThatIsTypedIn) {
  Enter("grown");
  ClickSoon("BtnFriend");
  sandbox.Tell("game lose EVENT_MGS_SEND_FRIEND_GIFT");
  {
    // Ends with the braces, once the correction has begun. The requests that follow have the usual
    // time again.
    const Impatience half_a_second(0.5);
    ClickSoon("Tribe0/UIButtonSendGift");
    ClickSoon("SearchTab");
    Type("InputName", "海风");
    // Proves that a correction really started while the text stood in the field; otherwise the
    // check at the end would mean little.
    Await([] { return TribeCorrection::IsUnderWay(); });
  }
  Await([] { return !TribeCorrection::IsUnderWay(); });
  Run(1);
  EXPECT_EQ(Read("InputName"), "海风");
}

TEST_F(Doing, AnAnswerThatComesTooLateIsNotMissedTwice) {
  Enter("grown");
  UIManager::ShowUIBattleGroup();
  Frame();
  Haste = 1;
  int times_told = 0;
  Listen(Requests::OnRequestFailed, [&](NetProtocol, const Requests::Failure& failure) {
    times_told += failure.IsByPlayer && !failure.WasReported;
  });
  sandbox.Tell("game stall");
  bool is_counted = false;
  {
    const Impatience half_a_second(0.5);
    // Its answer comes only after the time has run out. By then the request has been given up, so
    // OnConfirmed must not be called any more.
    SocialMessages::SubmitSyncSNSTime(FriendListType::SNS).OnConfirmed([&] { is_counted = true; });
    ClickSoon("BtnGroupList2");
    AwaitSaid(Texts::Get("NoAnswerFromServer"));
  }
  sandbox.Tell("game go-on");
  AwaitReplies();
  // Two requests go unanswered, but only the one that the player made is counted. The late answers
  // must not raise the number again.
  EXPECT_EQ(times_told, 1);
  EXPECT_FALSE(is_counted);
}

TEST_F(Doing, ARecordThatIsOlderThanADeedDoesNotUndoIt) {
  Enter("grown");
  sandbox.Tell("game stall");
  TribeMessages::SubmitGetTribeByID(Tribe().ID, true);
  UIManager::ShowUIBattleGroup();
  Frame();
  ClickSoon("BtnGroupList2");
  // Read right after the tap, while the server is still holding everything back, so this is the
  // client's own change. The older record must not reset it.
  const int formation = Tribe().CurFormationID;
  sandbox.Tell("game go-on");
  Settle();
  Await([] { return !TribeCorrection::IsUnderWay(); });
  EXPECT_EQ(Tribe().CurFormationID, formation);
  ExpectServersTribe();
}

TEST_F(Doing, AnAnswerThatIsOlderThanADeedDoesNotUndoIt) {
  constexpr int Spearman = 100500;
  Enter("grown");
  AvatarInst& spearman = *Tribe().FindAvatarInstByProtoID(Spearman);
  UIManager::ShowWarriorUpgrade(nullptr, nullptr, spearman);
  // The answer to the first tap is held back while the next two taps go on, so it arrives when the
  // client is already ahead of it.
  sandbox.Tell("game stall");
  ClickSoon("UIBtnAvatarUpgrade");
  ClickSoon("UIBtnAddExp");
  ClickSoon("UIBtnConfirm");
  sandbox.Tell("game go-on");
  Settle();
  Await([] { return !TribeCorrection::IsUnderWay(); });
  ExpectServersTribe();
}

// As after a lost connection.
TEST_F(Doing, AWareIsSoldAlsoWhereTheTribeHasComeAnewUnderThePanel) {
  Enter("grown");
  UIManager::ShowUIMarketBoard(StoreTypeEnum::EliteMarket, CommonManager::EliteMarketProtoID);
  // Replaces the tribe's records while the panel is open. The panel must still be able to sell,
  // and at the first attempt, since no correction is allowed below.
  TribeMessages::SubmitGetTribeByID(Tribe().ID, true);
  Settle();
  ClickSoon("Box_0");
  ClickSoon("UIBtnYes");
  Settle();
  EXPECT_FALSE(TribeCorrection::IsUnderWay());
  ExpectServersTribe();
}

TEST_F(Doing, AWareThatGoesAsItIsBoughtCostsNothing) {
  Enter("grown");
  UIManager::ShowUIMarketBoard(StoreTypeEnum::EliteMarket, CommonManager::EliteMarketProtoID);
  Settle();
  // The ware is bought from the old offer while the answer to the refresh is still held back.
  // Whatever the server makes of that, the stock must agree with it in the end.
  sandbox.Tell("game stall");
  ClickSoon("UIBtnRefresh");
  ClickSoon("Box_0");
  ClickSoon("UIBtnYes");
  sandbox.Tell("game go-on");
  Settle();
  Await([] { return !TribeCorrection::IsUnderWay(); });
  ExpectServersTribe();
}

// Requests of the game server that need no row.
constexpr std::string_view Others[] = {
    // Questions
    "GET_ACTIVITY_LIST_BY_TYPE", "GET_LAST_ACTIVITYINST", "GET_ACTIVITY_INST", "GET_FRIENDS_ACTIVITYS",
    "GET_LAST_PLAYERINST", "GET_ROLEINST_BY_INSTID", "GET_COMBATINST", "GET_COMBAT_RELAY_DATAS", "GET_RANDOM_PK_TRIBES",
    "CHECK_TRIBE_PK_VALIBLE", "GET_TRIBEINST_IDLISTBYRANK", "GET_TRIBEINST_CURRANKBYSTAR", "GET_BUILDINGINST_BY_INSTID",
    "GET_MAIL_LIST", "SEARCH_TRIBEINSTS_BY_NAME", "GET_WORLD_SHARE_INST", "GET_AD_COUNT4", "REFRESH_TRIBE_POWER",
    "GET_TASKINST", "REFRESH_TRIBEINST_TASKBATTLES", "GET_ISLANDSINST_BYTRIBEINST", "SYNC_DATETIME",
    "GET_TRIBE_BY_TRIBEID", "GET_TRIBEINST_INTEGRATED",
    // Sent without the player, or on his way in and out
    "AVATARINST_CANCEL_UPGRADING", "AVATARINST_CANCEL_EVOLUTING", "CREATE_ACTIONINST", "REDUCE_COMBAT_POINT",
    "DO_CHECK_COMBAT_INFO", "CHANGE_BUILDINGMAKEUP", "CHANGE_BUILDINGINST_PRODUCTID",
    "TRY_BUILDINGINST_PRODUCEWITHMINE", "SYNC_SNS_TIME", "ADD_MISSIONINST_FINISHCOUNT", "VALIDATE_LOGIN_TOKEN2",
    "CREATE_TRIBE2", "CLIENT_ON_PAUSE", "OFFLINE_CLIENTSEND_TO_GAMESERVEROFFLINE",
    // Deeds that the game does not offer yet; an upgrade takes no time that could be ended
    "DO_AVATARINST_EVOLUTIONSKILL", "RECYCLE_STORAGE", "FINISH_BUILDINGUPGRADING"};

// A file that cannot be opened gives an empty text, not an error.
std::string TextOf(const std::filesystem::path& file) {
  std::ifstream stream(file);
  return {std::istreambuf_iterator(stream), {}};
}

TEST(DeedsTable, HasARowForWhateverAPlayerAsksFor) {
  // The paths are relative, so the test has to be started in the directory that contains src.
  const std::filesystem::path protocol = "src/net/protocol";
  std::string callers;
  for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
    // The protocol's own files are left out because they define the Submit functions, and a
    // definition would look like a call in the search below.
    if (entry.is_regular_file() && !entry.path().string().starts_with(protocol.string())) callers += TextOf(entry);
  }
  std::vector<Deed> deeds = DeedsOnPanels();
  for (const auto list : {DeedsOnTheStrip, DeedsElsewhere}) std::ranges::copy(list(), std::back_inserter(deeds));

  int asked = 0;
  // Matches a definition up to the first Id in its body, before any closing brace. For
  // SubmitSyncDateTime, the first group is that name and the third is SYNC_DATETIME. The second
  // takes either spelling of the prefix, which is then left out of the comparison.
  const std::regex submit(R"(::(Submit\w+)\([^{};]*\) \{[^}]*?Id::(EVENT_MGS_|VENT_MGS_)(\w+))");
  for (const auto& entry : std::filesystem::directory_iterator(protocol / "messages")) {
    const std::string text = TextOf(entry);
    for (std::sregex_iterator found(text.begin(), text.end(), submit), end; found != end; ++found) {
      // Skips requests that the rest of the game does not send. The bracket at the end keeps a
      // name from matching a longer one that begins with it.
      if (callers.find("::" + found->str(1) + "(") == callers.npos) continue;
      ++asked;
      const std::string name = found->str(3);
      const bool has_row =
          std::ranges::any_of(deeds, [&](const Deed& deed) { return deed.Request.Name().ends_with(name); });
      // Exactly one of the two must hold. A request in neither place fails, and so does one in
      // both, so whoever adds a row for it must also take its name out of Others.
      EXPECT_NE(has_row, std::ranges::count(Others, name) > 0) << name;
    }
  }
  // If the pattern no longer matched how the functions are written, the loop would check nothing
  // and the test would still pass.
  EXPECT_GT(asked, 100);
}

}  // namespace
