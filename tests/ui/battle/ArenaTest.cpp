/*
 * The tests play the arena against a sandbox server: they open the board of opponents, look at
 * one, fight, and read the reports of fights. The board and the panels show tribes from the
 * client's records, and fetch those that are incomplete or too old before they use them. Commands
 * to the sandbox make the server silent, slow or unwilling, and some tests raise the network
 * events themselves to fix the order in which replies arrive. Records are often changed by hand,
 * so the order of change, event and check matters.
 */
#include "app/openers/ArenaOpeners.h"
#include "app/panels/UIManager.h"
#include "data/rows/CommonData.h"
#include "model/tasks/IslandInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "tests/support/Impatience.h"
#include "tests/ui/seamap/AtSea.h"
#include "ui/battle/arena/CombatRows.h"
#include "ui/battle/arena/UIChallengeBoard.h"
#include "ui/battle/arena/UICombatList.h"
#include "ui/battle/arena/UIPKBattleInfo.h"
#include "ui/battle/arena/UIPKTargetInfo.h"
#include "ui/battle/prepare/Formations.h"
#include "ui/battle/prepare/UIBattleGroup.h"
#include "ui/battle/result/UIBattleResult.h"
#include "ui/common/TribeFetch.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/social/ranks/UIRankTribeItem.h"

