#include <gmock/gmock.h>

#include "data/rows/SkillRows.h"
#include "model/tribe/TribeInst.h"
#include "tests/model/avatars/AvatarTest.h"

namespace {

class AvatarEvolution : public AvatarTest {
 protected:
  static constexpr int Claw = 4001, Fang = 4002;

  AvatarEvolution() {
    AddRow(DataBank().ProductDB, Claw)->HP = 5;
    AddRow(DataBank().ProductDB, Fang)->AvatarGrade = 3;
    next = &AddEvolution(2);
    next->ResourceID1 = Claw;
    next->ResourceNum1 = 2;
    next->ResourceID2 = Fang;
    next->ResourceNum2 = 1;
  }
  RoleEvolutionData* next;
};

// The next evolution needs two claws in slot 0 and a fang in slot 1.
TEST_F(AvatarEvolution, EachSlotTakesOneCertainItem) {
  const Heard placed(AvatarInfo::OnAvatarUseProductInSlot);
  const StorageInst* claws = Stock(Claw, 5);
  Stock(Fang, 5);
  avatar->ProductIDs.clear();
  EXPECT_EQ(avatar->UseProductInSlot(-1, Claw), 0);
  EXPECT_EQ(avatar->UseProductInSlot(2, Claw), 0);  // fails, as this evolution uses only slots 0 and 1
  EXPECT_EQ(avatar->UseProductInSlot(1, Fang), 0);  // fails, as this item needs an avatar of grade 3
  EXPECT_TRUE(avatar->CanUseItem());
  // The call names product 999, but slot 0 takes claws: only the next evolution decides which item a slot takes.
  EXPECT_EQ(avatar->UseProductInSlot(0, 999), 1);
  EXPECT_EQ(avatar->UseProductInSlot(0, Claw), 0);
  EXPECT_EQ(claws->Count, 3);
  EXPECT_EQ(avatar->CurHPEX(), 5);
  EXPECT_FALSE(avatar->CanEvolution(true, false));

  avatar->Grade = 3;
  EXPECT_EQ(avatar->UseProductInSlot(AvatarInst::AllSlots, 0), 1);
  EXPECT_THAT(avatar->ProductIDs, testing::ElementsAre(Claw, Fang, 0, 0));
  EXPECT_EQ(avatar->UseProductInSlot(AvatarInst::AllSlots, 0), 0);
  EXPECT_FALSE(avatar->CanUseItem());
  EXPECT_THAT(placed.Lines, testing::ElementsAre("0 999", "-1 0"));
  EXPECT_TRUE(avatar->CanEvolution(true, false));
  avatar->ProductIDs = {Fang, Claw, 0, 0};
  EXPECT_FALSE(avatar->CanEvolution(true, false));
}

TEST_F(AvatarEvolution, AShortListOfSlotsKeepsItsItems) {
  Stock(Fang, 1);
  avatar->Grade = 3;
  avatar->ProductIDs = {Claw};
  EXPECT_EQ(avatar->UseProductInSlot(AvatarInst::AllSlots, 0), 1);
  EXPECT_THAT(avatar->ProductIDs, testing::ElementsAre(Claw, Fang, 0, 0));
}

// An evolution can turn the avatar into another kind (NextRoleID), and raise it to a certain grade (AutoGrade).
TEST_F(AvatarEvolution, ChangesTheKindAndTheGradeOfTheAvatar) {
  AvatarData* chieftain = AddRow(DataBank().AvatarDB, 302);
  chieftain->Grade = 5;
  chieftain->HP = 900;
  next->NextRoleID = 302;
  next->AutoGrade = 10;
  next->Money = 70;
  next->NeedTime = 60;
  avatar->ProductIDs = {Claw, Fang, 0, 0};
  EXPECT_FALSE(avatar->StartEvolution(PayWith::Goods));  // fails, as the tribe has no money
  Stock(CommonManager::MoneyProductID, 70);
  const Heard upgrades(AvatarInfo::OnAvatarInstUpgrade);
  const Heard evolutions(AvatarInfo::OnAvatarInstEvolution);
  EXPECT_TRUE(avatar->StartEvolution(PayWith::Goods));
  EXPECT_FALSE(avatar->StartEvolution(PayWith::Goods));
  EXPECT_EQ(avatar->RemainTime(), 60);
  EXPECT_EQ(avatar->ProtoID, Kind);

  EXPECT_TRUE(avatar->FinishEvolution());
  EXPECT_EQ(avatar->Grade, 10);
  EXPECT_EQ(upgrades.Lines.size(), 5);
  EXPECT_THAT(evolutions.Lines, testing::ElementsAre("301 302"));
  EXPECT_EQ(avatar->Level, 2);
  EXPECT_THAT(avatar->ProductIDs, testing::Each(0));
  EXPECT_EQ(avatar->CurHP(), 900);
  EXPECT_FALSE(avatar->Evolution());
}

TEST_F(AvatarEvolution, ANewStarHasAPriceAndTeachesSkills) {
  SkillData* skill = AddRow(DataBank().SkillDB, 11);
  skill->NeedStars = 1;
  row->SkillID1 = 11;
  auto& stars = DataBank().RoleStarGrowthDB.FindOrAdd(Kind);
  stars.emplace_back().Stars = 1;
  stars.front().ResourceID1 = Bread;
  stars.front().ResourceNum1 = 2;
  EXPECT_FALSE(avatar->CanPlusStar());
  EXPECT_FALSE(avatar->PlusStars(false));
  const StorageInst* bread = Stock(Bread, 2);
  EXPECT_TRUE(avatar->PlusStars(false));
  EXPECT_EQ(bread->Count, 0);
  EXPECT_EQ(avatar->Stars, 1);
  EXPECT_TRUE(avatar->CheckSkillInUse(11));
  EXPECT_FALSE(avatar->PlusStars(true));  // there is no row for a second star
  avatar->Stars = 9;
  EXPECT_TRUE(avatar->PlusStars(true));
  EXPECT_EQ(avatar->Stars, 1);
}

}  // namespace
