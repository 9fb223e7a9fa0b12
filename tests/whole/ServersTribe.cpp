#include "tests/whole/ServersTribe.h"

#include <gtest/gtest.h>

#include <cstring>
#include <map>
#include <span>

#include "data/rows/AvatarRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/avatars/Boss.h"
#include "model/avatars/EquipInst.h"
#include "model/base/CommonManager.h"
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
#include "net/protocol/Requests.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordWire.h"
#include "platform/base/Text.h"
#include "platform/scene/Engine.h"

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
  const RecordPtr<TribeInst> tribe = AccountInfo::MyTribe();
  tribe->ForEachChild<TaskInst>([](TaskInst& task) {
    task.GetFinishCountToday();  // begins its day anew
    task.GetResetCountToday();
    for (TaskState before = task.MyState(); task.CheckPortEventState() != before;) before = task.MyState();
  });
  tribe->ForEachChild<MissionInst>([](MissionInst& mission) {
    mission.GetFinishCount();  // of its children
    // That something is being built for it is the client's own note.
    if (mission.CurStepValue == MissionStep::WaitToAchieve) mission.CurStepValue = MissionStep::None;
  });
  tribe->ForEachChild<ActivityInst>([](ActivityInst& hunt) { hunt.CurPlayerInstID = 0; });  // the server's alone
  for (AvatarInst* boss : tribe->RecruitedAvatars(AvatarType::Boss)) Boss::AddRecoveredPower(*boss);
  // On a new day a count begins anew when somebody asks for it.
  for (const auto count :
       {&TribeInst::GetOrderFinishCountToday, &TribeInst::GetRemainBossTaskCountToday, &TribeInst::GetPKRankCountToday,
        &TribeInst::GetBuyPowerCountToday, &TribeInst::GetSendGiftCountToday, &TribeInst::GetGetGiftCountToday,
        &TribeInst::GetFreeSmallBombCountToday, &TribeInst::GetPaymentCountToday}) {
    std::invoke(count, *tribe);
  }
  tribe->ForEachChild<BuildingInst>([](BuildingInst& market) { market.GetRemainFreeRefreshMarketToday(); });
  // That it has been read is the client's own note, as long as a gift waits, or where the server would not hear of it.
  tribe->ForEachChild<MailInst>([](MailInst& mail) { mail.State = 0; });
  // The server counts its fights for islands and its help, and tells only with a whole tribe.
  tribe->SetIslandAttWinCount(0);
  tribe->SetIslandAttLoseCount(0);
  tribe->FinishHelpMeCountToday = 0;
  tribe->TotalDatas = true;
  Records records;
  WriteChildren<BuildingInst, StorageInst, QueueInst, AvatarInst, EquipInst, PositionInst, CombatInst, TaskInst,
                BoxInst, MissionInst, OrderInst, IslandInst, FriendInst, FansInst, ActivityInst, MailInst,
                TemplateInst>(records, *tribe);
  CommonManager::ClearAllInsts();
  Write(records, *tribe);
  return records;
}

// A date with that byte in it, which the other has nearly the same.
bool IsNearlySameDate(std::span<const std::uint8_t> mine, std::span<const std::uint8_t> theirs, std::size_t byte,
                      double seconds_apart) {
  constexpr double FirstYear = 40'000, LastYear = 60'000, Day = 86'400;
  for (std::size_t begin = byte - std::min(byte, sizeof(double) - 1); begin <= byte; ++begin) {
    double dates[2];
    if (begin + sizeof(double) > mine.size()) break;
    std::memcpy(&dates[0], &mine[begin], sizeof(double));
    std::memcpy(&dates[1], &theirs[begin], sizeof(double));
    if (dates[0] > FirstYear && dates[0] < LastYear && std::abs(dates[0] - dates[1]) * Day < seconds_apart) return true;
  }
  return false;
}

// How two writings of a record differ, but for what runs on by itself: the later one has it at another time.
std::string Difference(std::span<const std::uint8_t> mine, std::span<const std::uint8_t> theirs,
                       std::span<const std::uint8_t> later, double seconds_apart) {
  if (mine.size() != theirs.size()) return FormatText("{0} bytes, not {1}", mine.size(), theirs.size());
  for (std::size_t i = 0; i < mine.size(); ++i) {
    if (mine[i] == theirs[i] || IsNearlySameDate(mine, theirs, i, seconds_apart)) continue;
    const std::size_t begin = i - std::min(i, sizeof(float) - 1);
    const std::size_t count = std::min(i + sizeof(float), mine.size()) - begin;
    if (!std::ranges::equal(theirs.subspan(begin, count), later.subspan(begin, count))) continue;
    return FormatText("at byte {0} it is {1}, not {2}", i, int{mine[i]}, int{theirs[i]});
  }
  return "";
}

QoNwkPacket FetchTribe() {
  const NetProtocol request = NetProtocol::EVENT_MGS_GET_TRIBE_BY_TRIBEID;
  std::optional<QoNwkPacket> answer;
  TribeMessages::SubmitGetTribeByID(AccountInfo::TribeInstID, true);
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

}  // namespace

void ExpectServersTribe(double seconds_apart, const std::set<std::string>& untold) {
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
    } else if (const std::string difference = Difference(record, theirs[name], later[name], seconds_apart);
               !difference.empty()) {
      ADD_FAILURE() << name << ": " << difference;
    }
  }
  for (const auto& [name, record] : theirs) {
    const bool may_miss = untold.contains(name.substr(0, name.find(' ')));
    EXPECT_TRUE(may_miss || mine.contains(name)) << "only the server has " << name;
  }
}