namespace {

class Arena : public InBattle {
 protected:
  // Waits for the third opponent and then for the replies, because the strength of an opponent is
  // known only after his tribe has arrived. The last wait lets the board finish opening.
  void OpenBoard() {
    ClickSoon("BtnRank");
    AwaitShown("Target2");
    AwaitReplies();
    Run(0.4f);
  }
  // Goes from the first row to the tribe's record in the client. It needs an open board with at
  // least one opponent.
  static TribeInst& FirstTarget() {
    return *TribeInfo::GetInst(UIManager::Find<UIChallengeBoard>()->RankTribeItemList()[0]->TribeInstID());
  }
};

TEST_F(Arena, AChallengeIsPlayedAutomaticallyAndWinsARank) {
  Enter("grown");
  sandbox.Tell("game terse");  // now the server does not send the new rank by itself
  OpenBoard();
  Snap("ChallengeBoard");
  // This is the rank that the winner takes over, so it is read before the fight and compared with
  // the result at the end.
  const std::string rank = Read("Target0/UILabelRank");
  Click("Target0/UIBtnPK");
  Run(0.4f);
  Snap("Opponent");

  const std::string points = Read("UIPKTargetInfo/UILabelPoint");
  Click("UIBtnFormation");
  Run(0.4f);
  UIBattleGroup& group = *UIManager::Find<UIBattleGroup>();
  // Changes the player's own formation from within the opponent's panel. The strength shown there
  // has to follow, which the comparison with the old points proves.
  group.DoSelectItem(*group.AvatarInstItemList().at(0));
  Click("Seat0/MyAvatarItem");
  Click("UIBattleGroup/UIBtnClose");
  EXPECT_NE(Read("UIPKTargetInfo/UILabelPoint"), points);

  Click("UIBtnBattle");
  AwaitFight();
  ClickSoon("AutoWarrior/UIBtnBG");
  // In the arena the warriors always fight automatically. A click on the button only shows the
  // lock, and the player's saved option for other battles must remain off.
  EXPECT_TRUE(IsShown("AutoWarrior/UISpriteLock"));
  EXPECT_TRUE(Battle().AutoBattleWarrior());
  EXPECT_FALSE(AccountInfo::Option().AutoBattleWarrior());
  Battle().WaitToGameOver(0, 3);
  AwaitShown("UIBtnContinue");
  Snap("ResultArena");
  EXPECT_FALSE(IsShown("UIBtnReplay"));
  // The server was told not to send the new rank by itself, so the result screen has to ask for
  // it. The rank can therefore appear later than the screen.
  Await([&rank] { return Read("UILabelFinalRank") == rank; });
}

// Ben puts a warrior into his second formation, which he then uses in the arena. Anna has to see and fight this
// formation.
TEST_F(Arena, ShowsTheFormationThatTheOpponentUses) {
  Enter("grownBen");
  // The ID and the points are taken while Ben is logged in. After the next Enter, Tribe() is
  // Anna's tribe, and points_of would count her warriors.
  const int opponent = Tribe().ID;
  UIBattleGroup& group = *UIManager::ShowUIBattleGroup();
  Run(0.4f);
  Click("BtnGroupList1");
  group.DoSelectItem(*group.AvatarInstItemList().at(0));
  Click("Seat0/MyAvatarItem");
  AwaitReplies();
  const auto points_of = [](int formation) {
    return std::to_string(Formations::BattlePoint(Formations::WarriorsOfGroup(Tribe(), formation)));
  };
  const std::string points = points_of(1);
  // If both formations were equally strong, the test could not tell which one Anna sees.
  ASSERT_NE(points, points_of(0));

  Enter("grownAnna");
  OpenBoard();
  const auto& rows = UIManager::Find<UIChallengeBoard>()->RankTribeItemList();
  // The opponents' order is not known, so Ben's row is found by the ID of his tribe. Its name then
  // leads to the labels and buttons of the same row.
  const auto row = std::ranges::find(rows, opponent, [](const auto& each) { return each->TribeInstID(); });
  ASSERT_NE(row, rows.end());
  const std::string name = (*row)->Object().Name();
  AwaitText(name + "/UILabelPoint", points);
  // The client already has the opponent's tribe, and must not need to request it again.
  sandbox.Tell("game refuse EVENT_MGS_GET_TRIBE_BY_TRIBEID");
  Click(name + "/UIBtnPK");
  Run(0.4f);
  EXPECT_EQ(Read("UILabelTargetPoint"), points);
  Click("UIBtnBattle");
  AwaitFight();
  EXPECT_EQ(Battle().TribeInstList[DefendingTeam]->CurFormationID, 1);
}

TEST_F(Arena, AnOldFormationOfAnOpponentIsFetchedAgain) {
  Enter("grown");
  OpenBoard();
  const std::string points = Read("Target0/UILabelPoint");
  TribeInst& target = FirstTarget();
  Click("UIChallengeBoard/UIBtnClose");
  Run(0.4f);
  // Removes a warrior from the formation in the client's copy, so that this copy is out of date.
  target.GetGroupPositions(target.CurFormationID, AvatarType::Warrior).at(0)->AvatarInstID = 0;
  // Moves the time of the last fetch back by the period for which a tribe counts as fresh, so that
  // the board has to request it again.
  target.LastGetDataTime = target.LastGetDataTime.AddSeconds(-TribeFetch::FreshFor);
  // Makes sure that the change really altered the strength. Otherwise the old copy would pass the
  // last check too.
  ASSERT_NE(std::to_string(Formations::BattlePoint(Formations::LineUp(target))), points);
  OpenBoard();
  AwaitText("Target0/UILabelPoint", points);
}

TEST_F(Arena, StaysOpenIfTheServerDoesNotAnswer) {
  Enter("grown");
  OpenBoard();
  // A tribe without its total data cannot be shown at once, so the click has to send the request
  // that the server then loses.
  FirstTarget().TotalDatas = false;
  sandbox.Tell("game lose EVENT_MGS_GET_TRIBE_BY_TRIBEID");
  {
    // Shortens the wait for an answer to one second, but only inside this block. The requests
    // after it have the usual time again.
    const Impatience one_second(1);
    Click("Target0/UIBtnPK");
    AwaitSaid(Texts::Get("NoAnswerFromServer"));
  }
  Run(2);
  AwaitReplies();  // the client fetches the player's own tribe again, because a request got no answer
  Click("Target0/UIBtnPK");
  AwaitShown("UIPKTargetInfo");
}

TEST_F(Arena, AnOpponentIsShownEvenIfTheServerHasOnlyPartOfHisData) {
  Enter("grown");
  OpenBoard();
  TribeInst& target = FirstTarget();
  target.TotalDatas = false;
  sandbox.Tell("game deny EVENT_MGS_GET_TRIBE_BY_TRIBEID");
  // Holds back the replies, so that the event raised by hand below surely comes before the answer
  // to the click.
  sandbox.Tell("game stall");
  // Simulates a reply that contains only a part of the opponent's data: reports such data as soon as the request is
  // confirmed.
  Listener answer;
  answer.Listen(Requests::OnRequestConfirmed, [&target] { RecordEvents::OnGetTribeInstData(target, false); });
  Click("Target0/UIBtnPK");
  // Simulates that the client receives a list of tribes before the reply. This list also contains only a part of the
  // opponent's data, and must not open the panel.
  RecordEvents::OnGetTribeInstData(target, false);
  EXPECT_FALSE(UIManager::Find<UIPKTargetInfo>());
  sandbox.Tell("game go-on");
  AwaitShown("UIPKTargetInfo");
}

// The server refuses the battle in two ways, and then does not answer at all. Each time, the curtain that hides the
// scene has to open again.
TEST_F(Arena, ARefusedBattleShowsOneWarningAndAnotherOpponentCanBeChosen) {
  Enter("grown");
  OpenBoard();
  // In each pair, the first text is the command for the sandbox, and the second is the key of the
  // warning that the player has to see.
  const auto cases = {std::pair("refuse EVENT_MGS_CREATE_COMBATINST", "BattleNotStarted"),
                      {"deny EVENT_MGS_CREATE_COMBATINST", "BattleNotStarted"},
                      {"lose EVENT_MGS_CREATE_COMBATINST", "BattleNoAnswer"}};
  for (const auto& [manner, warning] : cases) {
    SCOPED_TRACE(manner);
    Click("Target0/UIBtnPK");
    Run(0.4f);
    sandbox.Tell(FormatText("game {0}", manner));
    {
      // Needed for the lost request, where no reply ends the wait. Without it that round would
      // last for the full timeout.
      const Impatience one_second(1);
      Click("UIBtnBattle");
      // The curtain closes with the click and not with the reply, so it is the client that has to
      // open it again after each failure.
      EXPECT_TRUE(UIFogBoard::HidesScene());
      Await([] { return !UIFogBoard::HidesScene(); });
    }
    EXPECT_EQ(Engine::Root().AllBelow<WarningDlg>().size(), 1u);
    EXPECT_EQ(Said(Texts::Get(warning)), 1);
    sandbox.Tell("game good");
    AwaitReplies();
    // Lets the warning disappear, so that the next round does not count it together with its own.
    Run(4);
  }
  OpenBoard();  // after the timeout the client has fetched the tribe again, and has closed the panels
  Click("Target1/UIBtnPK");
  Run(0.4f);
  Click("UIBtnBattle");
  AwaitFight();
}

TEST_F(Arena, OpensAtTheGradeThatItsWarningNames) {
  Enter("young");
  const std::string closed = FormatText(Texts::Get("TaskLockedByHomeGrade"), Texts::Get("Tribe"), 6);
  ClickSoon("BtnRank");
  EXPECT_TRUE(Said(closed));
  EXPECT_FALSE(UIManager::Find<UIChallengeBoard>());
  // The first warning has to be gone before the ranking is tried, or it could be taken for the
  // second.
  Run(5);
  ClickSoon("BtnRankings");
  ClickSoon("Rank1/UIBtnPK");
  EXPECT_TRUE(Said(closed)) << "the ranking shows the same warning";
  Click("UIRankBoard/UIBtnClose");
  // Raises the grade to the 6 that the warning names. The board has to open at exactly this grade.
  Tribe().Grade = 6;
  OpenBoard();
}

TEST_F(Arena, ADefeatStartsACoolDownThatDiamondsEnd) {
  Enter("grown");
  OpenBoard();
  Click("Target0/UIBtnPK");
  ClickSoon("UIBtnBattle");
  AwaitFight();
  // Leaving the battle counts as a defeat, which is the quickest way to the cool-down.
  Battle().DoQuit();
  AwaitShown("FailTip");
  Run(1);
  Snap("ArenaDefeat");
  for (const Label* each : Hand::Find("FailTipRoot")->AllBelow<Label>()) {
    EXPECT_NE(each->Text(), Texts::Get("FailTipInfo2"))
        << "this advice is not for the arena, which is played automatically";
  }
  ClickSoon("UIBtnContinue");
  AwaitHome();

  UIManager::ShowUIChallengeBoard(nullptr);
  AwaitShown("Target2");
  const std::string at_first = Read("UILableCD");
  // The label has to change by itself, which shows that the remaining time is counting down.
  Await([&] { return Read("UILableCD") != at_first; });
  Snap("CoolDown");
  EXPECT_EQ(Read("Target0/UILabelPKTips"), Texts::Get("WaitingCD"));
  const int diamonds = Tribe().Diamond;
  Click("UIBtnResetCD");
  // The button for a challenge takes the place of the waiting text as soon as the diamonds have
  // ended the cool-down.
  AwaitShown("Target0/UIBtnPK");
  EXPECT_FALSE(IsShown("UILableCD"));
  EXPECT_LT(Tribe().Diamond, diamonds);
}

TEST_F(Arena, ANewRankOfThePlayerIsShownAndBringsNewOpponents) {
  constexpr int Rank = 7;
  Enter("grown");
  int offers = 0;
  Listener ear;
  // The event says that the opponents are ready to be shown. The body checks that none of them
  // still lacks data at that moment, and counts the offers.
  ear.Listen(UIChallengeBoard::OnUIChallengeBoardUpdateTargets, [&](const UIChallengeBoard& board) {
    ++offers;
    for (const auto& row : board.RankTribeItemList()) {
      EXPECT_TRUE(TribeInfo::GetInst(row->TribeInstID())->TotalDatas)
          << "the guide hand needs all formations to point at the weakest";
    }
  });
  OpenBoard();
  Click("BtnShowRank");
  AwaitReplies();
  ClickSoon("UIRankBoard/UIBtnClose");
  AwaitReplies();
  EXPECT_EQ(offers, 1) << "opening the ranking brings no new opponents";

  // The record gets the new rank before the event is raised, since the board learns from the event
  // only that something has changed. A new rank then brings a second set of opponents.
  Tribe().SetRankByType(TribeRankType::PK, Rank);
  BattleMessages::OnGetRankByTribeData(Tribe().ID, Rank, TribeRankType::PK);
  EXPECT_EQ(Read("UILableRank"), std::to_string(Rank));
  Await([&] { return offers == 2; });
}

TEST_F(Arena, OpponentsAreShownWhenTheConnectionIsBack) {
  Enter("grown");
  int offers = 0;
  Listener ear;
  ear.Listen(UIChallengeBoard::OnUIChallengeBoardUpdateTargets, [&offers] { ++offers; });
  // In the first round the client does not know the opponents yet. In the second it has them from
  // the first, but one is marked as incomplete again, so that it still has to be fetched.
  for (const bool are_known : {false, true}) {
    SCOPED_TRACE(are_known);
    offers = 0;
    NetworkDispatcher::DisconnectGameServer();
    UIManager::ShowUIChallengeBoard(nullptr);
    // While there is no connection, the board must not report any opponents. After the
    // reconnection it reports them exactly once.
    EXPECT_EQ(offers, 0);
    Await([&offers] { return offers == 1; });
    EXPECT_TRUE(IsShown("Target2"));
    EXPECT_TRUE(FirstTarget().TotalDatas);
    FirstTarget().TotalDatas = false;
    Click("UIChallengeBoard/UIBtnClose");
  }
}

TEST_F(Arena, OpponentsCanBeRefreshedAndAnEmptyListOrTribeIsShown) {
  Enter("grown");
  OpenBoard();
  UIChallengeBoard& board = *UIManager::Find<UIChallengeBoard>();
  // Puts the player's own tribe into the list as the sole opponent, so both labels have to give
  // the same strength.
  BattleMessages::OnGetPKTribeListData({&Tribe()});
  EXPECT_EQ(Read("Target0/UILabelPoint"), Read("UILablePoint"))
      << "both show the strength of the formation that fights";
  BattleMessages::OnGetPKTribeListData({});
  Frame();
  Snap("NoTargets");
  EXPECT_TRUE(board.RankTribeItemList().empty());
  Click("BtnResetTargets");
  AwaitShown("Target2");

  // A tribe without warriors, and with a colour code in its name. The strength has to be 0, and
  // the name is escaped so that the code appears as text and does not colour the label.
  TribeInst& bare = *TribeInfo::GenerateTribeInst(0, 0, 1, "[ff0000]Red", 0, 0, false);
  UIManager::ShowUIPKTargetInfo(Tribe());
  UIManager::ShowUIPKTargetInfo(bare);  // replaces the panel of the player's own tribe
  Run(0.4f);
  Snap("BareOpponent");
  EXPECT_EQ(Read("UILabelTargetPoint"), "0");
  EXPECT_EQ(Hand::Find("UILabelTargetName")->Get<Label>()->Text(), EscapeMarkup(bare.Name));
}

TEST_F(Arena, AnUnknownWarriorOrProductBreaksNoPanel) {
  constexpr int Unknown = 987654;
  Enter("grown");
  // The ids match no row of the data, once for a warrior in the formation and once for the rewards
  // of the reports.
  Formations::LineUp(Tribe()).at(0)->ProtoID = Unknown;
  for (CombatInst* combat : Tribe().IslandCombatInstList) std::ranges::fill(combat->TargetRewardIDs, Unknown);
  // The return type is the common base class, because each opener returns a different kind of
  // panel.
  const std::function<Component*()> openers[] = {
      [] { return UIManager::ShowUIBattleGroup(); }, [] { return UIManager::ShowUIPKTargetInfo(Tribe()); },
      [] { return UIManager::ShowCombatList(); },
      [] {
        return UIManager::Add<UIBattleResult>(0, true, 1, ProductStacks{{Unknown, 1}});
      }};
  int number = 0;
  for (const auto& open : openers) {
    // The reference is tested again after three seconds, since the panel could have been destroyed
    // in the meantime.
    const Ref<Component> panel = open();
    Run(3);
    Snap(FormatText("Unknown{0}", number++));
    ASSERT_TRUE(panel && panel->Object().IsShown());
    panel->Object().Destroy();
  }
}

// On the map, the arena is a task like others, but it has to lead to the same board as the button
// at home.
TEST_F(AtSea, TheArenaOnTheMapOpensTheChallengeBoard) {
  constexpr int ArenaTask = 1301;
  PutToSea("sailor");
  OpenTask(ArenaTask);
  AwaitShown("UIChallengeBoard/Target2");
}

TEST_F(Arena, OfATribeWithoutTotalDataTheFirstFormationWithWarriorsIsShown) {
  Enter("young");
  // Empties the formation in use. With total data this emptiness is taken as it is. With
  // incomplete data the search goes on to the next formation, which has two warriors.
  for (PositionInst* seat : Tribe().GetGroupPositions(0, AvatarType::Warrior)) seat->AvatarInstID = 0;
  EXPECT_TRUE(Formations::LineUp(Tribe()).empty()) << "with total data, only the formation in use counts";
  Tribe().TotalDatas = false;
  EXPECT_EQ(Formations::LineUp(Tribe()).size(), 2);
}

// The list shows four attacks of other tribes. A replay must not change the player's tribe.
TEST_F(Arena, TheCombatListCountsNewAttacksPaysForADefenceOnceAndReplaysLongFights) {
  Enter("grown");
  EXPECT_EQ(Read("BtnCombat/UILabelNUms"), "1");
  ClickSoon("BtnCombat");
  Run(0.5f);
  Snap("CombatList");
  EXPECT_FALSE(IsShown("BtnCombat/UILabelNUms"));
  // The list stays open while its rows are used, so the reference remains valid until the replay
  // begins.
  const auto& rows = UIManager::Find<UICombatList>()->CurCombatItemList();
  ASSERT_EQ(rows.size(), 4);
  for (const Ref<UICombatTips>& row : rows) {
    // Fights of up to 15 seconds offer no replay. Two kinds of lost resources are listed if the
    // attacker has won, and none if he was beaten.
    EXPECT_EQ(row->Object().FindBelow("UIBtnReplay")->IsShown(), row->MyInst->TotalTime > 15);
    EXPECT_EQ(row->Object().FindBelow("ResourceRoot")->ChildCount(), row->MyInst->AttackWin ? 2 : 0);
  }

  const int diamonds = Tribe().Diamond;
  Button& collect = *Hand::Find("Combat/RewardRoot")->Get<Button>();
  // The second click comes before the reply to the first. The reward of 5 diamonds must still be
  // paid only once.
  collect.Click();
  collect.Click();
  AwaitReplies();
  EXPECT_EQ(Tribe().Diamond, diamonds + 5);
  EXPECT_FALSE(IsShown("Combat/RewardRoot"));

  const int exp = Tribe().Exp;
  // Copied now, because the replay closes the list to which the row belongs.
  const float seconds = rows[1]->MyInst->TotalTime;
  rows[1]->Object().FindBelow("UIBtnReplay")->Get<Button>()->Click();
  AwaitFight();
  ASSERT_TRUE(Battle().IsReplay());
  EXPECT_EQ(Battle().SuperTime, seconds);
  // Shows the result as for a battle in which the player was the attacker.
  Ticket().CurCombatInst->TribeInstID = Tribe().ID;
  // So much experience would raise the tribe's grade if it were really given. The result shows the
  // number, but neither the bar nor the screen for a new grade may appear, and the experience
  // stays as it was.
  Battle().DoFinishBattle({{CommonManager::TribeExpProductID, 100000}});
  Battle().GameOver();
  AwaitShown("UIBtnContinue");
  EXPECT_EQ(Read("UILabelExp"), "+100000");
  EXPECT_FALSE(IsShown("UISliderExp"));
  Click("UIBtnContinue");
  EXPECT_FALSE(IsShown("UIPopTribeUpgrade"));
  AwaitHome();
  EXPECT_EQ(Tribe().Exp, exp);
}

TEST_F(Arena, AnAttackByThePlayerIsNotUnreadAndALostOneShowsNoRewards) {
  Enter("grown");
  // Turns the reports into lost attacks by the player himself, with rewards stored in them. The
  // event makes the button count again, and an attack of his own is not news to him.
  for (CombatInst* each : Tribe().IslandCombatInstList) {
    each->TribeInstID = Tribe().ID;
    each->AttackWin = false;
    each->SaveRewards(true, {{CommonManager::MoneyProductID, 100}});
    each->LastCheckTimeOA = CommonManager::SecondsFromNow(3600);
    BattleMessages::OnGetCombatInstData(*each);
  }
  EXPECT_FALSE(IsShown("BtnCombat/UILabelNUms"));
  ClickSoon("BtnCombat");
  Run(0.5f);
  EXPECT_FALSE(IsShown("Combat/ResourceRoot"));
}

TEST_F(Arena, TheReplayOfAnAttackOnThePlayerShowsTheResultFromHisSide) {
  Enter("grown");
  ClickSoon("BtnCombat");
  Run(0.5f);
  const auto& rows = UIManager::Find<UICombatList>()->CurCombatItemList();
  // Finds a fight that the attacker lost, which the player as the defender has therefore won.
  const auto held = std::ranges::find_if(rows, [](const auto& row) { return !row->MyInst->AttackWin; });
  (*held)->Object().FindBelow("UIBtnReplay")->Get<Button>()->Click();
  AwaitFight();
  const auto color_of = [](const char* board) {
    return Hand::Find(board)->GetBelow<ProgressBar>()->FillSprite()->SpriteName();
  };
  // The replay is seen from the attacker's side, so the player's tribe is on the enemy's board.
  // The colours are exchanged to keep green for the player, and the result says that he has won.
  EXPECT_EQ(color_of("OwnBoard"), "Common/ProcessRed");
  EXPECT_EQ(color_of("EnemyBoard"), "Common/ProcessGreen");
  Click("UIBtnPause");
  Snap("ReplayPause");
  EXPECT_EQ(Read("UILabelQuitBattle"), Texts::Get("PauseEndReplay"));
  Click("UIBtnQuitBattle");
  AwaitShown("UIBtnContinue");
  EXPECT_EQ(Read("UILabelRewards"), Texts::Get("BattleWon"));
}

TEST_F(Arena, RevengeLeadsToTheAttackerAlsoIfTheReportChangesMeanwhile) {
  constexpr int Nobody = 987654;
  Enter("grown");
  TribeInst& attacker = *TribeInfo::GenerateTribeInst(0, 0, 1, "Other", 0, 0, false);
  CombatInst& combat = *Tribe().IslandCombatInstList.back();
  combat.TribeInstID = attacker.ID;
  ClickSoon("BtnCombat");
  Run(0.5f);
  Hand::Find("Combat/UIBtnRevenge")->Get<Button>()->Click();
  // The report changes between the click and the reply. The panel has to show the tribe that was
  // requested by the click, not the one that the report names now.
  combat.TribeInstID = Nobody;
  RecordEvents::OnGetTribeInstData(attacker, true);
  Frame();
  EXPECT_EQ(Read("UILabelTargetName"), attacker.Name);
}

TEST_F(Arena, RevengeForALostIslandLeadsToTheIsland) {
  Enter("grown");
  // An island with a TargetID above 0 is held by another tribe. With 0 the player has it himself.
  const auto find_island = [](bool is_held) {
    return Tribe().FindChild<IslandInst>([=](const IslandInst& each) { return (each.TargetID > 0) == is_held; });
  };
  const IslandInst &lost = *find_island(true), &won_back = *find_island(false);
  CombatInst& report = *Tribe().IslandCombatInstList.back();
  report.AttackWin = true;
  report.TotalTime = 0;
  const int attacker = report.TribeInstID;
  // First, the report names the lost island directly. Second, its BindID is 0, and the island is
  // found through the tribe that holds it. Third, the island has been won back, so its own panel
  // opens instead of that of a tribe.
  for (const auto& [named, taker, panel] : {std::tuple(lost.ID, attacker, "UIIslandTribeInfo"),
                                            {0, lost.TargetID, "UIIslandTribeInfo"},
                                            {won_back.ID, attacker, "UIPopIslandInfo"}}) {
    report.BindID = named;
    report.TribeInstID = taker;
    ClickSoon("BtnCombat");
    ClickSoon("Combat/UIBtnRevenge");
    AwaitShown(panel);
    Run(1);
    EXPECT_FALSE(UIManager::Find<UICombatList>());
    // Closes the panels, so that the next round does not find the one from this round.
    UIManager::ClearUIs();
  }
}

TEST_F(Arena, AnAttackByThePlayerIsReportedFromHisSide) {
  Enter("grown");
  CombatInst& combat = *Tribe().IslandCombatInstList.back();
  // Makes the player the attacker. The report then has to name the target instead of the attacker,
  // and call the fight an attack that he won.
  combat.TribeInstID = Tribe().ID;
  combat.TargetTribeName = "椰风寨";
  combat.AttackWin = true;
  ClickSoon("BtnCombat");
  Run(0.5f);
  EXPECT_EQ(Read("Combat/UILabelEnermyName"), "椰风寨");
  EXPECT_EQ(Read("Combat/UILabelTitle"), Texts::Get("AttackWin"));
}

TEST_F(Arena, AnAttackOnThePlayersRankIsAnnouncedAndListedWithThoseOnIslands) {
  Enter("grown");
  auto& of_islands = Tribe().IslandCombatInstList;
  // Keeps the report alive after it has been removed from the list of fights on islands. It is
  // then added to a different list, and three islands' reports plus this one give the four rows.
  const RecordPtr<CombatInst> combat = of_islands.back();
  of_islands.pop_back();
  combat->CombatTypeValue = CombatType::PK;
  combat->AttackWin = true;
  // In a report from the arena, a BindID other than 0 says that the rank was lost with the fight.
  // The same report is shown again below with 0.
  combat->BindID = 41;
  Tribe().AddClientCombatInstList(*combat);
  BattleMessages::OnGetCombatInstData(*combat);
  EXPECT_TRUE(Said(FormatText(Texts::Get("AttackReported"), combat->MyTribeName, Texts::Get("ArenaRankLost"))));
  EXPECT_EQ(Read("BtnCombat/UILabelNUms"), "1");
  ClickSoon("BtnCombat");
  Run(0.5f);
  Snap("CombatListArena");
  EXPECT_EQ(UIManager::Find<UICombatList>()->CurCombatItemList().size(), 4);
  EXPECT_EQ(Read("Combat/UILabelTitle"), Texts::Get("ArenaRankLost"));
  EXPECT_TRUE(IsShown("Combat/NewMark"));
  // A report without a BindID means that the player has lost the fight, but kept the rank.
  combat->BindID = 0;
  UIManager::Find<UICombatList>()->CurCombatItemList()[0]->UpdateStatus();
  EXPECT_EQ(Read("Combat/UILabelTitle"), Texts::Get("ArenaLost"));
}

TEST_F(Arena, WithoutAConnectionNoRewardForADefenceIsCollected) {
  Enter("grown");
  ClickSoon("BtnCombat");
  Run(0.5f);
  const int diamonds = Tribe().Diamond;
  NetworkDispatcher::DisconnectGameServer();
  // Without a connection, the click must not pay or hide the reward. It starts the reconnection,
  // after which the player can try again.
  Hand::Find("Combat/RewardRoot")->Get<Button>()->Click();
  EXPECT_EQ(Tribe().Diamond, diamonds);
  EXPECT_TRUE(IsShown("Combat/RewardRoot"));
  EXPECT_TRUE(CommonNetwork::Instance->IsReconnectingGame());
  Logged();
}

TEST_F(Arena, ATapOnAReportRemovesItsBadgeAndLowersTheCountOfTheButton) {
  Enter("grown");
  UIManager::Add<UIMessageCombatItem>(*Tribe().IslandCombatInstList.back());
  // Moves the second row down, so that the two do not overlap and the click reaches the intended
  // one.
  UIManager::Add<UIMessageCombatItem>(*Tribe().IslandCombatInstList[2])->Object().Position.y = -140;
  Frame();
  Snap("MessageRows");
  EXPECT_TRUE(IsShown("UINumsCount/UILabelNUms"));
  ClickSoon("UIMessageCombatItem");
  EXPECT_FALSE(IsShown("UINumsCount/UILabelNUms"));
  // There was one unread report, so reading it lowers the count to 0, and the number on the button
  // disappears too.
  EXPECT_FALSE(IsShown("BtnCombat/UILabelNUms"));
}

TEST_F(Arena, AFetchContinuesOnceWhenAllTribesHaveArrived) {
  Enter("young");
  TribeInst& other = *TribeInfo::GenerateTribeInst(0, 0, 1, "Other", 0, 0, false);
  int times = 0;
  TribeFetch fetch;
  fetch.Fetch({Tribe().ID, other.ID}, [&] { ++times; });
  // The same tribe arriving twice must not be counted as two tribes. The fetch waits for the
  // other, and a repeated arrival of that one must not continue it again.
  for (int i = 0; i < 2; ++i) RecordEvents::OnGetTribeInstData(Tribe(), false);
  EXPECT_EQ(times, 0);
  for (int i = 0; i < 2; ++i) RecordEvents::OnGetTribeInstData(other, false);
  EXPECT_EQ(times, 1);
}

TEST_F(Arena, EachFurtherPositionOfAWarriorDelaysTheOthers) {
  Enter("young");
  // Sets round numbers in the shared data before the widget is built, so that the expected times
  // can be worked out by hand.
  auto& common = const_cast<CommonData&>(CommonManager::MyCommonData());
  common.PKWarriorInterval = 5;
  common.PKMultiWarriorPlusTime = 2;
  const std::vector<AvatarInst*> warriors = Formations::LineUp(Tribe());
  // Each bit stands for a position in the order of appearance: the first warrior has positions 0
  // and 2, and the second has position 1.
  warriors.at(0)->ProducedCount = 0b101;
  warriors.at(1)->ProducedCount = 0b010;
  Build(R"(<UIPKBattleInfo>
             <UIPKWarriorSlot Name="WarriorSlots0"/><UIPKWarriorSlot Name="WarriorSlots1"/>
             <UIPKWarriorSlot Name="WarriorSlots2"/>
             <Label Name="SpawnTimeList0"/><Label Name="SpawnTimeList1"/><Label Name="SpawnTimeList2"/>
           </UIPKBattleInfo>)");
  Frame();
  int seat = 0;
  // Positions follow each other every 5 seconds, which gives 0 and 5. The third is a further
  // position of the first warrior and costs 2 seconds more: 5 + 5 + 2 = 12.
  for (const int seconds : {0, 5, 12}) {
    EXPECT_EQ(Read(FormatText("SpawnTimeList{0}", seat++)), FormatText(Texts::Get("SendCD"), seconds));
  }
}

}  // namespace
