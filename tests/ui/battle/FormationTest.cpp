/*
 * Works the panel in which warriors and heroes get their places in a formation, by taps and by
 * dragging, and compares what it shows with the positions stored in the tribe. A test opens the
 * panel, remembers who sits where and who is on the bench, makes a change, and reads the seats
 * again. Groups are counted from 0: the panel opens with group 0, and BtnGroupList1 chooses group
 * 1. After an action the tests let some time pass, as replies and animations need frames.
 */
#include "app/openers/ArenaOpeners.h"
#include "app/panels/UIManager.h"
#include "data/rows/CommonData.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/NetworkDispatcher.h"
#include "tests/ui/battle/InBattle.h"
#include "ui/battle/prepare/Formations.h"
#include "ui/battle/prepare/UIBattleGroup.h"
#include "ui/battle/prepare/UIFormationSlot.h"
#include "ui/common/cards/UIAvatarItem.h"

namespace {

class Formation : public AtHome {
 protected:
  void OpenAs(const std::string& name) {
    Enter(name);
    UIManager::ShowUIBattleGroup();
    Run(0.5f);
  }
  // Looks the panel up at each call, so it must be open. There is no check for null.
  static UIBattleGroup& Group() { return *UIManager::Find<UIBattleGroup>(); }
  // Returns the id of the kind of warrior or hero in the seat, or 0 if the seat is empty. Ids of
  // this kind also name the cards, so they can be compared with FirstOnTheBench.
  static int Seated(std::size_t seat) {
    const AvatarInst* avatar = Group().GroupSlotList()[seat]->MyInst;
    return avatar ? avatar->ProtoID : 0;
  }
  static int FirstOnTheBench() { return Group().AvatarInstItemList().at(0)->MyData->ID; }
  static std::string Card(int proto_id) { return FormatText("Card{0}", proto_id); }

