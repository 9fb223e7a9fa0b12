#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <span>

#include "app/panels/UIManager.h"
#include "model/avatars/AvatarInst.h"
#include "model/avatars/EquipInst.h"
#include "model/buildings/BuildingInst.h"
#include "model/buildings/QueueInst.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/missions/TemplateInst.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordWire.h"
#include "tests/whole/Deeds.h"
#include "tests/whole/Everywhere.h"

// Whatever a player does: where the server does not agree, he is told, and his tribe is what the server holds.

namespace {

// What a tribe has, as it goes over the wire, by kind and id.
using Records = std::map<std::string, std::vector<std::uint8_t>>;

template <class Record>
void Write(Records& records, Record& record) {
  QoNwkPacket packet(QoNwkPacket::NPT_MESSAGE);
  RecordWriter(packet).Write(record);
  const auto bytes = packet.GetData();
  records[FormatText("{0} {1}", std::string(Record::MyKind.Name()), record.ID)].assign(bytes.begin(), bytes.end());
}

template <class... Kinds>
void WriteChildren(Records& records, TribeInst& tribe) {
  (tribe.ForEachChild<Kinds>([&records](Kinds& each) { Write(records, each); }), ...);
}

// Leaves no records behind, so that the tribe's own is without its children.
Records TakeRecords() {
  const Held<TribeInst> tribe = AccountInfo::MyTribe();
  tribe->ForEachChild<TaskInst>([](TaskInst& task) { task.GetFinishCountToday(true); });  // each begins its day anew
  tribe->GetOrderFinishCountToday();
  tribe->ForEachChild<MailInst>([](MailInst& mail) { mail.State = 0; });  // the client's own note of what was read
  std::ranges::sort(tribe->HorseIDs);
  tribe->TotalDatas = true;
  Records records;
  WriteChildren<BuildingInst, StorageInst, QueueInst, AvatarInst, EquipInst, PositionInst, CombatInst, TaskInst,
                BoxInst, MissionInst, OrderInst, IslandInst, FriendInst, FansInst, ActivityInst, MailInst,
                TemplateInst>(records, *tribe);
  CommonManager::ClearAllInsts();
  Write(records, *tribe);
  return records;
}

// A date that is no more than seconds from the other's, with that byte in it: it was reckoned from a time left.
bool IsNearlySameDate(std::span<const std::uint8_t> mine, std::span<const std::uint8_t> theirs, std::size_t byte) {
  constexpr double FirstYear = 40'000, LastYear = 60'000, Seconds = 10.0 / 86'400;
  for (std::size_t begin = byte - std::min(byte, sizeof(double) - 1); begin <= byte; ++begin) {
    double dates[2];
    if (begin + sizeof(double) > mine.size()) break;
    std::memcpy(&dates[0], &mine[begin], sizeof(double));
    std::memcpy(&dates[1], &theirs[begin], sizeof(double));
    if (dates[0] > FirstYear && dates[0] < LastYear && std::abs(dates[0] - dates[1]) < Seconds) return true;
  }
  return false;
}

// How two writings of a record differ, but for what runs on by itself: the later one has it at another time.
std::string Difference(std::span<const std::uint8_t> mine, std::span<const std::uint8_t> theirs,
                       std::span<const std::uint8_t> later) {
  if (mine.size() != theirs.size()) return FormatText("{0} bytes, not {1}", mine.size(), theirs.size());
  for (std::size_t i = 0; i < mine.size(); ++i) {
    if (mine[i] == theirs[i] || IsNearlySameDate(mine, theirs, i)) continue;
    const std::size_t begin = i - std::min(i, sizeof(float) - 1);
    const std::size_t count = std::min(i + sizeof(float), mine.size()) - begin;
    if (!std::ranges::equal(theirs.subspan(begin, count), later.subspan(begin, count))) continue;
    return FormatText("at byte {0} it is {1}, not {2}", i, int{mine[i]}, int{theirs[i]});
  }
  return "";
}

class Doing : public Everywhere, public Listener {
 protected:
  // The answer says what stood in the way; see Hand.
  std::string Take(const Deed& deed, const std::string& step) {
    if (step.starts_with("game ")) {
      sandbox.Tell(step);
    } else if (step.starts_with("type ")) {
      const std::vector<std::string_view> words = Split(step, ' ');
      return Hand::Type(words.at(1), words.at(2));
    } else if (step == "open") {
      deed.Open();
    } else {
      return Hand::Click(step);
    }
    return "";
  }
  void Settle() {
    AwaitReplies();
    Run(0.5f);
  }
  static bool IsTold() { return !Engine::Root().AllBelow<WarningDlg>().empty(); }
  static void ForgetWarnings() {
    for (const WarningDlg* each : Engine::Root().AllBelow<WarningDlg>()) each->Object().DestroyNow();
  }

