/*
 * Plays the trials of the sea map through their panels and checks what the player sees against the
 * data of the tribe and of the hunt. A typical test opens a level with OpenTask, starts the battle
 * with Fight, ends it with WinAndReturn and then reads labels and badges. Requests are answered
 * later, so a test waits with AwaitReplies before it reads what they change. Other tests change an
 * ActivityInst and call the handler of a server message themselves, which takes effect without a
 * request. PassTime moves the clock for rules that depend on the day or on the length of a round.
 */
#include "app/panels/UIManager.h"
#include "model/missions/ActivityInst.h"
#include "model/social/FriendInst.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/sound/Sound.h"
#include "tests/ui/seamap/AtSea.h"
#include "ui/home/HomeScreen.h"
#include "ui/seamap/tasks/UITaskTribeInfo.h"
#include "world/WorldManager.h"

namespace {

// SetUp runs before each test, so the tests share no progress and begin at sea with the same
// account.
class Trials : public AtSea {
 protected:
  void SetUp() override { PutToSea("sailor"); }

  // Returns while the battle is still running, so that the caller can win it or change it.
  // AwaitFight has to come before Ticket, because the type of combat belongs to the battle that
  // the click has started.
  void Fight(const std::string& button, CombatType type, const std::string& picture) {
    ClickSoon(button);
    AwaitFight();
    EXPECT_EQ(Ticket().CurCombatType, type);
    PlayFor(8);
    Snap(picture);
  }
};

TEST_F(Trials, AVictoryLeadsToTheNextEliteLevelUntilTheNextDay) {
  EXPECT_EQ(Read("Task1501/UILabelTitle"), "恐怖谷(1/9)");
  OpenTask(1501);
  Snap("Elite");
  Fight("UIBtnBattle", CombatType::Task, "EliteBattle");
  int fireworks = 0;
  // Declared after the counter and therefore destroyed before it, since the callback holds a
  // reference to the counter.
  Listener listener;
  listener.Listen(Sound::OnBegin, [&fireworks](const std::string& name) { fireworks += name == "Sounds/Success"; });
  WinAndReturn();
  EXPECT_EQ(fireworks, 1);
  EXPECT_EQ(Read("Task1501/UILabelTitle"), "恐怖谷(2/9)");
  OpenTask(1501);
  // The panel stays open while the day changes. Its text for the second level is kept, because
  // afterwards the panel has to differ from it just as the title on the map does.
  const std::string second = Read("UILabelTaskNum");
  PassTime(86400);
  AwaitText("Task1501/UILabelTitle", "恐怖谷(1/9)");
  EXPECT_NE(Read("UILabelTaskNum"), second) << "the panel shows the same level as the map";

  // Without an opponent, the button has to answer with a warning instead of a battle.
  Task(1501).SetEnermyID(0, false);
  Tap("UIEliteTaskInfo/UIBtnBattle");
  EXPECT_EQ(Read("LableWarningText"), Texts::Get("EliteNotOpen"));
}

TEST_F(Trials, TheTrialOfStarsIsFoughtOnceADayAndHasABadgeWhenItIsOpen) {
  EXPECT_TRUE(IsShown("Task1601/UINumsIcon/UISpriteBG"));
  OpenTask(1601);
  // The button to start stays hidden until an opponent has been chosen, so the tap on StarOpponent
  // has to come before Fight.
  EXPECT_FALSE(IsShown("ButtonStart"));
  Tap("StarOpponent");
  Snap("Stars");
  Fight("ButtonStart", CombatType::ThreeStar, "StarBattle");
  WinAndReturn();
  EXPECT_FALSE(IsShown("Task1601/UINumsIcon/UISpriteBG"));
  // On the same day, a second attempt gives a warning. After 86400 seconds, which is one day, the
  // badge is back.
  OpenTask(1601);
  EXPECT_EQ(Read("LableWarningText"), Texts::Get("TransportCantStart"));
  PassTime(86400);
  EXPECT_TRUE(IsShown("Task1601/UINumsIcon/UISpriteBG"));
}

// A victory in level 20001, the first tower, opens two others: level 20002, the second tower, and level 1701, the
// endless tower, which becomes harder with each victory.
TEST_F(Trials, TheFirstTowerOpensTheSecondAndTheEndlessOne) {
  // While the first tower is unbeaten, the tap leads to a warning that names that tower.
  OpenTask(20002);
  EXPECT_EQ(Read("LableWarningText"), FormatText(Texts::Get("TaskLockedByParent"), "船长塔"));
  OpenTask(20001);
  EXPECT_EQ(Read("UILabelTaskNum"), "第1层");
  Click("UIBtnBattle");
  WinAndReturn();
  OpenTask(20002);
  EXPECT_EQ(Read("UILabelTaskNum"), "第2层");
  Tap("UITowerTaskInfo/UIBtnClose");
  OpenTask(1701);
  Snap("Endless");
  EXPECT_EQ(Read("UILabelTaskNum"), "第1轮");
  EXPECT_EQ(Read("UILabelTribeGrade"), "10");
  // Read just before the battle, so that the difference after the victory is what the first round
  // has paid.
  const int money = Tribe().Money();
  Fight("UIBtnBattle", CombatType::Task, "EndlessBattle");
  WinAndReturn();
  const int paid = Tribe().Money() - money;

  // The next round is harder and has higher rewards.
  OpenTask(1701);
  Snap("EndlessAgain");
  EXPECT_EQ(Read("UILabelTaskNum"), "第2轮");
  EXPECT_EQ(Read("UILabelTribeGrade"), "11");
  // Compares the amount promised for round 2 with the money really received for round 1. std::stoi
  // throws if the label does not begin with a number, which fails the test, too.
  EXPECT_GT(std::stoi(Read("RewardList0/UILabelNums")), paid);
}

TEST_F(Trials, SomeRewardsOfATowerAreShownAndGivenOnlyForTheFirstVictory) {
  constexpr int EliteCoins = 53, PirateBadge = 4101;
  // Stocks are compared with these starting values, so the test does not depend on what the
  // account owns.
  const int coins = Stock(EliteCoins), badges = Stock(PirateBadge), money = Tribe().Money();
  for (int victories = 0; victories < 2; ++victories) {
    OpenTask(20001);
    Snap("Tower" + std::to_string(victories));
    EXPECT_EQ(IsShown("RandomRewardList1"), victories == 0);
    Click("UIBtnBattle");
    WinAndReturn();
    // The same totals are expected after both victories: the first adds 20 coins and 3 badges, the
    // second adds none. Money is paid twice, which makes 2 * 30 = 60 in the end.
    EXPECT_EQ(Stock(EliteCoins), coins + 20);
    EXPECT_EQ(Stock(PirateBadge), badges + 3);
  }
  EXPECT_EQ(Tribe().Money(), money + 2 * 30);
}

TEST_F(Trials, ALevelDoesNotShowTheDropsOfItsFirstVictory) {
  const TaskData& level = *SeaMap::TaskRow(110102);
  // Counts the drops that are not limited to the first victory. The slots are numbered from 0, so
  // this count is also the number of the first slot that has to stay hidden: with three such
  // drops, slots 0 to 2 may be used and RandomRewardList3 may not.
  const auto drops = std::ranges::count(level.ProductResources(), false, &ProductStack::FirstDrop);
  UIManager::Replace<UITaskTribeInfo>(level, 0);
  Run(0.5f);
  EXPECT_FALSE(IsShown(FormatText("RandomRewardList{0}", drops)));
}

// A round against the world boss ends after some time. If a player has fought in it, the next one begins 20 hours
// later.
TEST_F(Trials, ThePanelOfTheWorldBossShowsWhenHeLeavesAndReturns) {
  constexpr int OtherRow = 3;
  OpenTask(1401);
  // The reference is used until the end of the test: the same object has to show the finished
  // state and later carries the changed row.
  ActivityInst& round = *ActivityInfo::GetActivitiesByType(ActivityType::World).back();
  // The player has to take part before the round ends. Otherwise there would be no rank, no mail
  // with a reward and no rest of 20 hours to check.
  ActivityMessages::SubmitCreateNewPlayer(round.ID);
  ActivityMessages::SubmitDoPlayerAction(round.ID, PlayerAction::AttackBoss, 5000);
  AwaitReplies();
  EXPECT_FALSE(IsShown("MyLastRank"));
  // Counted before the round ends, so that the wait below notices the new mail whatever the
  // account had before.
  const std::size_t mails = Tribe().MailInstList().size();
  // Half an hour is enough to end the round. The later step of 86400 seconds is 24 hours and so
  // exceeds the rest of 20 hours.
  PassTime(1800);
  AwaitShown("MyLastRank");
  Await([&] { return Tribe().MailInstList().size() > mails; });  // waits for the mail with the reward
  EXPECT_EQ(round.State, ActivityState::Finished);
  AwaitText("UIWorldBossInfo/UILabelInfoTips", Texts::Get("WorldBossNextOpen"));
  Run(0.5f);
  Snap("WorldBossRests");
  EXPECT_FALSE(IsShown("UIBtnStart"));
  PassTime(86400);
  AwaitText("UIWorldBossInfo/UILabelInfoTips", Texts::Get("WorldBossIsOpen"));
  AwaitShown("UIBtnStart");
  Run(0.5f);
  Snap("WorldBossIsBack");
  EXPECT_EQ(Read("UILabelMyResult"), Texts::Get("Map.MyLastResult"));

  // Gives the round another row of data and reports it like a message of the server. The open
  // panel has to take its text from the new row at once, without being opened again.
  round.ProtoID = OtherRow;
  round.State = ActivityState::Started;
  RecordEvents::OnGetActivityInstData(round);
  EXPECT_EQ(Read("UIWorldBossInfo/UILabelInfo"), round.MyData()->Info);
}

TEST_F(Trials, TheWorldBossCanBeFoughtAndHisPanelShowsTheRanking) {
  OpenTask(1401);
  Snap("WorldBoss");
  EXPECT_EQ(Read("RankRoot/UILabelName"), "火山之子");
  Fight("UIBtnStart", CombatType::Act, "WorldBossBattle");

  ActivityInst& boss = *Battle().MyActivityInst();
  // The ID differs from the player's own, so the action counts as the deed of another tribe and is
  // announced over the field.
  boss.WaitToSyncActions = {{Tribe().ID + 1, "小贝壳", PlayerAction::AttackBoss, 5}};
  ActivityMessages::OnGetPushActivityData(boss, 0);
  EXPECT_EQ(Read("FlyingText"), "小贝壳正在攻击深海巨妖");
}

// While many players attack the boss, messages about them fly over the field. No two of them may overlap.
TEST_F(Trials, MessagesAboutOtherPlayersAtTheWorldBossDoNotOverlap) {
  OpenTask(1401);
  Fight("UIBtnStart", CombatType::Act, "WorldBossBattle");
  ActivityInst& boss = *Battle().MyActivityInst();
  // Finds the flying messages by the names that this test invents, which all begin with the same
  // word. Other labels in the world are left out.
  const auto texts = [] {
    std::vector<Label*> found = WorldManager::Instance->WorldBGRoot->AllBelow<Label>();
    std::erase_if(found, [](const Label* each) { return !each->Text().starts_with("部落"); });
    return found;
  };
  // Bounds are relative to the label, so they are placed in the world before two labels can be
  // compared.
  const auto area_of = [](const Label& text) { return text.Object().WorldPlacement().Around(text.Bounds()); };
  // Twelve messages arrive each second for eight seconds, 96 in all, so new ones come while older
  // ones may still be flying.
  for (int second = 0; second < 8; ++second) {
    boss.WaitToSyncActions.clear();
    for (int i = 1; i <= 12; ++i) {
      boss.WaitToSyncActions.push_back({Tribe().ID + i, FormatText("部落{0}", i), PlayerAction::AttackBoss, 5});
    }
    ActivityMessages::OnGetPushActivityData(boss, 0);
    const auto flying = texts();
    // Without a visible message, the comparisons below would pass without checking anything.
    EXPECT_GE(flying.size(), 1u);
    for (std::size_t i = 0; i < flying.size(); ++i) {
      // With j below i, each pair is compared once and no label with itself: 4 labels give 6
      // pairs.
      for (std::size_t j = 0; j < i; ++j) {
        EXPECT_NE(flying[i]->Text(), flying[j]->Text());
        EXPECT_FALSE(area_of(*flying[i]).Touches(area_of(*flying[j])));
      }
    }
    Run(1);
  }
  Snap("WorldBossCrowd");

  // The field has to be empty first, because the next check counts the labels.
  Run(5);
  EXPECT_TRUE(texts().empty());
  // Two messages about the same tribe follow each other directly. The later one, about its defeat,
  // has to replace the one about its attack instead of flying beside it.
  for (const PlayerAction deed : {PlayerAction::AttackBoss, PlayerAction::Death}) {
    boss.WaitToSyncActions = {{Tribe().ID + 1, "部落1", deed, 5}};
    ActivityMessages::OnGetPushActivityData(boss, 0);
  }
  ASSERT_EQ(texts().size(), 1u);
  EXPECT_EQ(texts()[0]->Text(), "部落1倒下了");
}

TEST_F(Trials, AFriendsHuntCanBeJoinedUntilAnotherTribeHasFoughtInIt) {
  OpenTask(1402);
  Snap("GroupBoss");
  EXPECT_TRUE(IsShown("UIBtnStart"));
  Tap("BtnFriends");
  Snap("FriendsGroups");
  EXPECT_EQ(Read("GroupRow/UILabelName"), "小贝壳");
  ActivityInst& hunt = *ActivityInfo::GetActivitiesByType(ActivityType::BossTask).front();
  ActivityInst::SyncData& fan = hunt.RankDataList.emplace_back(Tribe().ID + 1, "珊瑚部落");
  // The order matters: the last pass leaves the button visible, and Fight needs it after the loop.
  for (const int damage : {5, 0}) {  // 5: the fan has attacked the boss; 0: the fan was only asked for help
    fan.Value = damage;
    ActivityMessages::OnGetFriendsActivitiesData({&hunt});
    Run(0.1f);
    EXPECT_EQ(IsShown("GroupRow/UIBtnPlay"), damage == 0);
  }
  Fight("UIBtnPlay", CombatType::Act, "GroupBattle");
}

TEST_F(Trials, ButtonsForHuntsAreDisabledWhenNoneIsLeftToday) {
  const auto can_press = [](const char* name) { return Hand::Find(name)->Get<Button>()->IsEnabled(); };
  OpenTask(1402);
  EXPECT_TRUE(can_press("UIBtnStart"));
  // No message is sent about this change, so the open panel has to notice by itself that the day's
  // hunts are used up.
  Tribe().BossTaskCountToday = 99;
  Run(0.5f);
  EXPECT_FALSE(can_press("UIBtnStart"));
  Snap("NoHuntLeft");
  Tap("BtnFriends");
  EXPECT_FALSE(can_press("UIBtnPlay"));
  Snap("NoHuntLeftForFriends");
}

TEST_F(Trials, AHuntListsItsTribesAndDisappearsWhenItsTimeIsOver) {
  // The button to follow a tribe disappears from its row once it is followed. Without friends, the
  // row of the other hunter has to offer it.
  for (const FriendInst* each : Tribe().FriendInstList()) SocialMessages::SubmitRemoveFriend(each->ProtoID);
  AwaitReplies();
  Tap("BtnHunts");
  Snap("Hunts");
  EXPECT_EQ(Read("UILabelProgressValue"), "100.00%");
  Tap("BtnJoined");
  Snap("Hunters");
  EXPECT_EQ(Read("HunterRow/UILabelJoinStatus"), "未助阵");
  // A refused request must leave the button in place, so that the player can try again. The second
  // tap is accepted and removes it.
  sandbox.Tell("game refuse EVENT_MGS_ADD_FRIEND");
  Tap("HunterRow/UIButtonAddAttention");
  EXPECT_TRUE(IsShown("HunterRow/UIButtonAddAttention"));
  sandbox.Tell("game good");
  Tap("HunterRow/UIButtonAddAttention");
  EXPECT_FALSE(IsShown("HunterRow/UIButtonAddAttention"));
  Tap("UIBossTaskFriends/UIBtnClose");
  PassTime(7200);
  EXPECT_FALSE(IsShown("UIBossTaskBoard") || IsShown("BtnHunts"));
}

TEST_F(Trials, TheListOfHuntsShowsTheHitPointsThatTheServerKnows) {
  ActivityInfo::GetActivitiesByType(ActivityType::BossTask).front()->TargetScore =
      1;  // the client has an old value: on the server, the boss is unharmed
  Tap("BtnHunts");
  // Leaves time for the answer of the server, whose value has to replace the old one in the row.
  Run(1);
  EXPECT_EQ(Read("UILabelProgressValue"), "100.00%");
}

TEST_F(Trials, TheRankingOfAHuntDisappearsWhenTheHuntIsLost) {
  OpenTask(1402);
  // If the label were visible from the start, the wait at the end would succeed without proving
  // anything.
  ASSERT_FALSE(IsShown("UILabelEmpty"));
  PassTime(7200);
  AwaitShown("UILabelEmpty");
}

// There are two hunts: the player's own, whose reward has not been collected yet, and that of a friend. The map has to
// show the player's own.
TEST_F(Trials, TheRewardForABeatenBossCanBeCollectedAfterTheNextLogin) {
  constexpr int HardLevel = 110111;
  const auto has_dot = [] { return IsShown("Task1402/UINumsIcon/UISpriteBG"); };
  // Skipping this level gives the tribe a hunt of its own, which is found below by its ProtoID 2.
  // The replies have to arrive before that.
  TaskMessages::SubmitSkipTaskLevel(Task(HardLevel).ID, 1, PayWith::Goods);
  AwaitReplies();
  ActivityInst& hunt = *Tribe().GetActivitiesByProtoID(2);
  ActivityMessages::SubmitCreateNewPlayer(hunt.ID);
  // The damage equals all hit points of the boss, so a single action beats him.
  ActivityMessages::SubmitDoPlayerAction(hunt.ID, PlayerAction::AttackBoss, hunt.TotalScore);
  AwaitReplies();
  EXPECT_TRUE(has_dot());

  LogInAgain();
  AwaitHome();
  Click("BtnMap");
  AwaitReplies();
  Run(0.5f);
  EXPECT_TRUE(has_dot());
  OpenTask(1402);
  Snap("BeatenBoss");
  // The ranking names the player's tribe, which shows that the panel has chosen the player's own
  // hunt and not the friend's.
  EXPECT_EQ(Read("RankRoot/UILabelName"), Tribe().Name);
  EXPECT_FALSE(IsShown("UIBtnStart"));
  Tap("UIBtnGetReward");
  CloseRewards();
  EXPECT_FALSE(has_dot());
  Tap("BtnHunts");
  EXPECT_EQ(Read("HuntRow/UILabelNoHunt"), "未狩猎") << "the friend's hunt is still running";
}

TEST_F(Trials, LeavingTheGameDuringAHuntFreesThePlaceForOthers) {
  ActivityInst& hunt = *ActivityInfo::GetActivitiesByType(ActivityType::BossTask).front();
  // Joins on the server without starting a battle. The login that follows ends the session in
  // which the place was taken.
  ActivityMessages::SubmitCreateNewPlayer(hunt.ID);
  LogInAgain();
  AwaitHome();
  AwaitShown("BtnHunts");
  Click("BtnMap");
  OpenTask(1402);
  Snap("HuntOfTwo");
  EXPECT_TRUE(IsShown("UIBtnStart"));
  EXPECT_EQ(Read("UILabelPlayer"), "小贝壳") << "the other tribe in the hunt, not the player";
}

TEST_F(Trials, OnlyHuntsOfFriendsAreListed) {
  constexpr int HardLevel = 110111;
  TaskMessages::SubmitSkipTaskLevel(Task(HardLevel).ID, 1, PayWith::Goods);
  AwaitReplies();
  ASSERT_TRUE(Tribe().GetActivitiesByProtoID(2));
  // Kept as a number, because Tribe() means another tribe after the next login.
  const int other = Tribe().ID;
  PutToSea("sailorAnna");
  // The pass without friendship has to come first. Both passes load the tribe, so the difference
  // in the count, 0 and then 1, comes from the friendship alone.
  for (const bool is_friend : {false, true}) {
    if (is_friend) SocialMessages::SubmitAddFriend(other);
    AwaitReplies();
    TribeMessages::SubmitGetTribeByID(other, true);
    AwaitReplies();
    const auto hunts = ActivityInfo::GetActivitiesByType(ActivityType::BossTask);
    EXPECT_EQ(std::ranges::count(hunts, other, &ActivityInst::TribeInstID), is_friend);
  }
}

TEST_F(Trials, ThePlayerJoinsTheChosenHuntEvenIfThePanelShowsAnotherByThen) {
  constexpr int HardLevel = 110111;
  TaskMessages::SubmitSkipTaskLevel(Task(HardLevel).ID, 1, PayWith::Goods);
  AwaitReplies();
  OpenTask(1402);
  ActivityInst& own = *Tribe().GetActivitiesByProtoID(2);
  // Changes the state and reports it as the server would, so that the open panel chooses its hunt
  // anew.
  const auto tell_of_own = [&own](ActivityState state) {
    own.State = state;
    RecordEvents::OnGetActivityInstData(own);
  };
  // Takes the player's own hunt out of the choice, so that the most urgent one is another. It
  // starts again between the click and the battle, which is the moment when the panel could switch
  // to the wrong hunt.
  tell_of_own(ActivityState::None);
  const ActivityInst* chosen = SeaMap::MostUrgentHunt();
  ASSERT_NE(chosen, &own);
  Click("UIBtnStart");
  tell_of_own(ActivityState::Started);
  AwaitFight();
  EXPECT_EQ(Battle().MyActivityInst(), chosen);
}

TEST_F(Trials, ACancelledHuntDoesNotCount) {
  const int left = Tribe().GetRemainBossTaskCountToday();
  Tap("BtnHunts");
  ClickSoon("BtnHunt");
  AwaitShown("UIBattlePrepare");
  // The hunt is already counted while the battle is being prepared. Quitting there has to give the
  // count back.
  EXPECT_EQ(Tribe().GetRemainBossTaskCountToday(), left - 1);
  Click("UIBattlePrepare/UIBtnQuit");
  AwaitRewards();
  Leave();
  EXPECT_EQ(Tribe().GetRemainBossTaskCountToday(), left);
}

// A boss who dies in the battle is beaten on the server, too, even if the connection was interrupted meanwhile.
class LastBlows : public Trials, public testing::WithParamInterface<std::pair<const char*, const char*>> {};

TEST_P(LastBlows, BeatTheBossOnTheServer) {
  // The pair holds the commands that begin and end the gap. An empty text means a battle without a
  // gap.
  const auto [gap, end_of_gap] = GetParam();
  Tap("BtnHunts");
  ClickSoon("BtnHunt");
  AwaitFight();
  PlayUntil([] { return !Battle().EnermyBossList().empty(); }, 30);
  // Keeps the hunt for the checks after the battle has ended.
  const RecordPtr<ActivityInst> hunt = Battle().MyActivityInst();
  Avatar& boss = *Battle().EnermyBossList().at(0);
  // If the blows count in full, about seven are needed. The gap begins before the fifth, so the
  // server hears of the first four and misses the rest, including the last one. The loop ends with
  // the death and not after a fixed number.
  const float blow = boss.MaxHP / 7;
  for (int blows = 0; !boss.IsDead(); ++blows) {
    if (blows == 4 && *gap) sandbox.Tell(gap);
    boss.TakeDamage(blow, 0, nullptr, nullptr, false);
    Run(1);
  }
  // The gap outlasts the death of the boss, so the victory itself falls into it.
  Run(3);
  if (*gap) sandbox.Tell(end_of_gap);
  AwaitShown("UIBattleResult/UIBtnContinue");
  EXPECT_EQ(hunt->State, ActivityState::Achieved);
  EXPECT_EQ(hunt->TargetScore, 0);
  Leave();
  OpenTask(1402);
  Tap("UIBtnGetReward");
  EXPECT_TRUE(IsShown("UIPopGetReward"));
}

// The three cases are an unbroken connection, a server that does not answer, and a closed
// connection.
INSTANTIATE_TEST_SUITE_P(AfterGaps, LastBlows,
                         testing::Values(std::pair("", ""), std::pair("game silent", "game good"),
                                         std::pair("game close", "game open")));

TEST_F(Trials, ABossKilledDuringALostConnectionIsBeatenAfterTheNextLogin) {
  Tap("BtnHunts");
  ClickSoon("BtnHunt");
  AwaitFight();
  PlayUntil([] { return !Battle().EnermyBossList().empty(); }, 30);
  // Closed before the blow, so the server cannot learn of the death during this battle.
  sandbox.Tell("game close");
  Battle().EnermyBossList().at(0)->TakeDamage(1e6f, 0, nullptr, nullptr, false);
  Run(5);
  sandbox.Tell("game open");
  // Goes back to the login without using the panel of the result. The badge on the map then shows
  // that the victory has reached the server all the same.
  CommonNetwork::Instance->ReturnToLogin();
  OpenLoginBox();
  ClickSoon("BtnLogin");
  ClickSoon("BtnEnterGame");
  AwaitHome();
  Click("BtnMap");
  AwaitShown("Task1402/UINumsIcon/UISpriteBG");
  OpenTask(1402);
  Tap("UIBtnGetReward");
  EXPECT_TRUE(IsShown("UIPopGetReward"));
}

TEST_F(Trials, AHuntCanBeJoinedFromTheListOfHunts) {
  Tap("BtnHunts");
  Fight("BtnHunt", CombatType::Act, "HuntBattle");
  // The battle was started from the list, but the map still has to return to the level of the hunt
  // afterwards.
  EXPECT_EQ(HomeScreen::PlaceAfterBattle(Ticket(), Tribe())->TargetID, 1402);
  WinAndReturn();
  EXPECT_TRUE(IsShown("Task1402/UINumsIcon/UISpriteBG"));
  OpenTask(1402);
  Tap("UIBtnGetReward");
  CloseRewards();
  EXPECT_FALSE(IsShown("Task1402/UINumsIcon/UISpriteBG"));
}

}  // namespace
