#include "tests/support/GoodAnswers.h"

#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/ActivityInst.h"
#include "model/social/MailInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/OrderInst.h"
#include "sandbox/GameServer.h"
#include "sandbox/answers/Visit.h"
#include "sandbox/world/Battles.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"
#include "tests/net/protocol/RecordsTest.h"

namespace {

std::vector<std::uint8_t> BytesOf(const QoNwkPacket& packet) {
  return {packet.GetData().begin(), packet.GetData().end()};
}

template <class... Records>
void AddIdsOf(const TribeInst& tribe, std::vector<int>& ids) {
  (tribe.ForEachChild<Records>([&ids](const BaseInst& each) { ids.push_back(each.ID); }), ...);
}

// Whatever a request may begin with, and the usual ways in which it goes on.
std::vector<QoNwkPacket> Guesses(const TribeInst& tribe) {
  KeepNeighboursAsking();
  constexpr int Flatbread = 3001, DragonGuard = 100401;
  std::vector<int> ids{1,
                       CommonManager::MoneyProductID,
                       ShareType::PortCarrier,
                       CommonManager::SmallBombProtoID,
                       Flatbread,
                       DragonGuard,
                       tribe.ID,
                       Neighbours().back()->ID,
                       RunningWorldBoss()->ID,
                       tribe.IslandCombatInstList.front()->ID,
                       ShareInfo::GetWorldShares(ShareType::PortCarrier).front()->ID};
  AddIdsOf<BuildingInst, AvatarInst, TaskInst, BoxInst, OrderInst, IslandInst, MailInst>(tribe, ids);
  if (const auto combats = tribe.CombatInstList(); !combats.empty()) ids.push_back(combats.back()->ID);
  std::vector<QoNwkPacket> guesses;
  const auto add = [&guesses](const auto&... values) { guesses.push_back(Message({}, values...)); };
  for (const int id : ids) {
    add(id, true, true, 0);
    add(id, 1, true);
    add(id, Flatbread, true);
    add(tribe.ID, id, 0, true);
    add(true, id, true);
  }
  add(tribe.ID, Neighbours().front()->ID, 0.0, static_cast<int>(CombatType::Island), tribe.IslandInstList().back()->ID);
  add(tribe.ID, "GIFT0001");
  return guesses;
}

// The longest reply is that of a request which was granted.
std::vector<std::uint8_t> BestFrame(GameServer& server, TribeInst& tribe, const Answer& answer) {
  std::vector<std::uint8_t> best;
  int longest = -1;
  QoNwkPacket request;
  Call call{0, request};
  Visit visit(server, call, tribe);
  for (QoNwkPacket& guess : Guesses(tribe)) {
    request = std::move(guess);
    request.SetReadOffset(request.GetDataPos());
    call.Reply = QoNwkPacket(QoNwkPacket::NPT_ACK);
    answer.Give(visit);
    if (call.Reply.GetRealDataSize() <= longest) continue;
    longest = call.Reply.GetRealDataSize();
    QoNwkPacket frame = Requests::MakePacket(QoNwkPacket::NPT_ACK, answer.Request,
                                             static_cast<std::uint8_t>(request.GetRealDataSize()));
    frame.WriteData(request.GetData().subspan(QoNwkPacket::HeadSizeForMsg));
    frame.WriteData(call.Reply.GetData().subspan(QoNwkPacket::HeadSize));
    frame.SetPacketRealSize();
    best = BytesOf(frame);
  }
  return best;
}

Answers AskTheSandbox() {
  BeginWorld();
  Inbox inbox;
  GameServer server(inbox, nullptr);
  TribeInst& tribe = *FoundTribe(1, "grown");
  tribe.TotalDatas = true;
  Answers answers{BytesOf(Message({}, &tribe))};
  for (const Answer& each : AllAnswers()) {
    Grant(tribe, {{CommonManager::DiamondProductID, 100'000}, {CommonManager::MoneyProductID, 100'000}});
    answers.Frames.push_back(BestFrame(server, tribe, each));
  }
  CommonManager::ClearAllInsts();
  FreeRecords();
  return answers;
}

std::vector<std::uint8_t> Frame(NetProtocol id, const QoNwkPacket& payload) {
  QoNwkPacket message(QoNwkPacket::NPT_MESSAGE);
  message.SetPacketID(static_cast<std::uint32_t>(id));
  message.WriteData(payload.GetData());
  message.SetPacketRealSize();
  return BytesOf(message);
}

}  // namespace

const Answers& GoodAnswers() {
  static const Answers answers = AskTheSandbox();
  return answers;
}

std::vector<std::vector<std::uint8_t>> GoodMessages() {
  QoNwkPacket tribe, every_kind, accepted, peaceful, texts;
  every_kind.WriteData(WholeTribe().Bytes());
  tribe.WriteData(std::span(GoodAnswers().Tribe).subspan(QoNwkPacket::HeadSizeForMsg));
  accepted.Write(true, 1u, "", 46000.0, 0.0f, true);
  accepted.WriteData(tribe.GetData());
  peaceful.Write(false);
  peaceful.WriteData(tribe.GetData());
  texts.Write(1, 200, 0, "a", "127.0.0.1", "c", 1, 2, "d", "e");

  auto good = GoodAnswers().Frames;
  for (const EnumName& each : NetProtocol::Names()) good.push_back(Frame(NetProtocol(each.Value), texts));
  good.push_back(Frame(NetProtocol::EVENT_MGS_VALIDATE_LOGIN_TOKEN2, accepted));
  good.push_back(Frame(NetProtocol::EVENT_MGS_GET_TRIBEINST_INTEGRATED, peaceful));
  good.push_back(Frame(NetProtocol::EVENT_MGS_CREATE_TRIBE2, tribe));
  good.push_back(Frame(NetProtocol::EVENT_MGS_CREATE_TRIBE2, every_kind));
  return good;
}
