#include <cstdio>
#include <filesystem>
#include <fstream>
#include <regex>
#include <span>

#include "app/network/TribeCorrection.h"
#include "app/openers/ArenaOpeners.h"
#include "app/openers/GoodsOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/openers/SocialOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/MissionRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/StoreRows.h"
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
#include "tests/whole/CompareWithServer.h"
#include "tests/whole/Goals.h"
#include "tests/whole/TestActions.h"

// Repeats the actions of TestActions.h while the server refuses them or does not answer. The player must see a message,
// except in the two cases that ExpectReportedAndCorrected explains. Afterwards, client and server must agree on the
// tribe.

namespace {

class ActionTest : public AtAnyPlace, public Listener {
 protected:
  // Does one step of an action. Returns "", or the reason why that was not possible yet.
  std::string DoStep(const TestAction& action, const std::string& step) {
    if (step.starts_with("game ")) {
      sandbox.Tell(step);
    } else if (step.starts_with("type ")) {
      const std::vector<std::string_view> words = Split(step, ' ');
      return Hand::Type(words.at(1), words.at(2));
    } else if (step.starts_with("await ")) {
      return IsShown(step.substr(6)) ? "" : "it has not come";
    } else if (step.starts_with("win ")) {
      Win(std::stoi(step.substr(4)));
    } else if (step == "open") {
      action.Open();
    } else {
      return Hand::Click(step);
    }
    return "";
  }
  void Win(int level) {
    ASSERT_TRUE(Ticket().BeginTask(level));
    AwaitFight();
    Battle().WaitToGameOver(0, BattleManager::AllStars);
    AwaitRewards();
    Leave();
  }
  void AwaitRepliesAndMotion() {
    AwaitReplies();
    Run(0.5f);
  }
  // Closes all panels and does the action from where the player is. Returns false if one of its steps is not possible.
  bool TryAction(const TestAction& action) {
    UIManager::ClearUIs();
    Frame();  // the panels are only removed at the end of a frame
    action.Open();
    AwaitRepliesAndMotion();
    return std::ranges::all_of(action.Steps, [&](const std::string& step) {
      ForgetWarnings();
      const bool is_taken = DoStep(action, step).empty();
      AwaitRepliesAndMotion();
      return is_taken;
    });
  }
  // Whether the player sees a warning.
  static bool WasReported() { return !Engine::Root().AllBelow<WarningDlg>().empty(); }
  static void ForgetWarnings() {
    for (const WarningDlg* each : Engine::Root().AllBelow<WarningDlg>()) each->Object().DestroyNow();
  }
};

class Actions : public OwnTables, public ActionTest, public testing::WithParamInterface<TestAction> {
 protected:
  const std::string& LastStep() const { return GetParam().Steps.back(); }  // the action itself
  void DoStepWhenPossible(const std::string& step) {
    std::string problem;
    Await([&] { return (problem = DoStep(GetParam(), step)).empty(); });
    EXPECT_EQ(problem, "");
  }
  // Does all steps of the action but the last, and then listens for failures of its request.
  void GetReady() {
    const TestAction& action = GetParam();
    if (!action.Mission.empty()) {
      AddRows("LocalMissionData", "<Data " + action.Mission + "/>");
      sandbox.RestartWith(LoadOwnTables());
      NetworkDispatcher::LoginServerPort = sandbox.LoginPort();
    }
    GoTo(action.Place, "", action.Tribe);
    {
      const Touches::ByPlayer tap;  // the panel counts as opened by the player, so it accepts taps at once
      action.Open();
    }
    AwaitRepliesAndMotion();
    for (const std::string& step : std::span(action.Steps).first(action.Steps.size() - 1)) {
      if (HasFatalFailure()) return;
      DoStepWhenPossible(step);
      AwaitRepliesAndMotion();
    }
    ForgetWarnings();
    Listen(Requests::OnRequestFailed, [this](NetProtocol id, const Requests::Failure& failure) {
      if (id == GetParam().Request) m_failures.push_back(failure);
    });
  }
  // Waits until the player has seen a message about the failed request, and until the client has fetched the tribe
  // again, if that is necessary. Then compares it with the server's.
  void ExpectReportedAndCorrected() {
    // In two cases the player need not see a message, because the game goes on. If the server does not accept the
    // report of a battle, the client sends the report again. And if the server has created the chief, but its reply was
    // lost, the client finds out that the chief exists.
    const auto goes_on = [] { return IsShown("UIBattleResult") || Engine::SceneName() == "play"; };
    Await([&] { return !m_failures.empty() && (m_failures.front().WasReported || WasReported() || goes_on()); });
    Snap(std::string(GetParam().Request.Name()));
    sandbox.Tell("game good");
    LeaveBattle();
    Await([] { return !TribeCorrection::IsUnderWay(); });
    AwaitRepliesAndMotion();
    ExpectSameTribeAsServer();
    Logged();  // discards the logged warning about the refused request
  }

