/*
 * Plays missions about the chief: his skills, his equipment and his election. The tests mostly
 * enter as the tribe "guided" and let the hand lead to the chief's panel, then either tap on or
 * raise the event directly, and compare the mission with the chief's data. The last test instead
 * sets out with a tribe that has no chief, and goes from a battle to the dialog that elects one.
 */
#include "app/openers/WarriorOpeners.h"
#include "battle/BattleManager.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "tests/support/OnMission.h"

namespace {

class ChiefMissions : public OnMission {
 protected:
  static constexpr int Row = 9411;

  // Needs a tribe that has a chief. The election test therefore calls it only after the election
  // is achieved.
  static AvatarInst& Chief() { return *Tribe().MasterAvatarInst(); }

  // Adds a row for a mission with a target. The tests call it before they enter; one that needs
  // two such missions passes Row + 1 for the second, as ids must differ.
  void AddStep(const std::string& kind, int target, int count, int row = Row) {
    AddMission(FormatText(R"(ID="{0}" Type="101" ParentID="9400" TargetID="{1}" TotalCount="{2}" PrefabName="{3}")",
                          row, target, count, kind));
  }
  // Stops as soon as the panel is open, so that the next tap of the hand already belongs to the
  // panel.
  void FollowHandToChief() {
    FollowHandUntil([] { return IsShown("PrefabUIHero"); });
  }
};

// The two missions count differently. The one with a target takes the skill's grade, so it starts
// at 1 and is achieved at grade 2 after one upgrade. The daily one counts upgrades since it began
// and thus stands at 1 of 2.
TEST_F(ChiefMissions, TheHandLeadsToUpgradingASkill) {
  constexpr int WarCry = 9013, Daily = Row + 1;
  AddStep("MissionSkillUpgrade", WarCry, 2);
  AddMission(FormatText(R"(ID="{0}" Type="3" TotalCount="2" PrefabName="MissionSkillUpgrade")", Daily));
  Enter("guided");
  EXPECT_TRUE(Guide(Row).CanAction);
  EXPECT_EQ(Record(Row)->FinishCount, 1);
  FollowHandToChief();
  FollowHandUntilAchieved(Row);
  EXPECT_EQ(Chief().GetSkillGrade(WarCry), 2);
  EXPECT_EQ(Record(Daily)->FinishCount, 1);

  // The reward is taken while the chief's panel is open. The mission stays alive until the panel
  // closes, and is gone one frame later.
  Live(Row)->GetReward(false);
  AwaitReplies();
  EXPECT_TRUE(Live(Row));
  Back();
  Frame();
  EXPECT_FALSE(Live(Row));
}

// Emptying the first slot makes room, so a single tap on a skill's icon then achieves the goal.
// The next test covers the case without a free slot.
TEST_F(ChiefMissions, TheHandLeadsToUsingAnotherSkill) {
  constexpr int Goal = 5046;
  Enter("guided");
  UIManager::ShowUIHero();
  ClickSoon("SkillItemList1/UIBtnIcon");
  ClickSoon("PrefabUIHero/UIBtnClose");
  AwaitReplies();
  EXPECT_FALSE(IsAchieved(Goal)) << "removing a skill does not count";
  Guide(Goal);
  FollowHandToChief();
  EXPECT_EQ(TapHand(), "UIBtnIcon");
  EXPECT_TRUE(IsAchieved(Goal));
}

TEST_F(ChiefMissions, IfAllSkillSlotsAreTakenTheHandFirstEmptiesOne) {
  constexpr int Goal = 5046;
  Enter("guided");
  // A copy of the full slots, to show afterwards that the hand's taps really exchanged something.
  const std::vector<int> skills = Chief().CurSkillIDs;
  Guide(Goal);
  FollowHandToChief();
  FollowHandUntilAchieved(Goal);
  EXPECT_NE(Chief().CurSkillIDs, skills);
}

TEST_F(ChiefMissions, OnlyTheChiefsSkillEvolutionCounts) {
  AddStep("MissionSkillEvolution", 9013, 1);
  ChangeRow("LocalPromotionData", 10, R"(PrefabName="PrefabUIHeroSkillEvo")");
  Enter("guided");
  Guide(Row);
  FollowHandToChief();
  Guide(Row);
  EXPECT_EQ(AwaitHand(), "UIBtnBG");
  // Three events differ in one point each: another warrior evolves the right skill, the chief
  // evolves a different skill into the same result, and finally the chief evolves 9013. Only the
  // last may count, so the mission must compare both the warrior and the skill before its
  // evolution.
  AvatarInfo::OnAvatarInstEvolutionSkill(*Tribe().FindAvatarInstByProtoID(100500), 9013, 9014);
  AvatarInfo::OnAvatarInstEvolutionSkill(Chief(), 9012, 9014);
  EXPECT_FALSE(IsAchieved(Row));
  AvatarInfo::OnAvatarInstEvolutionSkill(Chief(), 9013, 9014);
  EXPECT_TRUE(IsAchieved(Row));
}

// The crown's mission is achieved as it begins, from upgrades made earlier, while the armor still
// needs the upgrade to which the hand leads.
TEST_F(ChiefMissions, UpgradedEquipmentCountsAlsoFromBeforeTheMission) {
  constexpr int VineArmor = 94011, FeatherCrown = 94021;
  AddStep("MissionEquipStrength", VineArmor, 1);
  AddStep("MissionEquipStrength", FeatherCrown, 5, Row + 1);
  Enter("guided");
  Begin(Row + 1);
  EXPECT_TRUE(IsAchieved(Row + 1));
  EXPECT_EQ(Guide(Row).IconName, "VineArmor");
  FollowHandToChief();
  EXPECT_EQ(AwaitHand(), "UIBtnBG");
  Snap("HandOnTab");
  FollowHandUntilAchieved(Row);
  // The labels are joined as text, not added: a 1 followed by a 0 gives "10", whereas 5 and 5
  // would give "55".
  EXPECT_EQ(Read("Equip_Body/UILabelGrade") + Read("Equip_Weapon/UILabelGrade"), "10");
}

TEST_F(ChiefMissions, TheHandLeadsToTheEquipmentThatCanEvolve) {
  constexpr int Goal = 5048;
  Enter("guided");
  EXPECT_TRUE(Guide(Goal).CanAction);
  FollowHandToChief();
  for (const char* target : {"UIBtnBG", "UIBtnBG", "UIBtnEvolution"}) EXPECT_EQ(TapHand(), target);
  EXPECT_TRUE(IsAchieved(Goal));
}

// After the first battle, a tribe has to choose its chief. The panel cannot be closed, and returns if the server
// refuses the choice.
TEST_F(ChiefMissions, ATribeWithoutAChiefIsAskedUntilItHasOne) {
  constexpr int Election = 1000;
  SetOut("loser");
  // The battle manager does not exist until the battle has loaded, hence the check before the
  // call.
  Await([] { return BattleManager::Instance && BattleManager::Instance->IsFighting(); });
  BattleManager::Instance->WaitToGameOver(1, 0);
  AwaitReplies();
  BattleManager::Instance->DoContinue();
  AwaitHome();
  Snap("AskForChief");
  EXPECT_FALSE(IsShown("InputDlg/UIBtnClose"));
  // The refusal holds until the sandbox is told to be good again. The first confirmation falls
  // into this time and must bring the dialog back; the second one comes after it.
  sandbox.Tell("game refusing");
  Click("UIBtnYes");
  Frame();
  AwaitShown("InputBox");
  sandbox.Tell("game good");
  Logged();

  // Typing is repeated until it returns an empty text, as the dialog that has come back may not
  // accept input at the first try. The one name entered here becomes both the tribe's and the
  // chief's.
  Await([] { return Hand::Type("InputBox", "海风").empty(); });
  ClickSoon("SelectList1");
  ClickSoon("UIBtnYes");
  AwaitAchieved(Election);
  EXPECT_EQ(Chief().ProtoID, 904) << "the woman";
  EXPECT_EQ(Tribe().Name, "海风");
  EXPECT_EQ(Chief().Name, "海风");
}

}  // namespace
