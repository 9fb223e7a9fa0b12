#include "data/BinaryRow.h"
#include "data/Tables.h"
#include "platform/storage/Resources.h"
#include "tests/data/TestBank.h"

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Returns the content of a binary file that consists of these numbers.
std::string Ints(std::initializer_list<int> values) {
  BinaryRowWriter writer;
  for (int value : values) writer.WriteInt(value);
  return writer.Data();
}

TEST_F(BankTest, LoadsMissingRowsOnceFromTheirBinaryFile) {
  LocalData& bank = Load({});
  // The first number is the number of rows. Each row has the fields GradeExpID, NextGrade, ResourceID1 and
  // ResourceNum1. In the second file, each row also begins with its key, which is the next grade.
  Binary["BinaryEquipGradeExpData_4"] = Ints({2, 4, 2, 5, 100, 4, 3, 5, 200});
  Binary["BinarySkillGradeExpData_6"] = Ints({2, 2, 6, 2, 5, 1, 3, 6, 3, 5, 2});
  for (int time = 0; time < 2; ++time) {
    EXPECT_EQ(bank.GetEquipGradeExpDataList(4)[1].ResourceNum1, 200);
    EXPECT_EQ(bank.GetSkillGradeExpDataDB(6).Find(3)->ResourceNum1, 2);
    EXPECT_THAT(bank.GetDialogDataList(5), IsEmpty());
    EXPECT_EQ(bank.GetSkillData(0), nullptr);
  }
  EXPECT_THAT(RequestedFiles,
              ElementsAre("BinaryEquipGradeExpData_4", "BinarySkillGradeExpData_6", "BinaryDialogData_5"));
  // If the file of a single row is missing, the game tries again at each call.
  for (int time = 0; time < 2; ++time) EXPECT_EQ(bank.GetProductData(-1), nullptr);
  EXPECT_EQ(RequestedFiles.size(), 5u);
  EXPECT_EQ(RequestedFiles.back(), "BinaryProductData_-1");
  EXPECT_THAT(Lines, IsEmpty());
}

TEST_F(BankTest, ReadsFieldsInAlphabeticalOrder) {
  LocalData& bank = Load({});
  Binary["BinaryDialogData_5"] = std::string("\1\0\0\0", 4) +          // one row
                                 std::string("\0\2", 2) +              // AfterBattle, BindCamera
                                 std::string("\5\0\0\0", 4) + "\1" +   // DialogID, FaceToLeft
                                 "\1i" + std::string("\7\0\0\0", 4) +  // Icon, ID
                                 std::string("\0\6酋长\0", 9) +        // Info, Name, PrefabName
                                 std::string(12, '\0') +               // RoleID, TargetBuildingID, Type
                                 "\1v" + "\x82\1" + std::string(130, 'w');
  const DialogData line = bank.GetDialogDataList(5).at(0);
  EXPECT_TRUE(line.BindCamera && line.FaceToLeft && !line.AfterBattle);
  EXPECT_EQ(line.ID, 7);
  EXPECT_EQ(line.Name, "酋长");
  EXPECT_EQ(line.Words.size(), 130u);
  EXPECT_THAT(Lines, IsEmpty());
}

// The files contain a wrong number of rows, a repeated key, or too little data. The rows before the error are used.
TEST_F(BankTest, KeepsTheValuesBeforeTheErrorOfABinaryFile) {
  LocalData& bank = Load({});
  const int many = 2'000'000'000;
  Binary["BinaryEquipGradeExpData_1"] = Ints({many, 1, 2, 3, 4});
  Binary["BinaryEquipGradeExpData_2"] = Ints({-5, 1, 2, 3, 4});
  Binary["BinaryEquipGradeExpData_3"] = "\1\0";
  Binary["BinarySkillGradeExpData_1"] = Ints({3, 2, 1, 2, 5, 6, 2, 1, 2, 5, 7, 3, 1, 3, 5, 8});
  Binary["BinaryProductData_1"] = "";
  EXPECT_EQ(bank.GetEquipGradeExpDataList(1).size(), 1u);
  EXPECT_THAT(bank.GetEquipGradeExpDataList(2), IsEmpty());
  EXPECT_THAT(bank.GetEquipGradeExpDataList(3), IsEmpty());
  EXPECT_EQ(bank.GetSkillGradeExpDataDB(1).size(), 1u);
  EXPECT_EQ(bank.GetSkillGradeExpDataDB(1).Find(2)->ResourceNum1, 6);
  EXPECT_EQ(bank.GetProductData(1), nullptr);
  EXPECT_THAT(Lines, Each(HasSubstr(", Error : ")));
  EXPECT_EQ(Lines.size(), 4u);

  // The numbers are the count of rows, and the fields BuildingGrade, EquipID and GradeExpID. The next field, Icon,
  // claims to be a text of 4 GB, but the file ends there. So Icon gets its default.
  Lines.clear();
  Binary["BinaryRoleGradeExpData_1"] = Ints({1, 9, 8, 7}) + "\xFF\xFF\xFF\xFF\x0F";
  const RoleGradeExpData row = bank.GetRoleGradeExpDataList(1).at(0);
  EXPECT_EQ(row.BuildingGrade, 9);
  EXPECT_EQ(row.GradeExpID, 7);
  EXPECT_EQ(row.Icon, "");
  EXPECT_EQ(Lines.front(), "ReadBinaryData ERROR : RoleGradeExpData, field = Icon, the data ends before it");
  EXPECT_EQ(Lines.size(), 7u);
}

TEST_F(BankTest, WritesBinaryFilesWithTheSameRows) {
  Load({{"ProductData", R"(<Data ID="30001" Name="船" Money="7"/><Data ID="29999" Money="8"/>
                           <Data ID="30002" Money="?"/><Data ID="2" Money="9"/>)"},
        {"TribeData", R"(<Data ID="0" Money="1"/><Data ID="11" Money="2"/><Data ID="11" Money="3"/>)"},
        {"DialogData", R"(<Data DialogID="5" Words="a"/><Data DialogID="6"/><Data DialogID="5" Words="b"/>)"},
        {"BuildingGradeGrowthData", R"(<Data ID="91" CurGrade="2" HP="1.5"/><Data ID="91" CurGrade="3"/>)"}});
  LocalDataManager::Instance().LoadData(true);
  EXPECT_THAT(Lines, testing::Contains("WriteBinaryData Error = LocalData::ProductData, vPropertyInfo = Money"));

  for (const std::string& name : Resources::List("Bundles/BinDB")) {
    Binary[name] = *Resources::Bytes("Bundles/BinDB/" + name);
  }
  LocalData bank;
  EXPECT_EQ(bank.GetProductData(30001)->Name, "船");
  EXPECT_EQ(bank.GetProductData(30001)->Money, 7);
  EXPECT_EQ(bank.GetProductData(2), nullptr);
  EXPECT_EQ(Binary["BinaryProductData"].substr(0, 8), Ints({2, 29999}));
  EXPECT_EQ(bank.GetTribeData(0)->Money, 1);
  EXPECT_EQ(bank.GetTribeData(11)->Money, 2);
  EXPECT_EQ(bank.GetTribeData(11)->Grade, 1);
  EXPECT_EQ(bank.GetDialogDataList(5).at(1).Words, "b");
  EXPECT_EQ(bank.GetBuildingGradeGrowthDataDB(91).Find(2)->HP, 1.5f);
}

}  // namespace