  void LeaveBattle() {
    if (!BattleManager::Instance) return;
    BattleManager::Instance->DoQuit();
    Await([] {
      Hand::Click("UIBattleResult/UIBtnContinue");
      return HomeManager::Instance && HomeManager::Instance->FinishInitialHome;
    });
  }

  std::vector<Requests::Failure> m_failures;
};

// The player taps a button twice, and the server refuses the request. Only one request may be sent, except for changes
// that the client applies before the server replies: these may be sent twice.
TEST_P(Actions, RefusalAfterADoubleTapIsReportedAndCorrected) {
  ASSERT_NO_FATAL_FAILURE(GetReady());
  sandbox.Tell(FormatText("game refuse {0}", GetParam().Request.Name()));
  DoStepWhenPossible(LastStep());
  Hand::Click(LastStep());
  EXPECT_EQ(Said(Texts::Get("FinishBuild")), 0);
  AwaitReplies();
  const bool is_local_change = !m_failures.empty() && m_failures.front().HasLocalChange;
  EXPECT_TRUE(is_local_change || m_failures.size() <= 1) << "the server counts it twice";
  ExpectReportedAndCorrected();
}

TEST_P(Actions, MissingAnswerIsReportedAndCorrected) {
  ASSERT_NO_FATAL_FAILURE(GetReady());
  sandbox.Tell(FormatText("game lose {0}", GetParam().Request.Name()));
  Requests::AnswerTimeout = 0.5;
  DoStepWhenPossible(LastStep());
  ExpectReportedAndCorrected();
}

// Some actions cost more each time. If the player taps such a button twice by mistake, only one tap may count, because
// the second price would be a surprise.
class RisingPrices : public Actions {
 protected:
  // Taps the button this many times in quick succession, and returns how many goods of all kinds that has cost.
  int Spend(int taps) {
    const std::map<int, int> before = Stock();
    for (int i = 0; i < taps; ++i) {
      m_screen.Tap(LastStep());
      // Waits for the reply. A pending request would prevent the next payment, and the test could not notice that the
      // button accepts both taps.
      AwaitReplies();
    }
    m_screen.Rest(2 * EarlyTaps::TimeToPause);
    int spent = 0;
    for (const auto& [product, count] : Stock()) spent += std::max(before.at(product) - count, 0);
    return spent;
  }

 private:
  static std::map<int, int> Stock() {
    std::map<int, int> counts;
    for (const auto& [product, row] : DataBank().ProductDB) counts[product] = AccountInfo::MyStock(product);
    return counts;
  }

