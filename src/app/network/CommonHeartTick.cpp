#include "app/network/CommonHeartTick.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "data/rows/CommonData.h"
#include "model/base/CommonManager.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/TribeMessages.h"
#include "platform/base/DateTime.h"
#include "platform/base/Log.h"
#include "platform/base/Texts.h"
#include "platform/scene/Engine.h"

COMPONENT(CommonHeartTick)

void CommonHeartTick::Created() {
  Listen(TribeMessages::OnSyncDateTimeData, &CommonHeartTick::OnSyncDateTimeData);
  Listen(Engine::OnPause, [this](bool paused) {
    m_is_watching = false;
    if (!paused) StartWatching();
  });
}

void CommonHeartTick::StartWatching() {
  m_is_watching = true;
  m_since_check = 0;
  ForgetDelays();
  SendHeartTick();
}

// Requests the server's time, and notes when, to measure how long the reply takes.
void CommonHeartTick::SendHeartTick() {
  if (!m_unanswered_since) m_unanswered_since = Clock::SecondsSinceStart();
  TribeMessages::SubmitSyncDateTime();
}

// Forgets how long the server took to answer, and hides the waiting sign unless another component needs it.
void CommonHeartTick::ForgetDelays() {
  CommonNetwork::CloseConnecting(*this);
  m_unanswered_since.reset();
  m_last_delay = 0;
}

void CommonHeartTick::OnSyncDateTimeData() {
  if (!m_is_watching || !m_unanswered_since) return;
  CommonNetwork::CloseConnecting(*this);
  m_last_delay = Clock::SecondsSinceStart() - *m_unanswered_since;
  m_unanswered_since.reset();
}

// Checks every HeartTickTime seconds whether the server replies fast enough.
void CommonHeartTick::Step(float seconds) {
  if (!m_is_watching) return;
  const bool is_paying = Common::Instance && Common::Instance->IsStorePaying;
  if (is_paying) return ForgetDelays();  // while the player pays with real money, no reply counts as late
  const CommonData& common = CommonManager::MyCommonData();
  m_since_check += seconds;
  if (m_since_check < common.HeartTickTime) return;
  m_since_check = 0;

  if (!Requests::CheckGameServerConnect()) return ForgetDelays();
  // How long the client has been waiting for a reply. If it is not waiting for one, how long the last reply took.
  const double delay = m_unanswered_since ? Clock::SecondsSinceStart() - *m_unanswered_since : m_last_delay;
  if (delay >= common.HeartTimeOut) {  // the connection counts as lost
    Log::Write(LogLevel::Log, "HeartTick TimeOut!");
    ForgetDelays();
    if (Requests::IsInBattle()) return CommonNetwork::Instance->ReconnectGameServer();
    CommonNetwork::Instance->ReturnToLogin(Texts::Get("CannotConnectToGameServer"));
  } else if (delay >= common.HeartTickTime) {  // the connection is slow
    CommonNetwork::ShowConnecting(*this);      // until the next reply arrives
    SendHeartTick();
  } else if (!m_unanswered_since) {  // the client is not waiting for a reply
    SendHeartTick();
  }
}
