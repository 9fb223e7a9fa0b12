#pragma once

#include <functional>
#include <string>

#include "app/Singleton.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/DateTime.h"

struct VideoNotice;

// Plays advertising videos, and requests the reward for each video that was watched to its end. AccountInfo counts how
// many the player may still watch today.
class Advertisements : public Singleton<Advertisements> {
 public:
  // Where the video was offered. The server knows the reward for each.
  enum Kind { HomeButton = 0, Diamonds = 1, Power = 2, Fragments = 3 };

  // Sends the request for the reward. Without a connection, returns an empty request and is called again later.
  using Reward = std::function<PendingRequest()>;

  // Called when the player taps on an offer. Plays a video, gives the reward immediately if it needs no video now, or
  // says why neither is possible. The second form is for offers with another reward than usual for their kind.
  void Offer(Kind kind);
  void Offer(Kind kind, Reward reward);
  // True if this machine can play videos, or if the reward needs no video now: see AccountInfo::ADVipDate.
  static bool CanPay(Kind kind);
  static int Left(Kind kind);                  // how many videos the player may still watch today
  static int SecondsToWait(Kind kind);         // until the next video; always 0 for HomeButton
  bool IsFirst() const { return m_is_first; }  // true until a video begins to load or a reward is due

  void PlayRewardVideoAd();

 private:
  void Created() override;
  void loadVideo();
  void OnNotice(VideoNotice notice, const std::string& placement);
  void OnLoadFailed();
  void AdClose();
  void AskForReward();

  std::string Placement;  // the name under which the advertising service knows this game's videos

  Reward m_reward;  // for the video that plays next
  bool m_is_first = true;
  bool m_plays_when_loaded = false;  // the video plays as soon as it is loaded
  TimedCall m_loading;               // pending while a video loads; when the call comes, loading has taken too long
  Reward m_owed_reward;              // requests the reward of a watched video; empty once that request was sent

  FIELDS(Advertisements, Placement)
};
