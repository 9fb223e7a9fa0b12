#include "net/transport/QoNwkConnecter.h"

#include <limits>

#include "net/transport/QoNetworkManager.h"
#include "platform/base/Log.h"
#include "platform/base/Text.h"
#include "platform/net/TcpSocket.h"

namespace QoNetwork {

namespace {

constexpr int MaxReconnects = 9;

}  // namespace

QoNwkConnecter::QoNwkConnecter(QoNetworkManager& manager, QoNwkConnecterDesc desc,
                               std::shared_ptr<QoNwkObsConnecter> obs_connecter,
                               std::shared_ptr<QoNwkObsChannel> obs_channel, bool is_reconnect)
    : m_manager(manager),
      m_Desc(std::move(desc)),
      m_ObsConnecter(std::move(obs_connecter)),
      m_ObsChannel(std::move(obs_channel)),
      m_IsReconnect(is_reconnect) {}

void QoNwkConnecter::Create() {
  m_manager.GetNetworkThread().Post([self = shared_from_this()] {
    self->m_reconnectTimes = 0;
    self->m_deadline = std::chrono::steady_clock::now() + self->m_manager.GetConnectTimeout();
    self->PostConnect();
  });
}

// Starts one attempt to connect.
void QoNwkConnecter::PostConnect() {
  if (m_is_disposed) return;
  const bool is_valid_port = m_Desc.m_Port > 0 && m_Desc.m_Port <= std::numeric_limits<std::uint16_t>::max();
  if (!is_valid_port || !QoNwkAddressIP::StrTo(m_Desc.m_IP, m_address)) {
    Fail();
    return;
  }
  m_sockConnecter = TcpSocket::Create(m_manager.GetNetworkThread());  // a new socket for each attempt
  m_sockConnecter->SetTimeLimit(m_manager.GetConnectTimeout());
  m_sockConnecter->Connect(m_address.Sections, static_cast<std::uint16_t>(m_Desc.m_Port),
                           [self = shared_from_this()](bool connected) { self->ConnectEnd(connected); });
}

// Called when an attempt to connect has ended. If it has failed, the next attempt begins immediately, until too many
// have failed or the time limit is over.
void QoNwkConnecter::ConnectEnd(bool connected) {
  if (m_is_disposed) return;
  if (connected) {
    CreateChannel();
    return;
  }
  ++m_reconnectTimes;
  const bool may_try_again = m_reconnectTimes <= MaxReconnects && std::chrono::steady_clock::now() < m_deadline;
  if (may_try_again) {
    Log::WritePlain(LogLevel::Log, FormatText("Reconnect, IP:{0}:{1}!", m_address.GetIP(), m_Desc.m_Port));
    PostConnect();
  } else {
    Fail();
  }
}

// Creates a channel for the connected socket. The channel then begins with the handshake.
void QoNwkConnecter::CreateChannel() {
  QoNwkChannelDesc desc;
  desc.hChannel = m_manager.AssignChannelHandle();
  desc.Remote = m_address;
  desc.IsEncrypt = m_Desc.m_IsEncrypt;
  desc.LocalType = m_Desc.m_LocalType;
  desc.LocalID = m_Desc.m_LocalID;
  desc.RemoteType = m_Desc.m_RemoteType;
  desc.RemoteID = m_Desc.m_RemoteID;
  desc.IsClient = true;
  // The open channel keeps itself alive while it waits for packets.
  std::make_shared<QoNwkChannel>(m_manager, desc, m_sockConnecter, m_ObsChannel, shared_from_this())->Open();
}

void QoNwkConnecter::Succeed() { m_sockConnecter.reset(); }

void QoNwkConnecter::Fail() {
  m_sockConnecter.reset();
  if (!m_is_disposed) m_ObsConnecter->OnConnectFailed();
}

void QoNwkConnecter::Dispose() {
  m_manager.GetNetworkThread().Post([self = shared_from_this()] {
    self->m_is_disposed = true;
    if (self->m_sockConnecter) self->m_sockConnecter->Close();
  });
}

}  // namespace QoNetwork
