#include "tests/whole/CompareWithServer.h"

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

// The records of a tribe, as the bytes in which they are sent. The key is the kind and the id, such as "TaskInst 123".
using Records = std::map<std::string, std::vector<std::uint8_t>>;

template <class Record>
void Serialize(Records& records, Record& record) {
  QoNwkPacket packet(QoNwkPacket::NPT_MESSAGE);
  RecordWriter(packet).Write(record);
  const auto bytes = packet.GetData();
  records[FormatText("{0} {1}", std::string(Record::MyKind.Name()), record.ID)].assign(bytes.begin(), bytes.end());
}

template <class... Kinds>
void SerializeChildren(Records& records, TribeInst& tribe) {
  (tribe.ForEachChild<Kinds>([&records](Kinds& each) { Serialize(records, each); }), ...);
}

// Some values are only updated when they are read. This updates them now. Otherwise client and server would differ,
// although nothing is wrong.
void UpdateDelayedValues(TribeInst& tribe) {
  tribe.ForEachChild<TaskInst>([](TaskInst& task) {
    task.GetFinishCountToday();  // a getter of a daily count sets it to 0 on a new day
    task.GetResetCountToday();
    // The check can change the state, and then another change may be due. So it is repeated until the state stays.
    for (TaskState before = task.MyState(); task.CheckPortEventState() != before;) before = task.MyState();
  });
  tribe.ForEachChild<MissionInst>([](MissionInst& mission) { mission.GetFinishCount(); });  // updates FinishCount
  for (AvatarInst* boss : tribe.RecruitedAvatars(AvatarType::Boss)) Boss::AddRecoveredPower(*boss);
  for (const auto daily_count :
       {&TribeInst::GetOrderFinishCountToday, &TribeInst::GetRemainBossTaskCountToday, &TribeInst::GetPKRankCountToday,
        &TribeInst::GetBuyPowerCountToday, &TribeInst::GetSendGiftCountToday, &TribeInst::GetGetGiftCountToday,
        &TribeInst::GetFreeSmallBombCountToday, &TribeInst::GetPaymentCountToday}) {
    std::invoke(daily_count, tribe);
  }
  tribe.ForEachChild<BuildingInst>([](BuildingInst& market) { market.GetRemainFreeRefreshMarketToday(); });
}

// Resets values that may differ although nothing is wrong: the client sometimes changes them without telling the
// server, or the server without telling the client.
void ResetPrivateValues(TribeInst& tribe) {
  // Only the client sets the step WaitToAchieve, for example while something is being built for a mission.
  tribe.ForEachChild<MissionInst>([](MissionInst& mission) {
    if (mission.CurStepValue == MissionStep::WaitToAchieve) mission.CurStepValue = MissionStep::None;
  });
  // The client does not tell the server that a mail was read if the mail has rewards, or if the player is visiting
  // another tribe.
  tribe.ForEachChild<MailInst>([](MailInst& mail) { mail.State = 0; });
  tribe.ForEachChild<ActivityInst>([](ActivityInst& hunt) { hunt.CurPlayerInstID = 0; });  // only the server sets it
  // The server counts these. The client learns the numbers when it fetches the whole tribe.
  tribe.SetIslandAttWinCount(0);
  tribe.SetIslandAttLoseCount(0);
  tribe.FinishHelpMeCountToday = 0;
}

// Returns all records of the player's tribe as bytes, and then removes them all, so that another copy of the tribe can
// be read.
Records SerializeAndClearTribe() {
  const RecordPtr<TribeInst> tribe = AccountInfo::MyTribe();
  UpdateDelayedValues(*tribe);
  ResetPrivateValues(*tribe);
  tribe->TotalDatas = true;  // otherwise, some of the tribe's own fields would be left out below
  Records records;
  SerializeChildren<BuildingInst, StorageInst, QueueInst, AvatarInst, EquipInst, PositionInst, CombatInst, TaskInst,
                    BoxInst, MissionInst, OrderInst, IslandInst, FriendInst, FansInst, ActivityInst, MailInst,
                    TemplateInst>(records, *tribe);
  CommonManager::ClearAllInsts();
  // The bytes of a tribe usually contain its child records, too, such as its buildings. Here, the previous line has
  // removed these records, so only the tribe's own fields are serialized.
  Serialize(records, *tribe);
  return records;
}