  // Ends the game, as the server's records take the place of the client's.
  void ExpectServersTribe() {
    QoNwkPacket answer = FetchTribe();
    Engine::Shutdown();
    const Records mine = TakeRecords();
    const auto read_theirs = [&answer](double seconds_later) {
      answer.SetReadOffset(answer.GetDataPos());
      Requests::HandleReply(Requests::Server::Game, answer, nullptr);
      CommonManager::SetCurDateTimeOA(CommonManager::SecondsFromNow(seconds_later));
      return TakeRecords();
    };
    Records theirs = read_theirs(0), later = read_theirs(1000.7);
    for (const auto& [name, record] : mine) {
      if (!theirs.contains(name)) {
        ADD_FAILURE() << "only the client has " << name;
      } else if (const std::string difference = Difference(record, theirs[name], later[name]); !difference.empty()) {
        ADD_FAILURE() << name << ": " << difference;
      }
    }
    for (const auto& [name, record] : theirs) EXPECT_TRUE(mine.contains(name)) << "only the server has " << name;
  }
  QoNwkPacket FetchTribe() {
    const NetProtocol request = NetProtocol::EVENT_MGS_GET_TRIBE_BY_TRIBEID;
    std::optional<QoNwkPacket> answer;
    TribeMessages::SubmitGetTribeByID(Tribe().ID, true);
    while (!answer) {
      Requests::GameLink.Dispatch({[&](QoNwkPacket& packet) {
                                     if (packet.GetPacketID() == static_cast<std::uint32_t>(request)) {
                                       answer = std::move(packet);
                                     } else {
                                       Requests::HandlePacket(Requests::Server::Game, packet);
                                     }
                                   },
                                   Requests::HandleLostRequest});
    }
    return std::move(*answer);
  }
};

class Deeds : public Doing, public testing::WithParamInterface<Deed> {
 protected:
  ~Deeds() override { Requests::Patience = 30; }

  const std::string& LastStep() const { return GetParam().Steps.back(); }
  void TakeSoon(const std::string& step) {
    std::string problem;
    Await([&] { return (problem = Take(GetParam(), step)).empty(); });
    EXPECT_EQ(problem, "");
  }
  void GetReady() {
    Enter(GetParam().Tribe);
    GetParam().Open();
    Settle();
    for (const std::string& step : std::span(GetParam().Steps).first(GetParam().Steps.size() - 1)) {
      if (HasFatalFailure()) return;
      TakeSoon(step);
      Settle();
    }
    ForgetWarnings();
    Listen(Requests::OnRequestFailed, [this](NetProtocol id, const Requests::Failure& failure) {
      if (id == GetParam().Request) m_failures.push_back(failure);
    });
  }
  void ExpectToldAndPutRight() {
    Await([this] { return !m_failures.empty(); });
    Frame();
    EXPECT_TRUE(IsTold());
    sandbox.Tell("game good");
    Await([] { return !RecordReader::IsCorrecting; });
    Settle();
    Snap(std::string(GetParam().Request.Name()));
    ExpectServersTribe();
    Logged();  // the refusal
  }

