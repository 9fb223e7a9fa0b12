/*
 * Checks how XML files become tables: which rows and values are accepted, what replaces the
 * others, and what is logged. Load wraps the given rows in the usual elements, while LoadFiles
 * writes the text unchanged and so can produce damaged files. Lines collects the log from the
 * start of the test, so its checks cover the whole loading.
 */
#include "data/Tables.h"
#include "tests/data/TestBank.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

TEST_F(BankTest, ReadsRowsFromXmlAttributes) {
  LocalData& bank = Load({{"AvatarData", R"(
      <!-- the chief --> <Note/> <data ID="9"/>
      <Data ID=" 901 " Name=" 酋长&amp; " Grade="" Sex=" " MaxNu="+1.5e2" CanLord=" tRUE " IsTemp="False" Unknown="1"/>
      <Data Name="no key"/>)"}});
  // Just one row counts: tags are case-sensitive, so "data" is skipped like the note, and a row
  // without a key is dropped without a message.
  ASSERT_EQ(bank.AvatarDB.size(), 1u);
  const AvatarData& chief = *bank.AvatarDB.Find(901);
  EXPECT_EQ(chief.Name, "酋长&");
  // An empty attribute counts as a missing one, so the default applies and nothing is logged.
  EXPECT_EQ(chief.Grade, 1);
  // Exponents and a plus sign are allowed as long as the value is whole.
  EXPECT_EQ(chief.MaxNu, 150);
  EXPECT_TRUE(chief.CanLord);
  EXPECT_EQ(chief.Nu, 20);
  EXPECT_THAT(Lines, IsEmpty());
  EXPECT_EQ(bank.CurLoadingProgress(), 100);
}

TEST_F(BankTest, LogsInvalidValuesAndUsesDefaults) {
  LocalData& bank = Load({{"AvatarData", R"(
      <Data ID="1" Grade="two" CanLord="1" MaxNu="1,5" Space="1.5" Age="3"/>)"}});
  const AvatarData& avatar = *bank.AvatarDB.Find(1);
  EXPECT_EQ(avatar.Grade, 1);
  EXPECT_FALSE(avatar.CanLord);
  EXPECT_EQ(avatar.MaxNu, 500);
  EXPECT_EQ(avatar.Space, 1);
  // Invalid values before it do not stop the rest of the row from being read.
  EXPECT_EQ(avatar.Age, 3);
  EXPECT_THAT(Lines, ElementsAre("GenerateTData Error: not a whole number in line 2\n, TName = AvatarData, Grade = two",
                                 HasSubstr("CanLord = 1"), HasSubstr("MaxNu = 1,5"), HasSubstr("Space = 1.5")));
}

TEST_F(BankTest, IgnoresRowsWithRepeatedOrInvalidKeys) {
  LocalData& bank = Load({
      {"ProductData", R"(<Data ID="7" Money="1"/><Data ID="7" Money="2"/><Data ID="x" Money="3"/>)"},
      {"DialogData", R"(<Data DialogID="5" ID="1"/><Data DialogID="6" ID="2"/><Data DialogID="5" ID="3"/>
                        <Data DialogID="5.0"/>)"},
      {"BuildingGradeGrowthData", R"(<Data ID="91" CurGrade="2" HP="1"/><Data ID="91" CurGrade="2" HP="2"/>
                                     <Data ID="91" CurGrade="3"/><Data ID="91"/><Data ID="91" CurGrade="z"/>)"},
      {"PowerData", R"(<Data BuyTime="1"/><Data BuyTime="1"/><Data BuyTime="?"/>)"},
      {"ActivityRewardData", R"(<Data ID="8" MinRank="1"/>)"},
  });
  EXPECT_EQ(bank.ProductDB.Find(7)->Money, 1);
  // Dialogs are grouped by DialogID, so a repeated key adds a row to its group instead of being an
  // error.
  EXPECT_EQ(bank.GetDialogDataList(5)[1].ID, 3);
  // The grades 2 and 3 remain. The row without CurGrade is dropped silently, while the one with
  // "z" is logged.
  EXPECT_EQ(bank.GetBuildingGradeGrowthDataDB(91).size(), 2u);
  EXPECT_EQ(bank.GetBuildingGradeGrowthDataDB(91).Find(2)->HP, 1);
  // This table is a plain list, so equal rows are both kept, and only the unreadable one is
  // dropped.
  EXPECT_EQ(bank.PowerDB.size(), 2u);
  EXPECT_EQ(bank.ActRewardDataDB.Find(8)->front().MinRank, 1);
  // The messages follow the order in which the tables are loaded, so changing that order breaks
  // this check.
  EXPECT_THAT(Lines,
              ElementsAre("LocalData::PowerData, BuyTime Can't Parse To INT!",
                          "LocalData::BuildingGradeGrowthData, key already exists: 2, BuildingGradeGrowthData, 91",
                          "LocalData::BuildingGradeGrowthData, ID, <Data ID=\"91\" CurGrade=\"z\"/>",
                          "LocalData::ProductData, ID = 7 already Exists!",
                          "LocalData::ProductData, ID Can't Parse To INT!\n<Data ID=\"x\" Money=\"3\"/>",
                          "LocalData::DialogData, DialogID Can't Parse To INT!"));
}

TEST_F(BankTest, MissingOrDamagedFilesCountAsEmptyTables) {
  // The first row is complete, but the file breaks off in the second. The whole file is rejected
  // then, so no half-filled table is used.
  const std::string cut_off = R"(<Root><Datas><Data ID="1"/><Data ID="2)";
  LocalData& bank = LoadFiles({{"ProductData", cut_off},
                               {"TaskData", ""},
                               {"SkillData", "<Root><Datas/></Root>"},
                               {"BuffData", "<Root><Other><Data ID='1'/></Other></Root>"}});
  EXPECT_TRUE(bank.ProductDB.empty());
  // Only the two unreadable files are logged. Well-formed files without rows, or without the
  // expected element, just give empty tables.
  EXPECT_THAT(Lines, ElementsAre(HasSubstr("TaskData, Error : "), HasSubstr("ProductData, Error : ")));
  EXPECT_EQ(bank.GetProductData(1), nullptr);
  EXPECT_THAT(Resources::Damage(), HasSubstr("cannot be read"));
  // There is no file for this row either, so its defaults apply.
  EXPECT_EQ(bank.MyCommonData().HeartTimeOut, 30);
  EXPECT_TRUE(LocalDataManager::Instance().IsInitialized());

  LocalDataManager::Instance().LoadDataFrom(Folder + "/none");
  // Earlier messages are still in Lines, so only the last one is compared.
  EXPECT_EQ(Lines.back(), "Xml Path NOT Exists! " + Folder + "/none");
}

}  // namespace
