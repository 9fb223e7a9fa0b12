/*
 * Asks the game server for a tribe's rank of one type, stores the rank it replies with and raises
 * an event.
 */
#include "net/protocol/BattleMessages.h"

#include "model/tribe/TribeInfo.h"
#include "net/protocol/Requests.h"

namespace {

using Guard = Requests::Guard;

void OnParseGetTribeInstCurRankByStar(QoNwkPacket& reply, QoNwkPacket&) {
  const auto [tribe_inst_id, type, rank] = reply.Read<std::int32_t, std::int32_t, std::int32_t>();
  const TribeRankType rtype(type);
  TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  // Without a tribe, or with a rank below 1, nothing is stored, but listeners still get the event.
  if (tribe && rank > 0) tribe->SetRankByType(rtype, rank);
  BattleMessages::OnGetRankByTribeData(tribe_inst_id, rank, rtype);
}

const ReplyHandlers battle_handlers{
    {NetProtocol::EVENT_MGS_GET_TRIBEINST_CURRANKBYSTAR, OnParseGetTribeInstCurRankByStar},
};

}  // namespace

void BattleMessages::SubmitGetTribeInstCurRankByStar(TribeRankType rtype, int tribe_inst_id) {
  // While an identical request is pending, Send does not send a second one.
  Requests::Send(Guard::Game, NetProtocol::EVENT_MGS_GET_TRIBEINST_CURRANKBYSTAR, tribe_inst_id,
                 static_cast<std::int32_t>(rtype));
}
