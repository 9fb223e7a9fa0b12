/*
 * Checks how AvatarInfo creates, refuses and removes avatars, using the rows that LoadData reads,
 * so the expected skills, names and piece counts change with those tables. The fixture fills the
 * tables before a test body runs, and the tribe it works with has the id 7. Events are recorded by
 * a Heard object, which has to exist before the calls whose lines are counted.
 */
#include <gmock/gmock.h>

#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "tests/model/ModelTest.h"

namespace {

constexpr int Chief = 901, MoonDew = 902, Spearman = 100500;

// Tests with the real tables of the game.
class AvatarCollection : public ModelTest {
 protected:
  AvatarCollection() { LocalDataManager::Instance().LoadData(); }
};

TEST_F(AvatarCollection, ANewAvatarHasTheSkillsAndEquipmentOfItsKind) {
  const AvatarInst* chief = AvatarInfo::GenerateTemporary(Chief, 5);
  ASSERT_TRUE(chief);
  EXPECT_EQ(chief->Name, chief->MyData()->Name);
  EXPECT_EQ(chief->Level, 0);
  EXPECT_THAT(chief->MySkillIDs, testing::ElementsAre(9012, 9013, 9014, 9011, 9015, 9016, 9017));
  EXPECT_THAT(chief->SkillGrades, testing::ElementsAre(5, 5, 5, 5, 5, 5, 5));
  EXPECT_EQ(chief->EquipInstList().size(), 3);

  // Grade 0 is raised to 1, and the name of seven characters is cut to six.
  const AvatarInst* young = AvatarInfo::GenerateAvatarInst(Chief, 0, 0, "一二三四五六七", false, false);
  EXPECT_EQ(young->Grade, 1);
  EXPECT_EQ(young->Name, "一二三四五六");
  EXPECT_EQ(young->GetSkillGrade(9012), 1);
  EXPECT_FALSE(young->CheckSkillStudied(9015));  // the avatar has not learnt this skill yet, because that needs grade 3
  EXPECT_FALSE(AvatarInfo::GenerateTemporary(999));
}

TEST_F(AvatarCollection, ATribeHasOneAvatarOfEachKindAndItsFirstHeroIsTheChief) {
  const Heard created(AvatarInfo::OnAvatarInstCreated);
  const AvatarInst* spearman = AvatarInfo::GenerateAvatarInst(Spearman, 7, 1, "", true, false);
  const AvatarInst* chief = AvatarInfo::GenerateAvatarInst(Chief, 7, 1, "", true, true);
  const AvatarInst* second_hero = AvatarInfo::GenerateAvatarInst(MoonDew, 7, 1, "", true, false);
  EXPECT_FALSE(AvatarInfo::GenerateAvatarInst(Spearman, 7, 1, "", true, false));
  EXPECT_TRUE(AvatarInfo::GenerateAvatarInst(Spearman, 7, 1, "", false, false));
  EXPECT_EQ(tribe->MasterAvatarInst(), chief);
  EXPECT_EQ(tribe->FindAvatarInstByProtoID(Spearman), spearman);
  EXPECT_TRUE(second_hero);
  // The lines match the last argument of the four successful calls, in their order. The refused
  // second spearman leaves no line, while the one that is not permanent does.
  EXPECT_THAT(created.Lines, testing::ElementsAre("0", "1", "0", "0"));
}

TEST_F(AvatarCollection, RemovingAnAvatarRemovesItsEquipment) {
  AvatarInst* stranger = Make<AvatarInst>(5, 999);
  EXPECT_FALSE(AvatarInfo::UpdateInst(*stranger));
  AvatarInst* chief = AvatarInfo::GenerateAvatarInst(Chief, 7, 1, "", true, false);
  chief->AddAttribInstValueByOrder(AttribType::HP, 5);
  const std::vector<EquipInst*> pieces = chief->EquipInstList();
  const AttribInst* attrib = chief->AttribInstList().front();
  // Listens only from here on, so that the events from creating the pieces are not counted.
  const Heard deleted_pieces(EquipInfo::OnDataInstUpdate);
  EXPECT_TRUE(AvatarInfo::RemoveInst(*chief, true));
  EXPECT_EQ(deleted_pieces.Lines.size(), pieces.size());
  // The pieces and `attrib` can still be read, because removed records stay in memory until
  // FreeRecords runs.
  for (const EquipInst* piece : pieces) EXPECT_TRUE(piece->IsDelete);
  EXPECT_FALSE(AttribInfo::GetInst(attrib->ID));
  EXPECT_FALSE(tribe->CanLoadInCache<EquipInst>());
}

TEST_F(AvatarCollection, ATemporaryAvatarIsRemovedWithItsOwner) {
  int id = 0;
  {
    TemporaryAvatar preview(AvatarInfo::GenerateTemporary(Spearman));
    id = preview->ID;
    // The assignment removes the spearman that `preview` owned before, which is why his id is
    // saved first.
    preview = TemporaryAvatar(AvatarInfo::GenerateTemporary(Chief));
    EXPECT_FALSE(AvatarInfo::GetInst(id));
    id = preview->ID;
    EXPECT_TRUE(AvatarInfo::GetInst(id));
  }
  EXPECT_FALSE(AvatarInfo::GetInst(id));
}

}  // namespace
