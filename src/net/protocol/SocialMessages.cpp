/*
 * Sends a search for tribes by name and turns the answer into an event. The static table links the
 * message id to the parser, which reads the tribe list from the reply and ignores the request.
 */
#include "net/protocol/SocialMessages.h"

#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/Requests.h"
#include "net/protocol/records/RecordWire.h"

namespace {

using Guard = Requests::Guard;

void OnParseSearchTribeInstsByNameData(QoNwkPacket& reply, QoNwkPacket&) {
  SocialMessages::OnSearchTribeInstsByNameData(RecordReader(reply).ReadList<TribeInst>());
}

const ReplyHandlers social_handlers{
    {NetProtocol::EVENT_MGS_SEARCH_TRIBEINSTS_BY_NAME, OnParseSearchTribeInstsByNameData},
};

}  // namespace

void SocialMessages::SubmitSearchTribeInstsByName(bool fullname, const std::string& tribe_name, int count) {
  Requests::Send(Guard::Game, NetProtocol::EVENT_MGS_SEARCH_TRIBEINSTS_BY_NAME, fullname, tribe_name, count);
}
