/*
 * Tests which pieces of equipment an avatar wears, and how a piece is upgraded and evolves. The
 * fixture gives the axe five grades that are paid in bread, and a wearer of grade 4. The tests
 * then change one condition at a time, such as the wearer, the tribe, the stock or the grade, and
 * compare the piece, the bread and the events.
 */
#include <gmock/gmock.h>

#include "data/rows/EquipRows.h"
#include "model/social/ShareInst.h"
#include "tests/model/avatars/AvatarTest.h"

namespace {

class Equip : public AvatarTest {
 protected:
  static constexpr int Axe = 41, GreatAxe = 42;

  Equip() {
    AddRow(DataBank().EquipDB, Axe)->GradeExpID = 1;
    AddRow(DataBank().EquipDB, GreatAxe);
    for (int grade = 1; grade <= 5; ++grade) {
      // The upgrade to grade n costs n loaves.
      DataBank().EquipGradeExpDB.FindOrAdd(1).push_back({1, grade, Bread, grade});
    }
    avatar->Grade = 4;
  }
};

TEST_F(Equip, BelongsToItsWearerOnlyIfItFits) {
  const struct {
    int fits;
    bool is_worn;
  } cases[] = {{0, true}, {Kind, true}, {901, true}, {302, false}};
  int id = 0;
  for (const auto& each : cases) {
    DataBank().EquipDB.Find(Axe)->AvatarID = each.fits;
    EquipInst* piece = Wear(++id, Axe, 0);
    // A piece that does not fit is still stored in the collection. It is only missing from the
    // wearer's list.
    EXPECT_EQ(EquipInfo::GetInst(id), piece);
    EXPECT_EQ(avatar->EquipInstList().size(), each.is_worn) << each.fits;
    EquipInfo::RemoveInst(*piece, false);
    EXPECT_FALSE(avatar->CanLoadInCache<EquipInst>());
  }
}

TEST_F(Equip, IsUpgradedAsFarAsTheWearersGradeAndTheStockAllow) {
  EquipInst* piece = Wear(1, Axe, 0);
  const StorageInst* bread = Stock(Bread, 5);
  const Heard upgrades(EquipInfo::OnEquipInstUpgrade);
  EXPECT_TRUE(piece->Upgrade(PayWith::Goods, true));  // the bread is enough for grades 1 and 2, but not for grade 3
  EXPECT_EQ(piece->Grade, 2);
  EXPECT_EQ(bread->Count, 2);
  EXPECT_FALSE(piece->Upgrade(PayWith::Goods, false));
  // Diamonds can replace the missing third loaf.
  EXPECT_TRUE(piece->CanUpgrade(PayWith::GoodsAndDiamonds));
  // Rising two grades in one call raises a single event.
  EXPECT_EQ(upgrades.Lines.size(), 1);

  // The piece has now reached the wearer's grade 4. Without a wearer this limit is gone, and grade
  // 5 is open.
  piece->Grade = 4;
  EXPECT_FALSE(piece->CanUpgrade(PayWith::GoodsAndDiamonds));
  piece->RoleInstID = 0;
  EXPECT_TRUE(piece->CanUpgrade(PayWith::GoodsAndDiamonds));
}

TEST_F(Equip, WithoutATribeIsUpgradedForFree) {
  EquipInst* piece = Make<EquipInst>(1, Axe);
  piece->TribeInstID = 0;
  piece->RoleInstID = avatar->ID;
  const Heard published(EquipInfo::OnDataInstUpdate);
  EXPECT_TRUE(piece->Upgrade(PayWith::GoodsAndDiamonds, true));
  // No bread is in stock, yet the piece rises until the wearer's grade stops it, and is published
  // once.
  EXPECT_EQ(piece->Grade, 4);
  EXPECT_EQ(published.Lines.size(), 1);
}

TEST_F(Equip, OfAHeroIsSharedWithFriendsWhenItEvolves) {
  EquipEvolutionData& next = DataBank().EquipEvolutionDB.FindOrAdd(Axe);
  next.NextEquipID = GreatAxe;
  next.NeedGrade = 3;
  next.ResourceID1 = Bread;
  next.ResourceNum1 = 1;
  EquipInst* piece = Wear(1, Axe, 2);
  // Refused because of the grade. At grade 3 the bread is what is still missing.
  EXPECT_FALSE(piece->Evolution(PayWith::Goods));
  piece->Grade = 3;
  EXPECT_FALSE(piece->CanEvolution(PayWith::Goods));
  EXPECT_FALSE(piece->Evolution(PayWith::Goods));
  Stock(Bread, 1);
  EXPECT_TRUE(piece->CanEvolution(PayWith::Goods));
  const Heard news(ShareInfo::OnCreateShareInstData);
  avatar->Type = AvatarType::Hero;
  EXPECT_TRUE(piece->Evolution(PayWith::Goods));
  EXPECT_EQ(piece->ProtoID, GreatAxe);
  EXPECT_EQ(piece->Grade, 3);
  EXPECT_EQ(news.Lines.size(), 1);
  // The piece is a great axe now, which has no evolution row.
  EXPECT_FALSE(piece->Evolution(PayWith::Goods));
}

}  // namespace
