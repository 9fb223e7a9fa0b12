#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <unistd.h>

#include <chrono>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <thread>

#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/social/MailInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/records/RecordWire.h"
#include "platform/base/Text.h"
#include "platform/storage/Resources.h"
#include "sandbox/LoginServer.h"
#include "sandbox/WorldFile.h"
#include "sandbox/world/Activities.h"
#include "sandbox/world/Battles.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Neighbours.h"
#include "sandbox/world/OldFiles.h"
#include "sandbox/world/Persistent.h"
#include "sandbox/world/Replays.h"
#include "sandbox/world/Saved.h"
#include "sandbox/world/Tribes.h"
#include "tests/platform/TemporaryFolder.h"
#include "tests/sandbox/SandboxWorldTest.h"

namespace {

constexpr double Hour = 3600, Day = 24 * Hour;

// A world with two players, their neighbours, a hunt and the world boss.
class SavedWorld : public SandboxWorldTest {
 protected:
  SavedWorld() : SandboxWorldTest(noon) {
    RunningWorldBoss();
    anna = FoundTribe(1, "grownAnna")->ID;
    FoundTribe(2, "youngBen");
    BeginHunt(Anna());
    OpenFollowingMissions(Anna());  // creates missions as the server does when Anna's client sends its first request
    for (TribeInst* tribe : TribeInfo::All()) tribe->IsOnline = false;
  }
  ~SavedWorld() override { Resources::SetFolders({"content"}); }

  static TribeInst& Anna() { return *TribeInfo::GetInst(anna); }
  static QoNetwork::QoBuffer SaveWorld() {
    QoNetwork::QoBuffer file;
    WriteWorld(file);
    return file;
  }
  static void Read(QoNetwork::QoBuffer file) {
    ClearWorld();
    ASSERT_TRUE(ReadWorld(file));
  }
  static bool Loads(WorldFile&& file) {
    ClearWorld();
    return file.Load();
  }