  Touchscreen m_screen{{768, 384}};
};

TEST_P(RisingPrices, ADoubleTapPaysOnce) {
  ASSERT_NO_FATAL_FAILURE(GetReady());
  Spend(1);
  const int spent = Spend(2);
  EXPECT_GT(spent, 0);
  // The price rises with each purchase. So if only one of the two quick taps has paid, they have cost no more than the
  // next single tap.
  EXPECT_LE(spent, Spend(1));
}

std::vector<TestAction> ActionsOfRisingPrice() {
  using Id = NetProtocol;
  constexpr NetProtocol ids[] = {Id::EVENT_MGS_START_EQUIPUPGRADE, Id::EVENT_MGS_UP_AVATARINST_UPGRADESKILL,
                                 Id::EVENT_MGS_START_AVATARUPGRADINGBYTIME, Id::EVENT_MGS_START_EQUIPUPGRADE2,
                                 Id::EVENT_MGS_BUY_POWER_BY_DIAMONDS};
  std::vector<TestAction> actions = ActionsOnPanels();
  std::erase_if(actions, [&](const TestAction& action) { return std::ranges::count(ids, action.Request) == 0; });
  return actions;
}

// The client requests a record. Before the reply arrives, the player changes something in that record. The reply still
// has the old values, and must not undo the change.
class OvertakingActions : public Actions {};

TEST_P(OvertakingActions, AreNotUndoneByARecordThatWasRequestedBefore) {
  ASSERT_NO_FATAL_FAILURE(GetReady());
  // From now on, the server answers no requests until the command "game go-on", below.
  sandbox.Tell("game stall");
  if (GetParam().Request == NetProtocol::EVENT_MGS_GET_COMBATINST_DEFENCEREWARDS) {
    for (const auto& each : Tribe().IslandCombatInstList) BattleMessages::SubmitGetCombatRelayDatas(each->ID);
  } else {
    Tribe().ForEachChild<TaskInst>([](const TaskInst& each) { TaskMessages::SubmitGetTaskInstByID(each.ID); });
  }
  DoStepWhenPossible(LastStep());
  sandbox.Tell("game go-on");
  AwaitRepliesAndMotion();
  Await([] { return !TribeCorrection::IsUnderWay(); });
  ExpectSameTribeAsServer();
}

std::vector<TestAction> ActionsOnRecords() {
  using Id = NetProtocol;
  constexpr NetProtocol ids[] = {Id::EVENT_MGS_GET_COMBATINST_DEFENCEREWARDS, Id::EVENT_MGS_BOXINST_HELP_ME,
                                 Id::EVENT_MGS_TASKINST_HELP_ME};
  std::vector<TestAction> actions = ActionsOnPanels();
  std::erase_if(actions, [&](const TestAction& action) { return std::ranges::count(ids, action.Request) == 0; });
  return actions;
}

// The server can also refuse an action without an error code. Then the content of its reply means "no".
class DeniedActions : public Actions {};

TEST_P(DeniedActions, ShowNoRewardAndAreCorrected) {
  ASSERT_NO_FATAL_FAILURE(GetReady());
  sandbox.Tell(FormatText("game deny {0}", GetParam().Request.Name()));
  DoStepWhenPossible(LastStep());
  AwaitReplies();
  EXPECT_FALSE(IsShown("UIPopGetReward") || IsShown("UIPopMainMissionAchieved"));
  ExpectReportedAndCorrected();
}

// Returns the actions for DeniedActions, in which the server replies with zeros instead of an error code. Leaves out
// the requests in `others`, because the client does not take zeros as a refusal of them.
std::vector<TestAction> ActionsThatCanBeDenied() {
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
  std::vector<TestAction> actions;
  for (const auto list : {ActionsOnTheStrip, ActionsOnPanels, ActionsElsewhere}) {
    std::ranges::copy_if(list(), std::back_inserter(actions),
                         [&](const TestAction& action) { return std::ranges::count(others, action.Request) == 0; });
  }
  return actions;
}

constexpr auto name_of_request = [](const auto& each) {
  return std::string(each.param.Request.Name().substr(std::string_view("EVENT_MGS_").size()));
};
INSTANTIATE_TEST_SUITE_P(OnTheStrip, Actions, testing::ValuesIn(ActionsOnTheStrip()), name_of_request);
INSTANTIATE_TEST_SUITE_P(OnPanels, Actions, testing::ValuesIn(ActionsOnPanels()), name_of_request);
INSTANTIATE_TEST_SUITE_P(Elsewhere, Actions, testing::ValuesIn(ActionsElsewhere()), name_of_request);
INSTANTIATE_TEST_SUITE_P(All, RisingPrices, testing::ValuesIn(ActionsOfRisingPrice()), name_of_request);
INSTANTIATE_TEST_SUITE_P(All, OvertakingActions, testing::ValuesIn(ActionsOnRecords()), name_of_request);
INSTANTIATE_TEST_SUITE_P(All, DeniedActions, testing::ValuesIn(ActionsThatCanBeDenied()), name_of_request);

// During a visit to another tribe, the player can still open the panels for his own tribe. Their actions must either
// work or show why they do not.
class ActionsOnAVisit : public ActionTest {
 protected:
  // Tries the actions on panels that a "grown" tribe can do. If `is_refused`, the server refuses each of them, and the
  // player must see a message. Otherwise, none may fail in such a way that the client has to undo a change.
  void DoAllActions(bool is_refused) {
    // The test leaves out these requests unless the server refuses them. If it accepted a battle, for example, that
    // would end the visit.
    using Id = NetProtocol;
    const std::vector<Id> only_refused{Id::EVENT_MGS_CREATE_COMBATINST, Id::EVENT_MGS_RESET_TASK_LEVEL,
                                       Id::EVENT_MGS_SKIP_TASK_LEVEL};
    GoTo(Whereabouts::Visit, "");
    Listen(Requests::OnRequestFailed, [this](NetProtocol, const Requests::Failure& failure) {
      m_has_to_undo |= failure.HasLocalChange || !failure.IsAnswered;
    });
    int taps = 0;
    for (const TestAction& action : ActionsOnPanels()) {
      if (action.Tribe != "grown" || (!is_refused && std::ranges::count(only_refused, action.Request) > 0)) continue;
      SCOPED_TRACE(action.Request.Name());
      if (is_refused) sandbox.Tell(FormatText("game refuse {0}", action.Request.Name()));
      if (!TryAction(action)) continue;
      ++taps;
      EXPECT_TRUE(is_refused ? WasReported() : !m_has_to_undo);
    }
    std::printf("%d taps\n", taps);
    Logged();
  }

