/*
 * Plays missions about levels, duels, a boss and a raid on the village, and checks where the guide
 * hand leads and what is counted. Rows for extra missions are added before Enter, which puts the
 * player into a named state such as "guided" or "young". Then Guide is called where the hand or a
 * warning is expected, and Begin where the mission only has to run. The raid tests disturb the
 * raid after or around Begin, with panels, the sea map, visits, an unfinished tower or a lost
 * connection, and check that it still starts, stays in view and ends.
 */
#include "app/openers/BuildingOpeners.h"
#include "app/panels/Opened.h"
#include "battle/BattleInfo.h"
#include "battle/Raid.h"
#include "data/LocalDataManager.h"
#include "data/rows/SkillRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "scene/avatars/Avatar.h"
#include "scene/skills/FightSkill.h"
#include "tests/support/OnMission.h"
#include "ui/common/UIPromotionBtn.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

namespace {

class TaskMissions : public OnMission {
 protected:
  // Returns as soon as the scene is no longer "home", so that a caller can read from BattleInfo
  // which level or kind of fight the hand has chosen.
  void FollowHandToBattle() {
    FollowHandUntil([] { return Engine::SceneName() != "home"; });
  }
};

TEST_F(TaskMissions, SkippedLevelsCountAndAnUnknownTaskIsAchievedAtOnce) {
  AddMission(R"(ID="9001" Type="3" TargetID="110101" TotalCount="5" PrefabName="MissionTaskSkip")");
  AddMission(R"(ID="9002" Type="108" TargetID="987654" TotalCount="5" PrefabName="MissionTask")");
  Enter("guided");
  // The test has neither begun nor guided 9002. A target that matches no level could never be won,
  // so entering has to be enough, although the goal is 5.
  EXPECT_TRUE(IsAchieved(9002));
  const int before = Guide(9001).MyInst->FinishCount;
  EXPECT_EQ(TapHand(), "BtnMap");
  // One more than before is enough, because the test is about the counting of a skipped level and
  // not about the goal of 5. The check of the scene then shows that the player is at home and not
  // in a battle.
  FollowHandUntil([before] { return Record(9001)->FinishCount > before; });
  EXPECT_EQ(Engine::SceneName(), "home");
}

TEST_F(TaskMissions, AWarningSaysWhyALevelIsLockedOrThatPowerIsMissing) {
  AddMission(R"(ID="9001" Type="108" TargetID="110103" TotalCount="1" PrefabName="MissionTask")");
  AddMission(R"(ID="9002" Type="108" IndicateTypeValue="1" TargetID="110101" TotalCount="1" PrefabName="MissionTask")");
  Enter("young");
  Guide(9001);
  Run(1);
  EXPECT_TRUE(Hand::Reads("LableWarningText", FormatText(Texts::Get("TaskLockedByParent"), "沉船礁")));
  EXPECT_FALSE(IsShown("Fingertip"));

  // The old power is kept, because the same mission has to lead to a win later, once the power is
  // back.
  const int power = std::exchange(Tribe().Power, 0);
  Guide(9002);
  Run(2);
  EXPECT_TRUE(Hand::Reads("LableWarningText", Texts::Get("NoPower")));
  Click("BtnOption");

  Tribe().Power = power;
  // The first guidance of 9002 ended with the warning, so the mission has to be guided anew.
  Guide(9002);
  WinAndReturn();
  EXPECT_TRUE(IsAchieved(9002));
}

TEST_F(TaskMissions, TheHandLeadsToAChaptersRewardForAllStars) {
  constexpr int AllStars = 8003;
  AddMission(R"(ID="9002" Type="101" TargetID="1102" TotalCount="1" PrefabName="MissionTaskFullStar")");
  Enter("guided");
  EXPECT_FALSE(Begin(9002).IsOpen()) << "the tutorial does not wait for missing stars";
  Live(9002)->GetReward(false);
  ASSERT_TRUE(Guide(AllStars).IsOpen());
  FollowHandUntilAchieved(AllStars);
}

TEST_F(TaskMissions, TheHandLeadsToTheLevelWhoseStarsAreMissingForAChaptersReward) {
  constexpr int SecondOfTheBay = 110102, OneStar = 1;
  AddMission(R"(ID="9001" Type="108" TargetID="1101" TotalCount="1" PrefabName="MissionTaskFullStar")");
  Enter("guided");
  // The target 1101 is a chapter and not a level. This line leaves level 110102 with one star, so
  // the hand has to find that level by its missing stars.
  Tribe().FindTaskInstByProtoID(SecondOfTheBay)->FinishStars = OneStar;
  Guide(9001);
  FollowHandToBattle();
  EXPECT_EQ(BattleInfo::Instance().TargetID, SecondOfTheBay);
}

TEST_F(TaskMissions, HardLevelsCountForTheDay) {
  AddMission(R"(ID="9001" Type="3" TargetID="110212" TotalCount="1" PrefabName="MissionTaskElite")");
  Enter("guided");
  // If 6006 were achieved already, the checks after the win would prove nothing.
  ASSERT_FALSE(IsAchieved(6006));
  const int before = Guide(6006).MyInst->FinishCount;
  FollowHandToBattle();
  EXPECT_EQ(BattleInfo::Instance().TargetID, 110212);
  // This win has to serve two missions: 6006, which the hand has followed, and 9001, which the
  // test has not begun. For 6006, the count is compared with the one before the fight, so it need
  // not start at zero.
  WinAndReturn();
  EXPECT_EQ(Record(6006)->FinishCount, before + 1);
  EXPECT_TRUE(IsAchieved(6006));
  EXPECT_TRUE(IsAchieved(9001));
}

TEST_F(TaskMissions, TheHandLeadsToALevelThatIsUnlockedAtTheTribesGrade) {
  constexpr int LastOfTheBay = 110105;
  // Without a TargetID, the row does not say which level to play, so the hand has to choose one.
  // The goal of 99 is far more than this test plays.
  AddMission(R"(ID="9001" Type="3" TotalCount="99" PrefabName="MissionTaskPlays")");
  Enter("guided");
  Tribe().Grade = 3;  // too low for the next chapter
  Guide(9001);
  FollowHandToBattle();
  EXPECT_EQ(BattleInfo::Instance().TargetID, LastOfTheBay);
}

TEST_F(TaskMissions, TheHandGoesThroughTheArenaIntoADuel) {
  constexpr int FirstDuel = 8002;
  for (const std::string manner : {"refuse", "deny"}) {
    // The previous pass has left the server in a bad mood, which would also affect the requests
    // made on entering.
    sandbox.Tell("game good");
    Enter("guided" + manner);
    Guide(FirstDuel);
    // Only this one request fails, and only from here on. The hand still has to get through the
    // list of opponents to the button of the duel.
    sandbox.Tell(FormatText("game {0} EVENT_MGS_GET_TRIBE_BY_TRIBEID", manner));
    FollowHandUntil([] { return IsShown("Target2"); });
    EXPECT_EQ(AwaitHand(), "UIBtnPK") << "even if the line-ups of the opponents are unknown";
  }
  // The arena is still open from the last pass, so the hand goes on from there into the fight.
  sandbox.Tell("game good");
  FollowHandToBattle();
  EXPECT_EQ(BattleInfo::Instance().CurCombatType, CombatType::PK);
  WinAndReturn();
  EXPECT_TRUE(IsAchieved(FirstDuel));
}

TEST_F(TaskMissions, TheHandLeadsToAHardLevel) {
  constexpr int Mudhole = 8022;
  Enter("guided");
  ASSERT_TRUE(Guide(Mudhole).IsOpen());
  FollowHandToBattle();
  WinAndReturn();
  EXPECT_TRUE(IsAchieved(Mudhole));
}

TEST_F(TaskMissions, ABossMissionLeadsToTheSeaMapOnlyWhileThereIsABoss) {
  AddMission(R"(ID="9001" Type="108" TotalCount="1" PrefabName="MissionTaskBoss")");
  ChangeRow("LocalTaskData", 1001, R"(Type="2")");
  Enter("young");
  Guide(9001);
  AwaitText("LableWarningText", Texts::Get("NoBossTask"));

  TaskInst& held = *Tribe().FindTaskInstByProtoID(1001);
  // The boss is present once the task has a TribeID. The mission that has just given a warning now
  // makes the hand point at the map.
  held.TribeID = 61;
  Guide(9001);
  EXPECT_EQ(TapHand(), "BtnMap");
  // No boss is fought here. The test writes the count itself and then calls DoMissionAction, so
  // that the mission notices that 1 of 1 is reached.
  Record(9001)->FinishCount = 1;
  Live(9001)->DoMissionAction(0);
  EXPECT_TRUE(IsAchieved(9001));
}

// --- the raid ---

TEST_F(TaskMissions, TheTowerShootsBothRaidersAndStaysIntact) {
  constexpr int CoconutRaid = 1101, Tower = 1003;
  Enter("guided");
  // The listener's function refers to this counter, so the counter is declared first and outlives
  // the listener.
  int shot = 0;
  Listener listener;
  // The check of the health leaves out raiders that disappear without having been shot. The
  // listener is set up before the mission begins, so that no death is missed.
  listener.Listen(Avatar::OnAvatarDeath,
                  [&shot](Avatar& unit) { shot += unit.Team == Raid::Team && unit.CurHP() <= 0; });
  Begin(CoconutRaid);
  HearDialog();
  Run(3);
  Snap("RaidersComing");
  // A tap on a building would normally draw attention to that building. During the raid, the
  // camera has to stay with the raiders.
  Click(WorldManager::Instance->FindBuildingsByID(CommonManager::StoreProtoID).at(0)->Object().Name());
  Run(2);
  Snap("RaidersAfterATap");
  const GameBehaviour* followed = WorldManager::Instance->CurBindTarget();
  EXPECT_TRUE(followed && followed->Team == Raid::Team) << "the camera does not follow the raiders";
  // The raid is hastened only after the camera has been checked and the pictures have been taken.
  Haste = 20;
  Await([&shot] { return shot > 0; });
  Snap("Raid");
  AwaitAchieved(CoconutRaid);
  // The wait above ends with the first death. The total is checked only after the mission is
  // achieved, when both raiders must have fallen to the tower.
  EXPECT_EQ(shot, 2);
  EXPECT_TRUE(WorldManager::Instance->FindBuildingsByID(Tower).at(0)->IsIdle());
}

// During the raid, the camera follows the raiders. When the player has closed a panel, or has returned from the sea map
// or a visit, the camera has to follow them again.
TEST_F(TaskMissions, TheCameraShowsTheRaidWhateverThePlayerDoesAtItsBeginning) {
  constexpr int CoconutRaid = 1101;
  Enter("guided");
  // The panel is opened before the mission begins, so that the dialog has to wait until Back
  // closes it.
  Click("PrefabUIBtnMainMission/UIBtnIcon");
  Begin(CoconutRaid);
  Run(2);
  EXPECT_FALSE(IsShown("UIGodDialog")) << "the dialog would cover the panel, and the panel the raid";
  Back();
  Click("Warehouse");
  HomeManager::Instance->GoToBuilding(CommonManager::GodHallProtoID);
  Click("Warehouse");
  HearDialog();
  Run(1);
  // It is not enough that the camera follows a raider. An open building menu or an indicator would
  // also disturb the view, so both must be absent.
  const auto is_seen = [] {
    const GameBehaviour* followed = WorldManager::Instance->CurBindTarget();
    return followed && followed->Team == Raid::Team && !UIManager::CurBuildingPopMenu() && !Common::CurIndicator();
  };
  EXPECT_TRUE(is_seen());
  HomeManager::Instance->GoToBuilding(CommonManager::GodHallProtoID);
  Run(1);
  EXPECT_TRUE(is_seen());
  Building& hall = *WorldManager::OldestBuilding(CommonManager::GodHallProtoID);
  hall.OnClick();
  hall.TitleItem()->Get<UIPromotionBtn>()->OnClickIcon();
  Run(1);
  EXPECT_FALSE(Opened::IsAnythingShown());
  // Nothing is open now, so Back asks whether to quit the game. While this question is shown,
  // there must be no current field. The second Back closes the question, and the raid has to be in
  // view again.
  Back();
  Run(1);
  EXPECT_TRUE(Opened::IsAnythingShown());
  EXPECT_FALSE(CurrentField()) << "the question whether to quit the game would cover the raid";
  Back();
  Run(2);
  EXPECT_TRUE(is_seen());

  HomeManager::Instance->ShowMap(MapType::None, 0);
  Run(1);
  // There is no current field on the sea map either. It has to return after the hand has led the
  // player home.
  EXPECT_FALSE(CurrentField());
  TapHand();
  Run(4);
  EXPECT_TRUE(is_seen());

  VisitAFriend();
  Snap("NoRaidOnAVisit");
  EXPECT_FALSE(CurrentField());
  EXPECT_FALSE(IsShown("UIHelpTips"));
  HomeManager::Instance->OnClickBackHome();
  AwaitHome();
  Run(2);
  Snap("RaidAfterAVisit");
  EXPECT_TRUE(is_seen());
}

TEST_F(TaskMissions, ARaidThatIsDueOnTheSeaMapStartsAfterAVisit) {
  constexpr int CoconutRaid = 1101;
  Enter("guided");
  HomeManager::Instance->ShowMap(MapType::None, 0);
  Run(1);
  Begin(CoconutRaid);
  HearDialog();
  Run(2);
  // The dialog may be heard on the sea map, but the raid itself has to wait for the village.
  EXPECT_FALSE(Common::IsStoryTipShown);
  Click("BtnMore");
  Click("BtnRankings");
  // The visit starts directly from the sea map. So the player is back in the own village for the
  // first time only after the visit.
  ClickSoon("UIBtnVisit");
  AwaitShown("UIBtnBackHome");
  AwaitHome();
  Click("UIBtnBackHome");
  AwaitHome();
  Run(2);
  EXPECT_TRUE(CurrentField());
}

TEST_F(TaskMissions, ARaidWaitsUntilTheTowerIsUnlocked) {
  constexpr int CoconutRaid = 1101;
  Enter("young");
  Begin(CoconutRaid);
  Run(2);
  EXPECT_FALSE(IsShown("UIGodDialog"));
  Click("UIMissionStoryRoot/UISpriteBG");
  AwaitText("LableWarningText", FormatText(Texts::Get("TaskLockedByHomeGrade"), Texts::Get("Tribe"), 2));
  // This experience lifts the tribe to grade 2, which the warning has asked for. The panel about
  // the new grade has to be closed before the dialog can be heard.
  sandbox.Tell(FormatText("game give {0} 100", CommonManager::TribeExpProductID));
  ClickSoon("UIPopTribeUpgrade/BtnClose");
  HearDialog();
  Haste = 20;
  AwaitAchieved(CoconutRaid);
}

TEST_F(TaskMissions, ARaidEndsEvenIfTheTowerIsNotFinished) {
  constexpr int CoconutRaid = 1101, Tower = 1003;
  Enter("guided");
  Building& tower = *WorldManager::OldestBuilding(Tower);
  // The tower becomes a building site before the raid begins, so it is not ready to defend the
  // village.
  tower.CurStateMachine.ChangeState(BuildingBuildState::Instance());
  Begin(CoconutRaid);
  HearDialog();
  Haste = 20;
  AwaitAchieved(CoconutRaid);
  // The tower is still unfinished, so the raid has not simply waited for it.
  EXPECT_FALSE(tower.IsIdle());
  Run(1);
  EXPECT_FALSE(CurrentField());
}

TEST_F(TaskMissions, ARaidThatEndsWhileTheConnectionIsLostIsNotRepeated) {
  constexpr int CoconutRaid = 1101;
  Enter("guided");
  std::vector<PooledRef<Avatar>> raiders;
  Listener listener;
  listener.Listen(Avatar::OnAvatarSpawn, [&raiders](Avatar& unit) {
    if (unit.Team == Raid::Team) raiders.push_back(&unit);
  });
  Begin(CoconutRaid);
  HearDialog();
  // Both raiders must be there before the connection is closed, because the removal of both is
  // what ends the raid.
  Await([&raiders] { return raiders.size() == 2; });
  sandbox.Tell("game close");
  // The raiders are removed only after the client has noticed the loss, so the end of the raid
  // cannot be reported at that moment.
  AwaitShown("ConnectingDlg");
  for (const PooledRef<Avatar>& each : raiders) each->RemoveAvatar(true);
  Run(1);
  sandbox.Tell("game open");
  AwaitAchieved(CoconutRaid);
  AwaitReplies();
  Run(1);
  EXPECT_TRUE(IsAchieved(CoconutRaid));
  EXPECT_FALSE(IsShown("UIGodDialog")) << "the raid has started again";
}

TEST_F(TaskMissions, NewRaidersComeUntilAsManyHaveFallenAsTheGoalAsksFor) {
  AddMission(R"(ID="9001" Type="2" TotalCount="2" PrefabName="MissionStoryDefence")");
  Enter("guided");
  PooledRef<Avatar> raider;
  Listener listener;
  listener.Listen(Avatar::OnAvatarSpawn, [&raider](Avatar& unit) {
    if (unit.Team == Raid::Team) raider = &unit;
  });
  Begin(9001);
  for (int fallen = 1; fallen <= 2; ++fallen) {
    Await([&raider] { return raider; });
    // The variable is emptied before the raider is removed. So a new raider that appears during
    // the removal is kept, and the next wait cannot end with the old one. The count goes from 1 to
    // 2, which is the goal.
    std::exchange(raider, nullptr)->RemoveAvatar(true);
    EXPECT_EQ(Record(9001)->FinishCount, fallen);
  }
  AwaitAchieved(9001);
}

// Another mission starts to guide the player during a raid on the village. The raid has to go on to its end. Then the
// boss who has defended the village has to disappear.
TEST_F(TaskMissions, TheRaidGoesOnWhenAnotherMissionStartsItsGuidance) {
  constexpr int Idol = 115;
  AddMission(R"(ID="9001" Type="2" TotalCount="1" PrefabName="RaidWithBoss")");
  Enter("guided");
  AvatarInst* boss =
      Tribe().FindChild<AvatarInst>([](const AvatarInst& each) { return each.Type == AvatarType::Boss; });
  Tribe().FindBuildingInstsByProtoID(Idol).at(0)->BindFighterInstID = boss->ID;
  // The template has the name that the row gives as its PrefabName. It can be declared only after
  // Enter, because it needs the ProtoID of the tribe's boss, and it must be declared before the
  // mission begins.
  Templates::Declare("Mission/RaidWithBoss",
                     FormatText(R"(<Use Template="Mission/MissionStoryDefence" BossProtoID="{0}"/>)", boss->ProtoID));
  Begin(9001);
  AwaitShown("UIHelpTips");
  Run(2);
  EXPECT_NE(Hand::Click("BtnOption"), "");
  Back();
  Run(1);
  Snap("RaidBehindAPanel");
  EXPECT_FALSE(IsShown("UIHelpTips/UILabelTips")) << "the panel has a title in the same place";
  Back();
  Run(1);
  EXPECT_TRUE(IsShown("UIHelpTips/UILabelTips"));
  // This reference becomes empty when the unit disappears, which the end of the test relies on.
  const Ref<Avatar> defender = WorldManager::Instance->FindBuildingsByID(Idol).at(0)->CurFighter();
  EXPECT_TRUE(defender);

  // The boss uses a skill that summons units. During a raid on the village no units appear, but the raid must go on.
  constexpr int RaiseBones = 2014;
  // This is a copy, so the change of the type does not affect the skill data of the game.
  SkillData summons = *DataBank().GetSkillData(RaiseBones);
  summons.Type = SkillType::Leader;  // skills of this type can be cast without an attack
  FightSkill& skill = *Common::CreateSkillObj(*defender, AvatarType::Warrior, summons, nullptr);
  ASSERT_TRUE(skill.UseSkill(nullptr, false, false));
  Run(1);

  Live(9001)->UpdateIndicator();
  // The event is raised directly for 5001, as if its guidance had started. The raid mission must
  // not take this as a reason to stop.
  MissionBase::OnMissionStartIndicator(*Live(5001));
  Haste = 20;
  // Waits until the mission is gone and not merely achieved, because the boss has to leave at the
  // end of the raid.
  Await([] { return !Live(9001); });
  Run(1);
  EXPECT_FALSE(defender);
  Click("BtnOption");
}

}  // namespace
