#include "data/rows/EquipRows.h"
#include "tests/model/avatars/AvatarTest.h"

namespace {

class AvatarValues : public AvatarTest {
 protected:
  AvatarValues() {
    row->HP = 100;
    row->AttPhysx = 20;
    row->Cost = 10;
    row->Space = 2;
  }

  EquipData* AddPiece(int id, EquipType type) {
    EquipData* piece = AddRow(DataBank().EquipDB, id);
    piece->Type = type;
    return piece;
  }
};

// The basic fighting values of an avatar follow from its row, grade, stars and rebirths.
TEST_F(AvatarValues, ChangeAtOnceWithKindGradeStarsAndRebirths) {
  RoleGradeGrowthData* growth = AddRow(DataBank().RoleGradeGrowthDB, 1);
  growth->HP = 10;
  growth->MP = 5;
  AddRow(DataBank().RoleGradeGrowthDB, 2)->HP = 30;
  RoleStarGrowthData star;
  star.Stars = 9;
  star.NextGradeGrowthID = 2;
  DataBank().RoleStarGrowthDB.FindOrAdd(Kind).push_back(star);

  EXPECT_EQ(avatar->CurHP(), 100);
  avatar->SyncExpAndGrade(0, 4);
  EXPECT_EQ(avatar->CurHP(), 130);
  EXPECT_EQ(avatar->CurMP(), 0);  // MP does not grow, because it is 0 in the avatar's row
  avatar->Age = 2;
  // The avatar was reborn twice (Age). Each time adds 90 HP: as much as an avatar with all stars gains from the three
  // upgrades to grade 4.
  EXPECT_EQ(avatar->CurHP(), 310);
  avatar->Stars = 9;
  EXPECT_EQ(avatar->CurHP(), 370);
  AddRow(DataBank().AvatarDB, 302)->HP = 7;
  avatar->ProtoID = 302;
  EXPECT_EQ(avatar->CurHP(), 7);
  avatar->ProtoID = 999;  // there is no row with this id
  EXPECT_EQ(avatar->CurHP(), 0);
  EXPECT_EQ(avatar->TotalBattlePoint(), 0);
}

// The bonus to HP (CurHPEX) is the sum of these parts:
// - 50 from a record that improves the avatar's HP (AttribInst)
// - 10 from an order that the tribe has fulfilled (AddAttribInstValueByOrder)
// - 100 from each of the two items in the avatar's slots
// - 1000 from each of its two evolutions
// - 8 from its attribute Physx, which is 16 and gives 0.5 HP for each point
TEST_F(AvatarValues, TheBonusSumsUpAttributesItemsAndEvolutions) {
  row->AttMagic = 30;
  row->Physx = 4;
  RoleGradeGrowthData* growth = AddRow(DataBank().RoleGradeGrowthDB, 1);
  growth->Physx = 3;
  avatar->Grade = 2;
  avatar->AttribGrowthPoint = {1};
  avatar->PointGrowthAttribs = {5};
  EXPECT_EQ(avatar->GetAttribValueByType(AttribType::Physx), 4 + 3 * 2 + 1 + 5);

  AttribInfo::GenerateAttribInst(7, 1, AttribType::HP, 50);
  avatar->AddAttribInstValueByOrder(AttribType::HP, 10);
  ProductData* item = AddRow(DataBank().ProductDB, 4001);
  item->HP = 100;
  item->DefPhysx = -5;
  avatar->ProductIDs = {0, 4001, 4001, 0};
  for (const int level : {1, 2, 3}) {
    RoleEvolutionData& evolution = AddEvolution(level);
    evolution.HP = 1000;
    evolution.AttPhysx = 5;
    evolution.AttMagic = 7;
  }
  avatar->Level = 2;
  AddRow(DataBank().RoleAttribExchangeDB, AttribType::Physx)->HP = 0.5f;
  avatar->Convert1stTo2ndAttribs();

  EXPECT_EQ(avatar->CurHPEX(), 50 + 10 + 200 + 2000 + 8);
  EXPECT_EQ(avatar->CurDefPhysxEX(), 0);
  EXPECT_EQ(avatar->CurAttPhysxEX(), 10);
  EXPECT_EQ(avatar->CurAttMagicEX(), 0);  // an evolution that improves the physical attack improves no other attack
}

TEST_F(AvatarValues, EquipmentRaisesCurrentValuesByAPercentage) {
  AddPiece(1, EquipType::Weapon);
  AddPiece(2, EquipType::Watch);
  AddPiece(3, EquipType::Hair);
  AddPiece(4, EquipType::CarryGoods);
  row->DeDef = 50;
  Wear(1, 1, 500);
  Wear(2, 1, 500);
  Wear(3, 2, 500);
  Wear(4, 3, 500);
  Wear(5, 4, 500);
  Wear(6, 999, 500);
  avatar->Convert1stTo2ndAttribs();
  EXPECT_EQ(avatar->CurAttPhysx(), 45);  // 20 * 1.5 * 1.5, as each of the two weapons adds 50 %
  EXPECT_EQ(avatar->CurDeDef(), 55);
  EXPECT_EQ(avatar->CurHP(), 150);
}

TEST_F(AvatarValues, AMageGainsNothingFromABonusToPhysicalAttacks) {
  row->AttPhysx = 0;
  row->AttMagic = 30;
  AttribInfo::GenerateAttribInst(7, 1, AttribType::AttPhysx, 9);
  AttribInfo::GenerateAttribInst(7, 1, AttribType::AttMagic, 4);
  avatar->Convert1stTo2ndAttribs();
  EXPECT_EQ(avatar->CurAttPhysx(), 0);
  EXPECT_EQ(avatar->CurAttack(), 34);
  EXPECT_EQ(avatar->CurAttackEX(), 4);
}

TEST_F(AvatarValues, BattlePoints) {
  EXPECT_EQ(avatar->TotalBattlePoint(), 240);
  EquipData* armour = AddPiece(1, EquipType::None);
  armour->HP = 10;
  armour->GradeGrowthID = 5;
  AddPiece(2, EquipType::None)->HP = 1000;  // a piece without a growth row does not count
  AddRow(DataBank().EquipGradeGrowthDB, 5)->HP = 5;
  Wear(1, 1, 3);
  Wear(2, 2, 3);
  EXPECT_EQ(avatar->TotalBattlePoint(), 280);
  row->Cost = 0;
  EXPECT_EQ(avatar->TotalBattlePoint(), 140);
}

TEST_F(AvatarValues, AnAvatarWithLittlePowerCostsMore) {
  row->Cost = 12.9f;
  EXPECT_EQ(avatar->MaxPower(), 100);
  EXPECT_EQ(avatar->GetActualCost(100), 13);
  EXPECT_EQ(avatar->GetActualCost(50), 32);
  EXPECT_EQ(avatar->GetActualCost(0), 52);
  EXPECT_EQ(avatar->GetActualCost(500), 0);
  avatar->Type = AvatarType::Boss;
  EXPECT_EQ(avatar->MaxPower(), 12);
  // Now the maximum power of the boss is 0. So no power is missing, and he does not cost more than usual. His usual
  // price is still 13, because it is only computed again when his grade changes, for example.
  row->Cost = 0;
  EXPECT_EQ(avatar->GetActualCost(0), 13);
}

}  // namespace