  static inline int anna = 0;
  static inline const DateTime noon = *DateTime::FromOA(46'000.5);
};

// Returns the packets that describe each tribe and the world boss to clients. After a world was saved and loaded again,
// they must be the same as before.
std::map<std::string, std::vector<std::uint8_t>> PacketsOfTribes() {
  std::map<std::string, std::vector<std::uint8_t>> packets;
  const auto add = [&packets](const std::string& name, auto& record) {
    QoNwkPacket packet(QoNwkPacket::NPT_MESSAGE);
    RecordWriter(packet).Write(record);
    packets[name].assign(packet.GetData().begin(), packet.GetData().end());
  };
  for (TribeInst* tribe : Ranking(TribeRankType::PK)) {
    tribe->TotalDatas = true;  // so that the packet contains all data of the tribe, not only buildings and avatars
    add(tribe->Name, *tribe);
  }
  add("boss", *RunningWorldBoss());
  return packets;
}

TEST_F(SavedWorld, LooksTheSameToClientsAfterLoading) {
  const QoNetwork::QoBuffer file = SaveWorld();
  Clock::Advance(8 * Hour);
  const auto packets = PacketsOfTribes();
  Read(file);
  const auto packets_after_loading = PacketsOfTribes();
  ASSERT_EQ(packets_after_loading.size(), packets.size());
  for (const auto& [name, record] : packets) {
    const auto difference = std::ranges::mismatch(record, packets_after_loading.at(name)).in1;
    EXPECT_TRUE(packets_after_loading.at(name) == record)
        << name << " from byte " << difference - record.begin() << " on";
  }
  Clock::Set(noon);
  Read(file);
  // Compares the whole files, because clients do not get all saved values.
  EXPECT_TRUE(std::ranges::equal(SaveWorld().GetData(), file.GetData()));
}

// A new tribe gets a mission for each of its first seven days. Each of these missions begins at midnight. In worlds
// that were saved by older versions of the game, they began at another time: the first mission an hour before the tribe
// was founded, and the next ones at intervals of a day. Loading such a world corrects the times.
TEST_F(SavedWorld, MovesTheFirstSevenDaysOfOldTribesToMidnightWithoutShorteningThem) {
  const double birth = Anna().CreateTimeOA, midnight = std::floor(birth);
  for (int day = 0; day < 7; ++day) {
    MissionInst& goals = *Anna().FindMissionInstByProtoID(8110 + 10 * day);
    goals.CreateTimeOA = birth - 1.0 / 24 + day;
    goals.ExpireTimeOA = goals.CreateTimeOA + 1;
  }
  Read(SaveWorld());
  for (int day = 0; day < 7; ++day) {
    const MissionInst& goals = *Anna().FindMissionInstByProtoID(8110 + 10 * day);
    EXPECT_EQ(goals.CreateTimeOA, midnight + day);
    EXPECT_GE(goals.ExpireTimeOA, birth - 1.0 / 24 + day + 1);
  }
}

// Returns the names of the public fields that a line of a header file declares. Returns nothing if it declares none.
// The next test uses this to find fields that are not listed in Saved.cpp. Names of public fields begin with a capital
// letter.
std::vector<std::string> FieldsIn(std::string line) {
  // Finds the parts of the line that are removed first: template arguments such as "<int>", comments, initial values
  // such as " = 5", and initial values in braces such as "{1, 2}". The expression lists them in this order.
  static const std::regex ignored_parts("<[^=/]*>|//.*| = [^;]*?(?=;|, [A-Z])|\\{[^}]*\\}");
  // A declaration: two spaces, the type, and one or more names.
  static const std::regex declaration("  (?!static|using|friend|struct|class)[\\w:]+(( [A-Z]\\w*,?)+); *"),
      name("\\w+");
  line = std::regex_replace(line, ignored_parts, "");
  std::smatch names;
  if (!std::regex_match(line, names, declaration)) return {};
  const std::string found = names[1];
  return {std::sregex_token_iterator(found.begin(), found.end(), name), {}};
}

// Each public field of a saved record must be in one of the lists SAVE and DO_NOT_SAVE, so that nobody forgets to save
// a new one.
TEST(SavedFields, AreListedInSavedCpp) {
  const std::string lists = ReadFile("sandbox/world/Saved.cpp").value();
  const std::regex list("\n(SAVE|DO_NOT_SAVE)\\((\\w+)([^)]*)"), record("class (\\w+) : public RecordOf<.*");
  std::map<std::string, std::string> fields;
  for (std::sregex_iterator each(lists.begin(), lists.end(), list), end; each != end; ++each)
    fields[each->str(2)] += each->str(3) + ",";
  for (const auto& entry : std::filesystem::recursive_directory_iterator("src/model")) {
    std::ifstream file(entry.path());
    std::smatch name;
    for (std::string line, kind; std::getline(file, line);) {
      if (std::regex_match(line, name, record)) kind = name[1];
      if (!fields.contains(kind)) continue;
      for (const std::string& field : FieldsIn(line)) {
        EXPECT_TRUE(std::regex_search(fields[kind], std::regex("\\b" + field + "\\b")))
            << kind << "::" << field << " needs a place in one of the lists in sandbox/world/Saved.cpp";
      }
    }
  }
}

// In version 1 of the file format, a record consists of its size in bytes and the values of its fields, without their
// names. The file in this test contains two records: a tribe with only its first six fields, and a mail to this tribe.
TEST_F(SavedWorld, ReadsFilesOfVersion1) {
  constexpr int Kinds = 21, Tribes = 0, Mails = 16, None = 0, LastID = 7, ID = 5, ComputerAccount = 1'000'000;
  std::map<int, QoNetwork::QoBuffer> rows;
  rows[Tribes].Write(ID, Anna().ProtoID, ID, None, None, ComputerAccount);
  rows[Mails].Write(ID, None, ID, None, None, -1, "海岛信使", "old", "words", noon.ToOA(), None, None);
  // The rewards in the mail: a list of two products with the ids 30 and 31, and a list of their counts, 5 and 6. Each
  // list begins with its length, 2.
  rows[Mails].Write(2, 30, 31, 2, 5, 6);
  QoNetwork::QoBuffer file;
  file.Write(noon.ToOA());
  for (int kind = 0; kind < Kinds; ++kind) {
    file.Write(LastID, rows.contains(kind) ? 1 : None);
    if (rows.contains(kind))
      file.Write(rows[kind].GetAllDataSize() + 4);  // the size of the record, with these four bytes
    file.WriteData(rows[kind].GetData());
  }
  // Two lists follow, which begin with their lengths. The list of the tribes' victories and defeats is empty. The other
  // list has two variables of the sandbox. The value of each variable is a list with the id of one tribe.
  file.Write(None, 2);
  for (const char* list : {"Neighbours", "Tribes"}) file.Write(list, /*size_in_bytes=*/8, /*tribes=*/1, ID);
  Read(ConvertFromVersion1(file).value());
  ASSERT_TRUE(MailInfo::GetInst(ID));
  EXPECT_EQ(MailInfo::GetInst(ID)->Title, "old");
  EXPECT_EQ(MailInfo::GetInst(ID)->RewardNums, (std::vector{5, 6}));
}

TEST_F(SavedWorld, NeverUsesAnIdTwice) {
  MailInst& old = SendMail(Anna(), "old", "", {});
  const int id = old.ID;
  old.ReadMail(true);
  Read(SaveWorld());
  EXPECT_GT(SendMail(Anna(), "new", "", {}).ID, id);
}

// A replay also needs the actions of avatars that have left the formation since the battle.
TEST_F(SavedWorld, KeepsTheActionsForReplays) {
  CombatErrorEnum error;
  CombatInst* battle = BeginBattle(CombatType::PK, Anna(), Neighbours().front()->ID, 0, error);
  ASSERT_TRUE(battle) << error.Name();
  const AvatarInst& warrior = *FightersOf(Anna()).back();
  ActionInst& action = *Create<ActionInst>();
  action.TribeInstID = anna;
  action.ActionTypeValue = ActionType::Movement;
  action.ActionTime = 12.5f;
  action.ActionInstID = warrior.ID;
  SaveAction(*battle, action);
  const int id = battle->ID, kind = warrior.ProtoID;
  FinishBattle(*battle, 60, 3, 0);
  for (PositionInst* seat : Anna().GetGroupPositions(Anna().CurFormationID, AvatarType::None)) seat->AvatarInstID = 0;
  Read(SaveWorld());
  CopyForReplay(*CombatInfo::GetInst(id), anna);
  const std::vector<ActionInst*> actions = ActionsForReplay(*CombatInfo::GetInst(id));
  ASSERT_EQ(actions.size(), 1u);
  EXPECT_EQ(actions.front()->ActionTime, 12.5f);
  const AvatarInst* actor = AvatarInfo::GetInst(actions.front()->ActionInstID);
  ASSERT_TRUE(actor);
  EXPECT_EQ(actor->ProtoID, kind);
  EXPECT_NE(actor->TribeInstID, anna);
}

// Removes the market from the tables, and then adds it again.
TEST_F(SavedWorld, AdaptsToChangedTables) {
  constexpr int Market = CommonManager::EliteMarketProtoID;
  const auto markets = [] { return Anna().FindBuildingInstsByProtoID(Market).size(); };
  const std::size_t buildings = Anna().BuildingInstList().size();
  const TemporaryFolder folder;
  const std::string name = "Bundles/XmlDB/LocalBuildingData.xml";
  folder.Write(name, ReplaceAll(ReadFile("content/" + name).value(), FormatText("ID=\"{0}\"", Market), "ID=\"99118\""));
  Resources::SetFolders({folder.Path(), "content"});
  LocalDataManager::Instance().LoadData();
  Read(SaveWorld());
  EXPECT_EQ(markets(), 0u);
  Resources::SetFolders({"content"});
  LocalDataManager::Instance().LoadData();
  Read(SaveWorld());
  EXPECT_EQ(markets(), 1u);
  EXPECT_EQ(Anna().BuildingInstList().size(), buildings);
}

// If the tables have changed since the world was saved, a tribe may already have enough experience for its next grade.
// Loading the world then raises the grade.
TEST_F(SavedWorld, RaisesTheGradeIfItNeedsLessExperienceNow) {
  const int grade = Anna().Grade;
  Anna().Exp = Anna().NextGradeExpData()->NeedExp + 10;
  Read(SaveWorld());
  EXPECT_EQ(Anna().Grade, grade + 1);
  EXPECT_LT(Anna().Exp, 20);
}

// The last round was still running when the player left the game.
TEST_F(SavedWorld, BeginsANewRoundOfTheWorldBossTheNextDay) {
  RunningWorldBoss()->CreateNewPlayer(anna, true)->Score = 10;
  Clock::Advance(Day);
  RunningWorldBoss();
  EXPECT_EQ(RunningWorldBoss()->MyState(), ActivityState::Started);
}

// The player attacks the world boss, and comes back after eleven days. He attacks the boss in a new round, and restarts
// the game. When the world is loaded, the old round is left out, because it has ended more than ten days ago. The new
// round must still be running.
TEST_F(SavedWorld, KeepsTheRoundOfTheWorldBossAfterALongAbsence) {
  RunningWorldBoss()->CreateNewPlayer(anna, true)->Score = 10;
  Clock::Advance(11 * Day);
  Read(SaveWorld());
  const int round = RunningWorldBoss()->ID;
  RunningWorldBoss()->CreateNewPlayer(anna, true)->Score = 10;
  Read(SaveWorld());
  EXPECT_EQ(RunningWorldBoss()->ID, round);
  EXPECT_EQ(RunningWorldBoss()->MyState(), ActivityState::Started);
}

// The computer's clock was a year ahead while the player was in the game, and is right again.
TEST_F(SavedWorld, CorrectsDatesAfterAClockThatWasAhead) {
  static Persistent<double> saved_date("ComesBack");
  const double end_of_card = Anna().DiamondCardExpireTimeOA;
  const std::size_t mails = Anna().MailInstList().size();
  const auto count_finished_goals = [] {
    return std::ranges::count(Anna().MissionInstList(), MissionStep::Finished, &MissionInst::CurStepValue);
  };
  const auto reached = count_finished_goals();
  const QoNetwork::QoBuffer evening_before = SaveWorld();
  Clock::Advance(365 * Day);
  Read(evening_before);
  EXPECT_GT(count_finished_goals(), reached);
  for (BuildingInst* each : Anna().BuildingInstList()) each->StartWorkTimeOA = CommonManager::CurDateTimeOA();
  *saved_date = CommonManager::SecondsFromNow(3 * Hour);
  const QoNetwork::QoBuffer file = SaveWorld();
  Clock::Set(noon);
  Read(file);
  EXPECT_EQ(Anna().DiamondCardExpireTimeOA, end_of_card);
  EXPECT_EQ(Anna().MailInstList().size(), mails);
  EXPECT_EQ(count_finished_goals(), reached);
  EXPECT_NEAR(*saved_date, CommonManager::SecondsFromNow(3 * Hour), 0.001);
  for (const BuildingInst* each : Anna().BuildingInstList()) EXPECT_EQ(each->StartWorkTime(), noon);
}

// The computer's clock was eleven days behind while the player was in the game, and is right again.
TEST_F(SavedWorld, KeepsDatesAfterAClockThatWasBehind) {
  Anna().AddDiamondCard(30);
  const double card = Anna().DiamondCardExpireTimeOA;
  const std::size_t mails = Anna().MailInstList().size();
  const QoNetwork::QoBuffer evening_before = SaveWorld();
  Clock::Advance(-11 * Day);
  Read(evening_before);
  SendMail(Anna(), "new", "", {});
  const QoNetwork::QoBuffer evening_behind = SaveWorld();
  Clock::Set(noon);
  Clock::Advance(Day);
  Read(evening_behind);
  EXPECT_EQ(Anna().MailInstList().size(), mails + 1);
  EXPECT_EQ(Anna().DiamondCardExpireTimeOA, card);
  for (const ActivityInst* contest : Anna().ActivityInstList())
    EXPECT_NEAR(contest->StartTimeOA, noon.ToOA(), 0.001) << contest->ProtoID;
  for (const BuildingInst* each : Anna().BuildingInstList())
    EXPECT_NEAR(each->StartWorkTimeOA, noon.ToOA(), 0.001) << each->ProtoID;
}

// The test writes several files that cannot be read, each for a different reason. The program has to rename such a
// file, tell the player the new name, and begin a new world.
TEST_F(SavedWorld, RenamesFilesThatItCannotRead) {
  const TemporaryFolder folder;
  const std::string path = folder.Path("world");
  EXPECT_FALSE(WorldFile(path).Load());
  WorldFile(path).SaveAndWait();
  EXPECT_TRUE(Loads(WorldFile(path)));

  const std::string good = folder.Read("world");
  std::string damaged = good, newer = good;
  damaged[5000] ^= 1;
  newer[4] = 100;
  std::string nonsense = good;  // its data is invalid, but its checksum is right
  constexpr std::size_t CountOfKinds = 28;
  nonsense[CountOfKinds + 3] = 0x7F;
  std::uint64_t sum = 0xCBF29CE484222325;
  for (const char each : nonsense.substr(16)) sum = (sum ^ static_cast<std::uint8_t>(each)) * 0x100000001B3;
  std::memcpy(&nonsense[8], &sum, sizeof sum);
  const std::pair<std::string, std::string> cases[] = {{damaged, "world.damaged1"},
                                                       {good.substr(0, 5000), "world.damaged2"},
                                                       {"", "world.damaged3"},
                                                       {nonsense, "world.damaged4"},
                                                       {newer, "world.newer1"}};
  for (const auto& [content, name] : cases) {
    folder.Write("world", content);
    {
      WorldFile file(path);
      ClearWorld();
      EXPECT_FALSE(file.Load());
      CreateComputerTribes();  // begins a new world
      EXPECT_NE(file.InfoForPlayer().find(folder.Path(name)), std::string::npos) << file.InfoForPlayer();
      file.SaveAndWait();
    }
    EXPECT_EQ(folder.Read(name), content);
    EXPECT_TRUE(Loads(WorldFile(path)));
  }

  // An older version of the program renames the files that this version has saved. If this version finds such a renamed
  // file, it informs the player.
  const auto mentions_newer_file = [&path] {
    return WorldFile(path).InfoForPlayer().find("world.newer1") != std::string::npos;
  };
  EXPECT_FALSE(mentions_newer_file());
  folder.Write("world.newer1", good);
  EXPECT_TRUE(mentions_newer_file());
}

TEST_F(SavedWorld, RenamesFilesWithAValueOfAnotherType) {
  const TemporaryFolder folder;
  const std::string path = folder.Path("world");
  {
    const Persistent<int> number("Number", 5);
    WorldFile(path).SaveAndWait();
  }
  const std::string saved = folder.Read("world");
  WorldFile file(path);
  ClearWorld();
  EXPECT_TRUE(file.Load());
  // This variable has the same size as the saved int, and is created after the file was loaded.
  const Persistent<float> number("Number", 3);
  EXPECT_EQ(*number, 3);
  file.SaveAndWait();
  EXPECT_EQ(folder.Read("world.damaged1"), saved);
  EXPECT_NE(file.InfoForPlayer().find(folder.Path("world.damaged1")), std::string::npos);
  EXPECT_NE(folder.Read("world"), saved);
}

// Returns the names of everything that a saved world contains. Examples:
//
//   TribeInst                                    a kind of records
//   TribeInst.Grade:int32                        a field of these records, with its type
//   Accounts:[text struct]                       a variable of the sandbox: a list of pairs of a text and a struct
//   Accounts:[text struct].PasswordHash:text     a field of this struct
std::set<std::string> NamesIn(QoNetwork::QoBuffer world) {
  // Finds labels of fields, such as "Grade:int32". The file stores texts with two bytes for each character. The second
  // byte is 0 for all characters of these labels.
  static const std::regex label("(?:\\w\\x00)+:\\x00(?:[\\w ?\\[\\]]\\x00)+");
  // A saved world consists of dates, the records of each kind, the results of battles, and the values of variables. The
  // results of battles contain no names. They are only read to get to the values behind them.
  std::map<std::string, QoNetwork::QoBuffer> parts, values;
  std::map<int, std::array<int, 4>> battles;
  EXPECT_TRUE(SavedDates::Read(world) && ReadSaved(world, parts) && ReadSaved(world, battles) &&
              ReadSaved(world, values));
  parts.merge(values);
  std::set<std::string> names;
  for (const auto& [part, content] : parts) {
    names.insert(part);
    const std::string bytes(content.GetData().begin(), content.GetData().end());
    for (std::sregex_iterator each(bytes.begin(), bytes.end(), label), end; each != end; ++each) {
      std::string name = each->str();
      std::erase(name, '\0');  // leaves one byte for each character
      names.insert(part + "." + name);
    }
  }
  return names;
}

// The file contains a player and some computer tribes. If the test reports a name, this version would lose the value
// with that name in all saved worlds. Then let the program read the old name, too. If the value is not needed any more,
// replace the file by a new one.
TEST_F(SavedWorld, ReadsAllFieldsOfAnExistingFile) {
  const std::string saved = ReadFile("tests/sandbox/world-3").value();
  const TemporaryFolder folder;
  folder.Write("world", saved);
  Clock::Set(DateTime(2026, 3, 10, 13));
  ASSERT_TRUE(Loads(WorldFile(folder.Path("world"))));
  Inbox inbox;
  const LoginServer login(inbox);
  EXPECT_EQ(login.LastPlayer(), "grown1");
  const auto tribes = Ranking(TribeRankType::PK);
  const auto player = std::ranges::find(tribes, "grown1的部落", &TribeInst::Name);
  ASSERT_NE(player, tribes.end());
  const std::array goods{(*player)->Grade, (*player)->Diamond,
                         (*player)->GetRemainProductStorage(CommonManager::WoodsProductID)};
  EXPECT_EQ(goods, (std::array{12, 30'180, 201'000}));
  GiveNeighboursDefenders();  // the sandbox calls this whenever it has loaded a world
  for (const TribeInst* each : Neighbours()) {
    EXPECT_TRUE(std::ranges::any_of(each->GetGroupPositions(0, AvatarType::Warrior), &PositionInst::MyAvatarInst))
        << each->Name << " has no army";
  }

  constexpr std::size_t HeadSize = 16;
  QoNetwork::QoBuffer world;
  world.WriteData({reinterpret_cast<const std::uint8_t*>(saved.data()) + HeadSize, saved.size() - HeadSize});
  const std::set<std::string> names = NamesIn(SaveWorld());
  for (const std::string& name : NamesIn(world)) EXPECT_TRUE(names.contains(name)) << name;
}

TEST_F(SavedWorld, DamagedDataDoesNotCrash) {
  const QoNetwork::QoBuffer good = SaveWorld();
  Random dice(1);
  for (int file = 0; file < 60; ++file) {
    QoNetwork::QoBuffer damaged = good;
    for (int change = dice.Next(1, 8); change > 0; --change) {
      damaged.SetWriteOffset(dice.Next(0, good.GetAllDataSize()));
      damaged.Write(static_cast<std::uint8_t>(dice.Next(0, 256)));
    }
    ClearWorld();
    if (ReadWorld(damaged)) PacketsOfTribes();
  }
}

TEST_F(SavedWorld, IsInvalidWithoutOneOfItsTribes) {
  TribeInfo::RemoveInst(*Neighbours().back(), false);
  QoNetwork::QoBuffer file = SaveWorld();
  ClearWorld();
  Clock::Advance(-2 * Day);
  EXPECT_FALSE(ReadWorld(file));
  EXPECT_FALSE(SavedDates::WasClockSetBack()) << "the next world begins with the right time";
}

TEST_F(SavedWorld, IsSavedAgainAfterAFailureEvenIfNothingHasChanged) {
  const TemporaryFolder folder;
  const std::string obstacle = folder.Path("world.new");
  WorldFile file(folder.Path("world"));
  std::filesystem::create_directory(obstacle);
  file.SaveAndWait();
  EXPECT_TRUE(file.IsFailing());
  std::filesystem::remove(obstacle);
  file.SaveAndWait();
  EXPECT_FALSE(file.IsFailing());
  EXPECT_TRUE(std::filesystem::exists(folder.Path("world")));
}

// Before the game ends, it saves the world for the last time. Until that is done, its lock file contains a byte. If the
// player starts the game again meanwhile, the new program has to wait, even if the disk is slow.
TEST_F(SavedWorld, WaitsUntilThePreviousProgramHasSaved) {
  const TemporaryFolder folder;
  const int lock = ::open(folder.Path("world.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  ASSERT_EQ(::flock(lock, LOCK_EX) + ::ftruncate(lock, 1), 0);
  std::thread last_save([lock] {
    std::this_thread::sleep_for(std::chrono::milliseconds(2500));
    ::close(lock);
  });
  WorldFile(folder.Path("world")).SaveAndWait();
  last_save.join();
  EXPECT_TRUE(std::filesystem::exists(folder.Path("world")));
}

TEST_F(SavedWorld, IsSavedByOneProgramOnly) {
  const TemporaryFolder folder;
  WorldFile first(folder.Path("world"));
  first.SaveAndWait();
  const std::string saved = folder.Read("world");
  WorldFile second(folder.Path("world"));
  ClearWorld();
  EXPECT_TRUE(second.Load());
  SendMail(Anna(), "new", "", {});
  second.SaveAndWait();
  EXPECT_EQ(folder.Read("world"), saved);
}

}  // namespace