 private:
  bool m_has_to_undo = false;
};

TEST_F(ActionsOnAVisit, EachRefusedActionShowsAReason) { DoAllActions(true); }

// This test does not tell the sandbox to refuse anything. After a refusal, the client could fetch the tribe again. Then
// the test could not see what the client had changed by itself.
TEST_F(ActionsOnAVisit, TheClientChangesNothingByItself) {
  DoAllActions(false);
  ExpectSameTribeAsServer();
}

TEST_F(ActionsOnAVisit, AChangeThatOnlyTheClientHasMadeIsUndone) {
  GoTo(Whereabouts::Visit, "");
  constexpr int SecondFormation = 1;
  ASSERT_TRUE(Tribe().ChangeCurrentGroup(SecondFormation));
  AvatarMessages::SubmitChangeAvatarGroup(SecondFormation);
  AwaitRepliesAndMotion();
  Await([] { return !TribeCorrection::IsUnderWay(); });
  ExpectSameTribeAsServer();
}

// The reward of the monthly card can be collected during a visit. The mission for it must be finished once the player
// is back home.
TEST_F(ActionsOnAVisit, TheMonthlyCardPaysAndItsMissionEndsAtHome) {
  GoTo(Whereabouts::Visit, "");
  UIManager::ShowStore(ShopType::Treasure, ProductType::Diamond);
  ClickSoon("UIBtnGetReward");
  AwaitRepliesAndMotion();
  EXPECT_FALSE(TribeCorrection::IsUnderWay());
  HomeManager::Instance->OnClickBackHome();
  AwaitHome();
  AwaitRepliesAndMotion();
  const auto is_done = [](const MissionInst& mission) {
    return mission.MyData()->PrefabName == "MissionMothlyCard" && mission.MyStep() == MissionStep::Finished;
  };
  EXPECT_TRUE(Tribe().FindChild<MissionInst>(is_done));
  ExpectSameTribeAsServer();
}

// Does many actions one after the other. After each of them, all missions must at once have the progress that they
// would have after the next login.
TEST_F(ActionTest, EachMissionCountsAnActionAtOnce) {
  Enter("grown");
  Win(FirstLevel);
  int taps = 0;
  for (const auto list : {ActionsOnTheStrip, ActionsOnPanels}) {
    for (const TestAction& action : list()) {
      if (action.Tribe != "grown" || action.Request == NetProtocol::EVENT_MGS_CREATE_COMBATINST) continue;
      SCOPED_TRACE(action.Request.Name());
      taps += TryAction(action);
      Await([] { return !TribeCorrection::IsUnderWay(); });
      ExpectMissionsCountedRight();
    }
  }
  EXPECT_GT(taps, 40);
}

// A mission to gather a product must count exactly what an action adds to the tribe's store: no less, and not twice.
// This test adds such missions for four products, with totals so high that they are never finished.
class GatherMissions : public OwnTables, public ActionTest, public testing::WithParamInterface<std::string> {
 protected:
  struct Amounts {
    int Stock;    // in the tribe's store
    int Counted;  // by the mission of this product
  };
  static constexpr int Millet = 3101, Coconut = 3102;
  static constexpr int Products[] = {CommonManager::MoneyProductID, CommonManager::WoodsProductID, Millet, Coconut};
  static int MissionFor(int product) { return 990000 + product; }

