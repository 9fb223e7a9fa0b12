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
    m_start_tick = false;
    if (!paused) SendHeartTick(true);
  });
}

void CommonHeartTick::SendHeartTick(bool initial) {
  if (initial) {
    m_start_tick = true;
    m_tick_time = 0;
    MeasureAfresh();
  }
  if (!m_unanswered_since) m_unanswered_since = Clock::SecondsSinceStart();
  TribeMessages::SubmitSyncDateTime();
}

// What the server owed before a break does not count after it.
void CommonHeartTick::MeasureAfresh() {
  CommonNetwork::CloseConnecting(*this);
  m_unanswered_since.reset();
  m_last_delay = 0;
}

void CommonHeartTick::OnSyncDateTimeData() {
  if (!m_start_tick || !m_unanswered_since) return;
  CommonNetwork::CloseConnecting(*this);
  m_last_delay = Clock::SecondsSinceStart() - *m_unanswered_since;
  m_unanswered_since.reset();
}

void CommonHeartTick::Step(float seconds) {
  if (!m_start_tick) return;
  if (Common::Instance && Common::Instance->IsStorePaying) return MeasureAfresh();
  const CommonData& common = CommonManager::MyCommonData();
  m_tick_time += seconds;
  if (m_tick_time < common.HeartTickTime) return;
  m_tick_time = 0;

  if (!Requests::CheckGameServerConnect()) return MeasureAfresh();
  const double delay = m_unanswered_since ? Clock::SecondsSinceStart() - *m_unanswered_since : m_last_delay;
  if (delay >= common.HeartTimeOut) {
    Log::Write(LogLevel::Log, "HeartTick TimeOut!");
    MeasureAfresh();
    if (Requests::IsInBattle()) return CommonNetwork::Instance->ConnectAnew();  // the fight is not lost with it
    CommonNetwork::Instance->ReturnToLogin(Texts::Get("CannotConnectToGameServer"));
  } else if (delay >= common.HeartTickTime) {
    CommonNetwork::ShowConnecting(*this);
    SendHeartTick(false);
  } else if (!m_unanswered_since) {
    SendHeartTick(false);
  }
}
