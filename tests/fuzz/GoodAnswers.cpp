/*
 * Tries guessed requests on a sandbox server for one tribe and keeps, per kind of request, the
 * frame with the longest reply. AskTheSandbox starts the world and founds the tribe, and BestFrame
 * runs each message from Guesses through one Answer. The results are copied to plain bytes, so
 * they outlast the records, which are cleared at the end.
 */
#include "tests/fuzz/GoodAnswers.h"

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
  // The tribe needs an island combat, and the world a neighbour, a running boss and a port carrier
  // share: front(), back() and the pointers are used unchecked.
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
  // Five guesses per id and two more below: the eleven fixed ids alone give 57 messages.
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
  // Below zero, so that even an empty reply to the first guess is kept. Of equally long replies,
  // the earliest stays.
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
    // The length of the request's fields must fit into this one byte, because HandleAnswer reads
    // that many bytes back before it takes the rest as the reply.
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
    // Granted anew before each request, since the ones before it may have spent the money or the
    // diamonds.
    Grant(tribe, {{CommonManager::DiamondProductID, 100'000}, {CommonManager::MoneyProductID, 100'000}});
    answers.Frames.push_back(BestFrame(server, tribe, each));
  }
  // From here on, `tribe` must not be used. The answers hold only copied bytes.
  CommonManager::ClearAllInsts();
  FreeRecords();
  return answers;
}

}  // namespace

const Answers& GoodAnswers() {
  static const Answers answers = AskTheSandbox();
  return answers;
}