  void AddMissions() {
    for (const int product : Products) {
      AddRows("LocalMissionData",
              FormatText(R"(<Data ID="{0}" Type="{1}" ParentID="9999" TargetID="{2}" TotalCount="1000000000"
                            PrefabName="MissionGatherToTribe"/>)",
                         MissionFor(product), int{MissionType::Activity}, product));
    }
    sandbox.RestartWith(LoadOwnTables());
    NetworkDispatcher::LoginServerPort = sandbox.LoginPort();
  }
  void EnterWithANewTribe() {
    Enter(FormatText("{0}{1}", GetParam(), ++m_players));
    for (const int product : Products) sandbox.Tell(FormatText("game mission {0}", MissionFor(product)));
    AwaitRepliesAndMotion();
  }

  static std::map<int, Amounts> CurrentAmounts() {
    std::map<int, Amounts> amounts;
    for (const int product : Products) {
      const auto is_its_mission = [product](const MissionInst& each) { return each.ProtoID == MissionFor(product); };
      const int counted = Tribe().FindChild<MissionInst>(is_its_mission)->GetFinishCount();
      amounts[product] = {AccountInfo::MyStock(product), counted};
    }
    return amounts;
  }
  // Does the action, and compares what the store has gained with what the missions have counted. Returns false if the
  // action was not possible.
  bool TryAndCompare(const TestAction& action) {
    const std::map<int, Amounts> before = CurrentAmounts();
    const bool is_taken = TryAction(action);
    Await([] { return !TribeCorrection::IsUnderWay(); });
    for (const auto& [product, now] : CurrentAmounts()) {
      const int gained = std::max(now.Stock - before.at(product).Stock, 0);
      EXPECT_EQ(now.Counted - before.at(product).Counted, gained) << "of " << product;
      m_gains += gained > 0;
    }
    return is_taken;
  }

  int m_players = 0, m_gains = 0;
};

TEST_P(GatherMissions, CountExactlyWhatAnActionAddsToTheStock) {
  using Id = NetProtocol;
  AddMissions();
  EnterWithANewTribe();
  for (const auto list : {ActionsOnTheStrip, ActionsOnPanels}) {
    for (const TestAction& action : list()) {
      const bool ends_in_a_fight = action.Request == Id::EVENT_MGS_CREATE_COMBATINST ||
                                   action.Request == Id::EVENT_MGS_CREATE_NEW_PLAYER ||
                                   action.Request == Id::EVENT_MGS_GATHER_THRONE_REWARDS;
      if (action.Tribe != GetParam() || ends_in_a_fight) continue;
      SCOPED_TRACE(action.Request.Name());
      if (TryAndCompare(action)) continue;
      EnterWithANewTribe();  // an earlier action may have used up what this one needs
      Run(11);               // until the boats with goods have arrived
      EXPECT_TRUE(TryAndCompare(action)) << "no way was found";
    }
  }
  EXPECT_GE(m_gains, 3);
}
INSTANTIATE_TEST_SUITE_P(All, GatherMissions, testing::Values("grown", "sailor"));

