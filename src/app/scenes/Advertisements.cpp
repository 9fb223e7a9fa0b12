#include "app/scenes/Advertisements.h"

#include "app/network/CommonNetwork.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "net/protocol/messages/StoreMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "platform/base/Random.h"
#include "platform/base/Texts.h"
#include "platform/device/Device.h"
#include "platform/device/Kits.h"

COMPONENT(Advertisements)

namespace {

RewardedVideo& VideoKit() { return *Kits::Current().Video; }

Advertisements::Reward RewardOf(Advertisements::Kind kind) {
  return [kind] { return StoreMessages::SubmitGetADReward(kind); };
}

// Until ADVipDate, the player gets rewards without watching videos. The reward HomeButton always needs a video.
bool PaysWithoutVideo(Advertisements::Kind kind) {
  return kind != Advertisements::HomeButton && AccountInfo::ADVipDate > CommonManager::CurDateTime();
}

}  // namespace

// Listens to the advertising service, and to the server, which can tell the client to play a video.
void Advertisements::Created() {
  if (!RegisterOrDestroy()) return;  // there is another one already, so this one was destroyed
  Listen(VideoKit().OnNotice, &Advertisements::OnNotice);
  Listen(StoreMessages::OnRewardVideoDue, &Advertisements::PlayRewardVideoAd);
  // After a reconnection, requests a reward that the player has earned while the connection was lost.
  Listen(TribeMessages::OnValidateLoginToken, &Advertisements::AskForReward);
  Listen(CommonNetwork::OnReturnToLogin, [this] {
    // Forgets the reward and the dates of this player, because another player may log in next.
    m_owed_reward = nullptr;
    AccountInfo::LastSeeAdTime = AccountInfo::LastSeeAdTime2 = AccountInfo::ADVipDate = DateTime();
  });
  // Until Offer() is called, a video gives the reward of the video button on the home screen.
  m_reward = RewardOf(HomeButton);
}

bool Advertisements::CanPay(Kind kind) { return VideoKit().IsAvailable() || PaysWithoutVideo(kind); }

int Advertisements::Left(Kind kind) { return kind == HomeButton ? AccountInfo::SeeADCount : AccountInfo::SeeADCount2; }

int Advertisements::SecondsToWait(Kind kind) {
  const DateTime next = kind == HomeButton ? AccountInfo::LastSeeAdTime : AccountInfo::LastSeeAdTime2;
  const int seconds = ToInt(next.SecondsSince(Clock::LocalNow()));
  return seconds > 0 && seconds < 60 ? seconds : 0;
}

void Advertisements::Offer(Kind kind) { Offer(kind, RewardOf(kind)); }

// Plays a video for the reward, or requests the reward at once if the player needs no video.
void Advertisements::Offer(Kind kind, Reward reward) {
  const int videos_left_today = Left(kind);
  if (videos_left_today <= 0) {
    CommonNetwork::BeginWarning("广告已看完,明日再来");  // "No more videos today. Come back tomorrow!"
    return;
  }
  if (PaysWithoutVideo(kind)) {
    m_reward = std::move(reward);
    AdClose();  // requests the reward, as after a video
    return;
  }
  const int seconds_to_wait = m_is_first ? 0 : SecondsToWait(kind);  // no wait before the first video
  if (seconds_to_wait > 0) return Warn("NextVideoLater", seconds_to_wait);
  m_reward = std::move(reward);
  PlayRewardVideoAd();
}

// Plays a video, or loads one first and plays it as soon as it is there.
void Advertisements::PlayRewardVideoAd() {
  if (!VideoKit().IsAvailable()) {
    Warn("VideoNotAvailable");
  } else if (VideoKit().IsReady(Placement)) {
    VideoKit().Show(Placement);
  } else {
    loadVideo();
    m_plays_when_loaded = true;
    CommonNetwork::BeginWarning("加载广告中,稍后自动播放");  // "The video is loading and will start by itself."
  }
}

// Starts to load a video, unless one is loading already.
void Advertisements::loadVideo() {
  constexpr float LoadTimeout = 30;
  if (m_loading.IsPending()) return LogLine("A video is loading already");
  m_loading = After(LoadTimeout, &Advertisements::OnLoadFailed);
  LogLine("Loading a video for " + Placement);
  VideoKit().Load(Placement,
                  {{"UserId", Device::UniqueId()}, {"UserExtraData", std::to_string(AccountInfo::AccountID)}});
  m_is_first = false;
}

// Plays a video that the player has waited for, and requests the reward for a video that he has watched.
void Advertisements::OnNotice(VideoNotice notice, const std::string& placement) {
  LogLine(FormatText("Video {0} {1}", notice.Name(), placement));
  if (notice == VideoNotice::Loaded) {
    m_loading.Cancel();
    const bool plays_now = m_plays_when_loaded;
    m_plays_when_loaded = false;
    if (plays_now) VideoKit().Show(Placement);  // the game's only placement
  } else if (notice == VideoNotice::LoadFailed) {
    OnLoadFailed();
  } else if (notice == VideoNotice::Reward) {
    AdClose();  // requests the reward
  }
}

void Advertisements::OnLoadFailed() {
  m_loading.Cancel();
  const bool is_player_waiting = m_plays_when_loaded;
  m_plays_when_loaded = false;
  if (is_player_waiting) Warn("VideoLoadFailed");
}

// Requests the reward that the player has just earned.
void Advertisements::AdClose() {
  m_plays_when_loaded = m_is_first = false;
  m_owed_reward = m_reward;
  AskForReward();
  // Despite its name, this is the time from which the player may watch the next video. It does not apply to the video
  // button on the home screen.
  AccountInfo::LastSeeAdTime2 = Clock::LocalNow().AddSeconds(Random::Shared().Next(10, 30));
}

void Advertisements::AskForReward() {
  if (m_owed_reward && m_owed_reward()) m_owed_reward = nullptr;
}