  std::vector<Requests::Failure> m_failures;
};

TEST_P(Deeds, RefusedAfterADoubleTap) {
  ASSERT_NO_FATAL_FAILURE(GetReady());
  sandbox.Tell(FormatText("game refuse {0}", GetParam().Request.Name()));
  TakeSoon(LastStep());
  Hand::Click(LastStep());
  ExpectToldAndPutRight();
  const bool is_booked = !m_failures.empty() && m_failures.front().IsBooked;
  EXPECT_TRUE(is_booked || m_failures.size() == 1) << "the server counts it twice";
}

TEST_P(Deeds, Unanswered) {
  ASSERT_NO_FATAL_FAILURE(GetReady());
  sandbox.Tell(FormatText("game lose {0}", GetParam().Request.Name()));
  Requests::Patience = 0.5;
  TakeSoon(LastStep());
  ExpectToldAndPutRight();
}

constexpr auto name_of_request = [](const auto& each) {
  return std::string(each.param.Request.Name().substr(std::string_view("EVENT_MGS_").size()));
};
INSTANTIATE_TEST_SUITE_P(OnTheStrip, Deeds, testing::ValuesIn(DeedsOnTheStrip()), name_of_request);
INSTANTIATE_TEST_SUITE_P(OnPanels, Deeds, testing::ValuesIn(DeedsOnPanels()), name_of_request);

TEST_F(Doing, OnAVisitEachTapSaysWhyAndNothingOfOnesOwnChanges) {
  GoTo(Whereabouts::Visit, "");
  int taps = 0;
  for (const Deed& deed : DeedsOnPanels()) {
    if (deed.Tribe != "grown") continue;
    SCOPED_TRACE(deed.Request.Name());
    sandbox.Tell(FormatText("game refuse {0}", deed.Request.Name()));  // what one may ask for from here
    UIManager::ClearUIs();
    deed.Open();
    Settle();
    const bool is_done = std::ranges::all_of(deed.Steps, [&](const std::string& step) {
      ForgetWarnings();
      const bool is_taken = Take(deed, step).empty();
      Settle();
      return is_taken;
    });
    if (!is_done) continue;
    ++taps;
    EXPECT_TRUE(IsTold());
  }
  std::printf("%d taps\n", taps);
  sandbox.Tell("game good");
  Settle();
  ExpectServersTribe();
  Logged();
}

// Requests of the game server that need no row.
constexpr std::string_view Others[] = {
    // Questions
    "GET_ACTIVITY_LIST_BY_TYPE", "GET_LAST_ACTIVITYINST", "GET_ACTIVITY_INST", "GET_FRIENDS_ACTIVITYS",
    "GET_LAST_PLAYERINST", "GET_ROLEINST_BY_INSTID", "GET_COMBATINST", "GET_COMBAT_RELAY_DATAS", "GET_RANDOM_PK_TRIBES",
    "CHECK_TRIBE_PK_VALIBLE", "GET_TRIBEINST_IDLISTBYRANK", "GET_TRIBEINST_CURRANKBYSTAR", "GET_BUILDINGINST_BY_INSTID",
    "GET_MAIL_LIST", "SEARCH_TRIBEINSTS_BY_NAME", "GET_WORLD_SHARE_INST", "GET_AD_COUNT4", "REFRESH_TRIBE_POWER",
    "GET_TASKINST", "REFRESH_TRIBEINST_TASKBATTLES", "GET_ISLANDSINST_BYTRIBEINST", "SYNC_DATETIME",
    "GET_TRIBE_BY_TRIBEID", "GET_TRIBEINST_INTEGRATED",
    // Sent without the player, or on his way in and out
    "AVATARINST_CANCEL_UPGRADING", "AVATARINST_CANCEL_EVOLUTING", "CREATE_ACTIONINST", "REDUCE_COMBAT_POINT",
    "DO_CHECK_COMBAT_INFO", "CHANGE_BUILDINGMAKEUP", "CHANGE_BUILDINGINSTSTATE", "CHANGE_BUILDINGINST_PRODUCTID",
    "TRY_BUILDINGINST_PRODUCEWITHMINE", "SYNC_SNS_TIME", "ADD_MISSIONINST_FINISHCOUNT", "VALIDATE_LOGIN_TOKEN2",
    "CREATE_TRIBE2", "CLIENT_ON_PAUSE", "OFFLINE_CLIENTSEND_TO_GAMESERVEROFFLINE",
    // Deeds that the game does not offer yet
    "DO_AVATARINST_EVOLUTIONSKILL", "RECYCLE_STORAGE", "TASKINST_HELP_ME",
    // A moment after its tap, and taken back without a word
    "EXCHANGE_BUILDINGPOSITION",
    // Deeds with a long way to them
    "FINISH_ACTIVITY", "DO_PLAYER_ACTION", "CREATE_ROLEINST", "ADD_AVATARINST_POWER", "FINISH_COMBATINST",
    "RESET_PKRANK_CD", "FINISH_BUILDINGIMMEDIATELY", "FINISH_BUILDINGUPGRADING", "GATHER_THRONE_REWARDS",
    "GET_VIP_DAILY_REWARDS", "GET_AD_Reward", "BUY_POWER_BY_AD", "SEARCH_ISLANDINST_PKTRIBE", "CHANGE_MISSIONINSTSTEP"};

std::string TextOf(const std::filesystem::path& file) {
  std::ifstream stream(file);
  return {std::istreambuf_iterator(stream), {}};
}

TEST(DeedsTable, HasARowForWhateverAPlayerAsksFor) {
  const std::filesystem::path protocol = "src/net/protocol";
  std::string callers;
  for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
    if (entry.is_regular_file() && !entry.path().string().starts_with(protocol.string())) callers += TextOf(entry);
  }
  std::vector<Deed> deeds = DeedsOnPanels();
  std::ranges::copy(DeedsOnTheStrip(), std::back_inserter(deeds));

  int asked = 0;
  const std::regex submit(R"(::(Submit\w+)\([^{};]*\) \{[^}]*?Id::(EVENT_MGS_|VENT_MGS_)(\w+))");
  for (const auto& entry : std::filesystem::directory_iterator(protocol / "messages")) {
    const std::string text = TextOf(entry);
    for (std::sregex_iterator found(text.begin(), text.end(), submit), end; found != end; ++found) {
      if (callers.find("::" + found->str(1) + "(") == callers.npos) continue;
      ++asked;
      const std::string name = found->str(3);
      const bool has_row =
          std::ranges::any_of(deeds, [&](const Deed& deed) { return deed.Request.Name().ends_with(name); });
      EXPECT_NE(has_row, std::ranges::count(Others, name) > 0) << name;
    }
  }
  EXPECT_GT(asked, 100);
}

}  // namespace