// The sandbox pushes more messages than the protocol demands. In this test it does not, and yet client and server must
// agree after many actions. Only new orders and activities may be missing in the client.
TEST_F(ActionTest, ClientAndServerAgreeWithoutExtraMessages) {
  using Id = NetProtocol;
  constexpr NetProtocol left_out[] = {
      Id::EVENT_MGS_CREATE_COMBATINST,  // begins a battle; the call of Win, below, tests that
      Id::EVENT_MGS_RESET_PKRANK_CD,    // the cool-down is only set in the client, so the server would refuse to end it
      // In these two actions, the player buys a horse with stars, which he gets from the command "game give". But after
      // "game terse", the server does not tell the client about the new stars.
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
  for (const auto list : {ActionsOnTheStrip, ActionsOnPanels}) {
    for (const TestAction& action : list()) {
      if (action.Tribe != "grown" || std::ranges::count(left_out, action.Request) > 0) continue;
      const bool is_taken = TryAction(action);
      taps += is_taken;
      if (!is_taken) missed += FormatText(" {0}", action.Request.Name());
    }
  }
  EXPECT_GT(taps, 40) << "no way was found to" << missed;
  ExpectSameTribeAsServer(10, {"OrderInst", "ActivityInst"});
}

// The server dismisses the warrior, but its reply gets lost. The client then fetches the tribe again, and the warrior
// must disappear.
TEST_F(ActionTest, AWarriorIsDismissedEvenIfTheAnswerGetsLost) {
  constexpr int Spearman = 100500;
  Enter("grown");
  UIManager::ShowUIAvatarRecycle();
  ClickSoon("Card_100500");
  sandbox.Tell("game lose EVENT_MGS_SELL_PRODUCT");
  Requests::TimeoutOnceOvertaken = 0.5;
  ClickSoon("UIBtnRecycle");
  ClickSoon("ConfirmDlgYesNo/UIBtnYes");
  Await([] { return !Tribe().FindAvatarInstByProtoID(Spearman); });
  ExpectSameTribeAsServer();
}

// The player can go on with panels that were opened after the failed action, such as a chat with a half-written
// message.
TEST_F(ActionTest, ACorrectionClosesOnlyPanelsThatWereOpenAtTheAction) {
  Enter("grown");
  UIManager::ShowUIBattleGroup();
  // The panel itself sends EVENT_MGS_CHANGE_AVATAR_GROUP as it opens. Waits for that reply, so that the next command
  // only affects the request that the player sends.
  AwaitRepliesAndMotion();
  sandbox.Tell("game lose EVENT_MGS_CHANGE_AVATAR_GROUP");
  Requests::AnswerTimeout = 2;
  ClickSoon("BtnGroupList2");
  Frame();
  UIManager::ShowUICheckInBoard();
  UIManager::ShowUIChatP2p(Tribe().FriendInstList().front()->ProtoID, "海风");
  Run(0.5f);
  Type("PlayerP2pInput", "你好");
  Await([] { return !IsShown("UIBattleGroup"); });
  Snap("AfterACorrection");
  EXPECT_TRUE(IsShown("UITribeCheckIn"));
  EXPECT_EQ(Read("PlayerP2pInput"), "你好");
}

// The client regularly asks the server for the time. That changes nothing, so nothing has to be corrected if it fails.
TEST_F(ActionTest, ALostTimeRequestStartsNoCorrection) {
  Enter("grown");
  bool is_lost = false;
  Listen(Requests::OnRequestFailed, [&is_lost] { is_lost = true; });
  Requests::TimeoutOnceOvertaken = 0;
  sandbox.Tell("game lose EVENT_MGS_SYNC_DATETIME");
  TribeMessages::SubmitSyncDateTime();
  AwaitReplies();
  Await([&is_lost] { return is_lost; });
  EXPECT_FALSE(TribeCorrection::IsUnderWay());
}

// The player sends a gift to a friend, but the server does not answer this request. So the client fetches the tribe
// again. Meanwhile the player types a name into the search on the same panel, and this text must not be lost.
TEST_F(ActionTest, ACorrectionKeepsTheTextThatThePlayerTypes) {
  Enter("grown");
  ClickSoon("BtnFriend");
  sandbox.Tell("game lose EVENT_MGS_SEND_FRIEND_GIFT");
  {
    const Impatience half_a_second(0.5);
    ClickSoon("Tribe0/UIButtonSendGift");
    ClickSoon("SearchTab");
    Type("InputName", "海风");
    Await([] { return TribeCorrection::IsUnderWay(); });
  }
  Await([] { return !TribeCorrection::IsUnderWay(); });
  Run(1);
  EXPECT_EQ(Read("InputName"), "海风");
}

// Two requests get their answers only after the client has given them up. The first is one that the client usually
// sends by itself: its late answer must not run its callback any more. The second is an action of the player: its
// failure must be reported to him once.
TEST_F(ActionTest, ALostRequestIsReportedOnceAndItsLateAnswerIgnored) {
  Enter("grown");
  UIManager::ShowUIBattleGroup();
  Frame();
  Haste = 1;
  int times_reported = 0;
  Listen(Requests::OnRequestFailed, [&](NetProtocol, const Requests::Failure& failure) {
    times_reported += failure.IsByPlayer && !failure.WasReported;
  });
  sandbox.Tell("game stall");
  bool is_counted = false;
  {
    const Impatience half_a_second(0.5);
    SocialMessages::SubmitSyncSNSTime(FriendListType::SNS).OnConfirmed([&] { is_counted = true; });
    ClickSoon("BtnGroupList2");
    AwaitSaid(Texts::Get("NoAnswerFromServer"));
  }
  sandbox.Tell("game go-on");
  AwaitReplies();
  EXPECT_EQ(times_reported, 1);
  EXPECT_FALSE(is_counted);
}

// The client requests the whole tribe, and the player selects another formation before the reply arrives. The reply
// still has the old formation, and must not restore it.
TEST_F(ActionTest, ATribeThatWasRequestedBeforeAnActionDoesNotUndoIt) {
  Enter("grown");
  sandbox.Tell("game stall");
  TribeMessages::SubmitGetTribeByID(Tribe().ID, true);
  UIManager::ShowUIBattleGroup();
  Frame();
  ClickSoon("BtnGroupList2");
  const int formation = Tribe().CurFormationID;
  sandbox.Tell("game go-on");
  AwaitRepliesAndMotion();
  Await([] { return !TribeCorrection::IsUnderWay(); });
  EXPECT_EQ(Tribe().CurFormationID, formation);
  ExpectSameTribeAsServer();
}

// Two upgrades of the same warrior follow each other before the server answers the first one. The first answer does not
// know the second upgrade yet.
TEST_F(ActionTest, TheAnswerToAnEarlierActionDoesNotUndoALaterOne) {
  constexpr int Spearman = 100500;
  Enter("grown");
  AvatarInst& spearman = *Tribe().FindAvatarInstByProtoID(Spearman);
  UIManager::ShowWarriorUpgrade(nullptr, nullptr, spearman);
  sandbox.Tell("game stall");
  ClickSoon("UIBtnAvatarUpgrade");
  ClickSoon("UIBtnAddExp");
  ClickSoon("UIBtnConfirm");
  sandbox.Tell("game go-on");
  AwaitRepliesAndMotion();
  Await([] { return !TribeCorrection::IsUnderWay(); });
  ExpectSameTribeAsServer();
}

// After a lost connection the client loads the tribe again, while a panel may still show the old records.
TEST_F(ActionTest, APanelCanStillBuyAfterTheTribeWasLoadedAgain) {
  Enter("grown");
  UIManager::ShowUIMarketBoard(StoreTypeEnum::EliteMarket, CommonManager::EliteMarketProtoID);
  TribeMessages::SubmitGetTribeByID(Tribe().ID, true);
  AwaitRepliesAndMotion();
  ClickSoon("Box_0");
  ClickSoon("UIBtnYes");
  AwaitRepliesAndMotion();
  EXPECT_FALSE(TribeCorrection::IsUnderWay());
  ExpectSameTribeAsServer();
}

// The player refreshes the market and buys something before the reply arrives. The server no longer sells those goods,
// so they must not cost anything.
TEST_F(ActionTest, GoodsThatARefreshReplacesAsTheyAreBoughtCostNothing) {
  Enter("grown");
  UIManager::ShowUIMarketBoard(StoreTypeEnum::EliteMarket, CommonManager::EliteMarketProtoID);
  AwaitRepliesAndMotion();
  sandbox.Tell("game stall");
  ClickSoon("UIBtnRefresh");
  ClickSoon("Box_0");
  ClickSoon("UIBtnYes");
  sandbox.Tell("game go-on");
  AwaitRepliesAndMotion();
  Await([] { return !TribeCorrection::IsUnderWay(); });
  ExpectSameTribeAsServer();
}

// Requests to the game server for which the table in TestActions.cpp needs no action
constexpr std::string_view RequestsWithoutARow[] = {
    // The following requests only fetch something.
    "GET_ACTIVITY_LIST_BY_TYPE", "GET_LAST_ACTIVITYINST", "GET_ACTIVITY_INST", "GET_FRIENDS_ACTIVITYS",
    "GET_LAST_PLAYERINST", "GET_ROLEINST_BY_INSTID", "GET_COMBATINST", "GET_COMBAT_RELAY_DATAS", "GET_RANDOM_PK_TRIBES",
    "CHECK_TRIBE_PK_VALIBLE", "GET_TRIBEINST_IDLISTBYRANK", "GET_TRIBEINST_CURRANKBYSTAR", "GET_BUILDINGINST_BY_INSTID",
    "GET_MAIL_LIST", "SEARCH_TRIBEINSTS_BY_NAME", "GET_WORLD_SHARE_INST", "GET_AD_COUNT4", "REFRESH_TRIBE_POWER",
    "GET_TASKINST", "REFRESH_TRIBEINST_TASKBATTLES", "GET_ISLANDSINST_BYTRIBEINST", "SYNC_DATETIME",
    "GET_TRIBE_BY_TRIBEID", "GET_TRIBEINST_INTEGRATED",
    // The client sends the following requests by itself, or when the player enters or leaves the game.
    "AVATARINST_CANCEL_UPGRADING", "AVATARINST_CANCEL_EVOLUTING", "CREATE_ACTIONINST", "REDUCE_COMBAT_POINT",
    "DO_CHECK_COMBAT_INFO", "CHANGE_BUILDINGMAKEUP", "CHANGE_BUILDINGINST_PRODUCTID",
    "TRY_BUILDINGINST_PRODUCEWITHMINE", "SYNC_SNS_TIME", "ADD_MISSIONINST_FINISHCOUNT", "VALIDATE_LOGIN_TOKEN2",
    "CREATE_TRIBE2", "CLIENT_ON_PAUSE", "OFFLINE_CLIENTSEND_TO_GAMESERVEROFFLINE",
    // No button sends the following requests. For example, upgrades take no time, so there is nothing to finish early.
    "DO_AVATARINST_EVOLUTIONSKILL", "RECYCLE_STORAGE", "FINISH_BUILDINGUPGRADING"};

std::string TextOf(const std::filesystem::path& file) {
  std::ifstream stream(file);
  return {std::istreambuf_iterator(stream), {}};
}

// Searches the source files for all Submit functions that are called outside the protocol layer. The request of each
// must have a row in TestActions.cpp or be in the list above.
TEST(ActionTable, HasARowForEachRequestThatAPlayerCanSend) {
  const std::filesystem::path protocol = "src/net/protocol";
  std::string callers;
  for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
    if (entry.is_regular_file() && !entry.path().string().starts_with(protocol.string())) callers += TextOf(entry);
  }
  std::vector<TestAction> actions = ActionsOnPanels();
  for (const auto list : {ActionsOnTheStrip, ActionsElsewhere}) std::ranges::copy(list(), std::back_inserter(actions));

  int asked = 0;
  const std::regex submit(R"(::(Submit\w+)\([^{};]*\) \{[^}]*?Id::(EVENT_MGS_|VENT_MGS_)(\w+))");
  for (const auto& entry : std::filesystem::directory_iterator(protocol / "messages")) {
    const std::string text = TextOf(entry);
    for (std::sregex_iterator found(text.begin(), text.end(), submit), end; found != end; ++found) {
      if (callers.find("::" + found->str(1) + "(") == callers.npos) continue;
      ++asked;
      const std::string name = found->str(3);
      const bool has_row =
          std::ranges::any_of(actions, [&](const TestAction& action) { return action.Request.Name().ends_with(name); });
      EXPECT_NE(has_row, std::ranges::count(RequestsWithoutARow, name) > 0) << name;
    }
  }
  EXPECT_GT(asked, 100);
}

}  // namespace
