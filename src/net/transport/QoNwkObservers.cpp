/*
 * Default reactions to the events of a channel: opening and closing are only logged, while packets
 * leave the network thread as jobs for the manager. Manager has to be set before the first packet
 * arrives, because OnRecvPacket uses it unchecked.
 */
#include "net/transport/QoNwkObservers.h"

#include "net/transport/QoNetworkManager.h"
#include "platform/base/Log.h"
#include "platform/base/Text.h"

namespace QoNetwork {

void QoNwkObsChannel::OnConnected(int channel, std::uint32_t local_type, std::uint32_t local_id,
                                  std::uint32_t remote_type, std::uint32_t remote_id, const std::string& ip) {
  Log::WritePlain(LogLevel::Log, FormatText("On connected, ChannelID:{0}, LocalType:{1}, LocalID:{2}, RemoteType:{3}, "
                                            "RemoteID:{4}, RemoteIP:{5}",
                                            channel, local_type, local_id, remote_type, remote_id, ip));
}

// The error code has no parameter name because the log line leaves it out.
void QoNwkObsChannel::OnDisConnected(int channel, int, std::uint32_t local_type, std::uint32_t local_id,
                                     std::uint32_t remote_type, std::uint32_t remote_id, const std::string& ip) {
  Log::WritePlain(LogLevel::Log, FormatText("On disConnected, ChannelID:{0}, LocalType:{1}, LocalID:{2}, "
                                            "RemoteType:{3}, RemoteID:{4}, RemoteIP:{5}",
                                            channel, local_type, local_id, remote_type, remote_id, ip));
}

void QoNwkObsChannel::OnRecvPacket(int, QoNwkPacket packet) {
  // A QoNwkPacket can be moved but not copied. The shared pointer keeps the lambda copyable, and
  // lets its const call operator move the packet out, so the job can deliver it only once.
  Manager->DispatchJob([manager = Manager, packet = std::make_shared<QoNwkPacket>(std::move(packet))] {
    manager->QoAsynDispatchPacket(std::move(*packet));
  });
}

}  // namespace QoNetwork
