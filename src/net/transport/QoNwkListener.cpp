/*
 * Opens a listening port and turns each accepted socket into a server-side channel. Create makes
 * the listening socket and starts a loop in which PostAccept waits for a connection, AcceptEnd
 * builds and opens its channel, and PostAccept runs again. The callback holds a shared pointer to
 * the listener, so a std::shared_ptr must own the listener before Create is called.
 */
#include "net/transport/QoNwkListener.h"

#include <limits>

#include "net/transport/QoNetworkManager.h"
#include "platform/base/Log.h"
#include "platform/base/Text.h"
#include "platform/net/TcpSocket.h"

namespace QoNetwork {

QoNwkListener::QoNwkListener(QoNetworkManager& manager, QoNwkListenerDesc desc,
                             std::shared_ptr<QoNwkObsChannel> obs_channel)
    : m_manager(manager), m_Desc(std::move(desc)), m_ObsChannel(std::move(obs_channel)) {}

// Opens the port and begins to accept connections. Returns false if the address is invalid or not available.
bool QoNwkListener::Create() {
  QoNwkAddressIP address;
  // The port 0 stands for any free port.
  const bool is_valid_port = m_Desc.m_Port >= 0 && m_Desc.m_Port <= std::numeric_limits<std::uint16_t>::max();
  // Without the range check, the cast to 16 bits would turn port 70000 into 4464.
  if (is_valid_port && QoNwkAddressIP::StrTo(m_Desc.m_IP, address)) {
    m_sockListener =
        TcpListener::Create(m_manager.GetNetworkThread(), address.Sections, static_cast<std::uint16_t>(m_Desc.m_Port));
  }
  if (!m_sockListener) {
    Log::WritePlain(LogLevel::Log, FormatText("Can't open {0}:{1}!", m_Desc.m_IP, m_Desc.m_Port));
    return false;
  }
  // GetPort asks the socket, because m_Desc.m_Port may still be 0 here.
  Log::WritePlain(LogLevel::Log, FormatText("Start listen {0}:{1}!", m_Desc.m_IP, GetPort()));
  PostAccept();
  return true;
}

void QoNwkListener::PostAccept() {
  m_sockListener->Accept([self = shared_from_this()](std::shared_ptr<TcpSocket> socket, const IPv4Address& from) {
    self->AcceptEnd(std::move(socket), from);
    self->PostAccept();
  });
}

void QoNwkListener::AcceptEnd(std::shared_ptr<TcpSocket> socket, const IPv4Address& from) {
  QoNwkChannelDesc desc;
  desc.hChannel = m_manager.AssignChannelHandle();
  desc.Remote.Sections = from;
  desc.IsEncrypt = m_Desc.m_IsEncrypt;
  desc.LocalType = m_Desc.m_LocalType;
  desc.LocalID = m_Desc.m_LocalID;
  // RemoteType and RemoteID stay 0 in the descriptor, since an accepted socket only tells the
  // address.
  std::make_shared<QoNwkChannel>(m_manager, desc, std::move(socket), m_ObsChannel, nullptr)->Open();
}

int QoNwkListener::GetPort() const { return m_sockListener->GetPort(); }

// Like GetPort, needs a Create that returned true, as m_sockListener is null before.
void QoNwkListener::Dispose() { m_sockListener->Close(); }

}  // namespace QoNetwork