// Whether this byte is part of a date that is nearly the same in both records. A date is a double: the days since 1899.
// As nothing here knows the fields of a record, this tries all eight positions where such a date could begin.
bool IsNearlySameDate(std::span<const std::uint8_t> ours, std::span<const std::uint8_t> theirs, std::size_t byte,
                      double seconds_apart) {
  // The years 2009 and 2064, in days since 1899, and the seconds of a day.
  constexpr double FirstYear = 40'000, LastYear = 60'000, Day = 86'400;
  for (std::size_t begin = byte - std::min(byte, sizeof(double) - 1); begin <= byte; ++begin) {
    double dates[2];
    if (begin + sizeof(double) > ours.size()) break;
    std::memcpy(&dates[0], &ours[begin], sizeof(double));
    std::memcpy(&dates[1], &theirs[begin], sizeof(double));
    if (dates[0] > FirstYear && dates[0] < LastYear && std::abs(dates[0] - dates[1]) * Day < seconds_apart) return true;
  }
  return false;
}

// Compares the client's copy of a record (`ours`) with the server's (`theirs`). Returns the first difference, or "".
// `later` is the server's copy, written again after the clock was set ahead. Bytes that differ between `theirs` and
// `later` depend on the clock, and are ignored. Dates may differ by up to `seconds_apart`.
std::string Difference(std::span<const std::uint8_t> ours, std::span<const std::uint8_t> theirs,
                       std::span<const std::uint8_t> later, double seconds_apart) {
  if (ours.size() != theirs.size()) return FormatText("{0} bytes, not {1}", ours.size(), theirs.size());
  for (std::size_t i = 0; i < ours.size(); ++i) {
    if (ours[i] == theirs[i] || IsNearlySameDate(ours, theirs, i, seconds_apart)) continue;
    // If a byte near this one depends on the clock, both may belong to the same float. Then this byte is ignored,
    // too.
    const std::size_t begin = i - std::min(i, sizeof(float) - 1);
    const std::size_t count = std::min(i + sizeof(float), ours.size()) - begin;
    if (!std::ranges::equal(theirs.subspan(begin, count), later.subspan(begin, count))) continue;
    return FormatText("at byte {0} it is {1}, not {2}", i, int{ours[i]}, int{theirs[i]});
  }
  return "";
}

// Requests the player's tribe and returns the server's reply. Does not pass this reply to the client, so that the
// client's copy of the tribe stays as it is.
QoNwkPacket FetchTribe() {
  constexpr auto ReplyID = static_cast<std::uint32_t>(NetProtocol::EVENT_MGS_GET_TRIBE_BY_TRIBEID);
  std::optional<QoNwkPacket> reply;
  const auto take_reply = [&reply](QoNwkPacket& packet) {
    if (packet.GetPacketID() == ReplyID) {
      reply = std::move(packet);
    } else {
      Requests::HandlePacket(Requests::Server::Game, packet);
    }
  };
  TribeMessages::SubmitGetTribeByID(AccountInfo::TribeInstID, true);
  while (!reply) Requests::GameLink.Dispatch({take_reply, Requests::HandleLostRequest});
  return std::move(*reply);
}

}  // namespace

// Compares the bytes of the client's tribe with those of the server's tribe. For this, serializes the server's tribe
// twice, the second time with the clock set ahead. Bytes that differ between these two versions depend on the clock,
// and are not compared. Dates may differ by up to `seconds_apart`. Records of the kinds in `may_be_missing` may be
// missing in the client.
void ExpectSameTribeAsServer(double seconds_apart, const std::set<std::string>& may_be_missing) {
  QoNwkPacket answer = FetchTribe();
  Engine::Shutdown();  // destroys the scene, whose objects use the records that the next line removes
  const Records ours = SerializeAndClearTribe();
  // Creates the tribe's records from the server's reply. The client has no records at this point. Then sets the clock
  // ahead by `seconds_later`, serializes the records, and removes them again.
  const auto read_theirs = [&answer](double seconds_later) {
    answer.SetReadOffset(answer.GetDataPos());
    Requests::RunHandler(Requests::Server::Game, answer, nullptr);
    CommonManager::SetCurDateTimeOA(CommonManager::SecondsFromNow(seconds_later));
    return SerializeAndClearTribe();
  };
  constexpr double SecondsLater = 1000.7;  // enough to change the values that depend on the clock
  Records theirs = read_theirs(0), later = read_theirs(SecondsLater);
  for (const auto& [name, record] : ours) {
    if (!theirs.contains(name)) {
      ADD_FAILURE() << "only the client has " << name;
    } else if (const std::string difference = Difference(record, theirs[name], later[name], seconds_apart);
               !difference.empty()) {
      ADD_FAILURE() << name << ": " << difference;
    }
  }
  for (const auto& [name, record] : theirs) {
    const bool may_miss = may_be_missing.contains(name.substr(0, name.find(' ')));
    EXPECT_TRUE(may_miss || ours.contains(name)) << "only the server has " << name;
  }
}