  // Presses without releasing, and after 0.2 seconds expects the dragged copy of the card. The
  // release on the target is the drop; the last half second lets the card be placed or return.
  static void DragOnto(int proto_id, const std::string& target) {
    Press(Card(proto_id) + "/UIBtnMsgClick");
    Run(0.2f);
    EXPECT_TRUE(IsShown("UIAvatarItemDrag"));
    Release(target);
    Run(0.5f);
  }
};

// The player chooses a warrior, and then the place in the formation whose warrior it replaces. Each of the formations
// is saved on its own.
TEST_F(Formation, InAFullFormationTheNextTapOnAPositionReplacesItsWarrior) {
  OpenAs("grown");
  Snap("Formation");
  const int chosen = FirstOnTheBench(), replaced = Seated(1);
  const std::string points = Read("UIBattleGroup/UILabelPoint");
  Click(Card(chosen));
  Run(0.3f);
  Snap("FormationPop");
  Click("UIBtnAdd");
  EXPECT_TRUE(IsShown("InvitingSeat"));
  // The button only starts the invitation. The old warrior keeps his seat until a seat is tapped.
  EXPECT_EQ(Seated(1), replaced);

  Click("Seat1/MyAvatarItem");
  EXPECT_EQ(Seated(1), chosen);
  EXPECT_FALSE(IsShown("InvitingSeat"));
  EXPECT_TRUE(IsShown(Card(chosen) + "/LabelInTeam"));
  EXPECT_TRUE(IsShown(Card(replaced)));
  EXPECT_NE(Read("UIBattleGroup/UILabelPoint"), points);

  // In this tribe both formations had the same warrior in seat 1. As group 2 still shows him, the
  // change went to group 0 alone.
  Click("BtnGroupList2");
  EXPECT_EQ(Seated(1), replaced);
  // Logging in again loads the tribe from the server, so the checks below prove that the chosen
  // group and the new warrior were saved there.
  LogInAgain();
  AwaitHome();
  EXPECT_EQ(Tribe().CurFormationID, 2);
  EXPECT_EQ(Formations::WarriorsOfGroup(Tribe(), 0).at(1)->ProtoID, chosen);
}

TEST_F(Formation, ACardThatIsDroppedOnAPositionIsPlacedThereAndElseReturns) {
  OpenAs("grown");
  const int dragged = FirstOnTheBench(), replaced = Seated(2);
  // The button is not a seat, so nothing may change, and the card must be back on the bench for
  // the second drag.
  DragOnto(dragged, "BtnSkill");
  EXPECT_EQ(Seated(2), replaced);
  EXPECT_TRUE(IsShown(Card(dragged) + "/UISpriteIconBG"));

  DragOnto(dragged, "Seat2/MyAvatarItem");
  EXPECT_EQ(Seated(2), dragged);
  EXPECT_TRUE(IsShown(Card(replaced)));
  Snap("FormationDropped");
}

TEST_F(Formation, TrainingAWarriorRaisesTheStrengthOfTheFormationAtOnce) {
  OpenAs("grown");
  const int before = std::stoi(Read("UIBattleGroup/UILabelPoint"));
  Click("Seat0/MyAvatarItem");
  ClickSoon("UIBtnUpStar");
  ClickSoon("UIWarriorUpStarResult/UIBtnConfirm");
  ClickSoon("UIWarriorUpgrade/UIBtnClose");
  // The panel stayed open during the training. One frame is enough for it to show the new
  // strength.
  Frame();
  EXPECT_GT(std::stoi(Read("UIBattleGroup/UILabelPoint")), before);
}

TEST_F(Formation, AFilterIsKeptUntilAnotherFormationIsChosen) {
  OpenAs("young");
  const std::size_t all = Group().AvatarDataItemList().size();
  EXPECT_EQ(Read("Seat2/UILabelNumber"), "3");
  Snap("FormationYoung");
  Click("BtnBattleTypeList2");
  // Without this check, an empty list would pass the loop below without testing anything.
  ASSERT_FALSE(Group().AvatarDataItemList().empty());
  for (const auto& card : Group().AvatarDataItemList())
    EXPECT_EQ(card->MyData->MyBattleType(), AvatarBattleType::Shooter);
  // Choosing another formation drops the filter, so the list has its full length again.
  Click("BtnGroupList1");
  EXPECT_EQ(Group().AvatarDataItemList().size(), all);
}

TEST_F(Formation, ThePanelForHeroesIgnoresThePositionsOfWarriors) {
  Enter("grown");
  ClickSoon("PrefabUIBtnHeroFormation/UIBtnIcon");
  Run(0.5f);
  Snap("FormationHeroes");
  ASSERT_EQ(std::ssize(Group().GroupSlotList()), CommonManager::MyCommonData().MaxHeroCount);
  EXPECT_EQ(Seated(0), Tribe().MasterAvatarInst()->ProtoID);
  const int second = Seated(1);
  ASSERT_NE(second, 0);

  // Empties the second seat for heroes in group 1, directly in the stored positions. The panel
  // shows this once that group is chosen. Seats for warriors in the same group are not touched.
  for (PositionInst* seat : Tribe().GetGroupPositions(1, AvatarType::Hero)) {
    if (seat->MyAvatarInst() && seat->Position == 1) seat->AvatarInstID = 0;
  }
  Click("BtnGroupList1");
  EXPECT_EQ(Seated(1), 0);
  DragOnto(second, "Seat1/TweenRotationUI");
  EXPECT_EQ(Seated(1), second);
  EXPECT_EQ(Formations::WarriorsOfGroup(Tribe(), 1).size(), 4) << "the warriors keep their positions";
}

TEST_F(Formation, AHeroWhoIsRecruitedInThePanelGetsAPositionAndLosesHisCard) {
  constexpr int MoonDew = 902;
  Enter("young");
  sandbox.Tell("game give 8 300");  // gives the tribe 300 stars
  AwaitReplies();
  UIManager::ShowUIBattleGroupHero();
  ClickSoon(Card(MoonDew));
  ClickSoon("UIBtnRecruit");
  ClickSoon("UIBtnContinue");
  Run(0.5f);
  // Seat 0 belongs to the chief, so the new hero gets the next one without being placed by hand.
  EXPECT_EQ(Seated(1), MoonDew);
  EXPECT_FALSE(IsShown(Card(MoonDew)));
}

TEST_F(Formation, WithoutAConnectionNobodyIsPlaced) {
  OpenAs("grown");
  const int seated = Seated(0);
  Click(Card(FirstOnTheBench()));
  Run(0.3f);
  Click("UIBtnAdd");
  // The connection ends after the seats were offered but before one is tapped. The tap must leave
  // the stored formation as it was and start the reconnection.
  NetworkDispatcher::DisconnectGameServer();
  Group().GroupSlotList()[0]->MyAvatarItem->UIBtnMsgClick->Click();
  EXPECT_EQ(Formations::WarriorsOfGroup(Tribe(), 0).at(0)->ProtoID, seated);
  EXPECT_TRUE(CommonNetwork::Instance->IsReconnectingGame());
  Logged();
}

}  // namespace
