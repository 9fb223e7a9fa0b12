#pragma once

#include <functional>
#include <string>

#include "app/Singleton.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/DateTime.h"

struct VideoNotice;

// Plays advertising videos, and requests the reward when the player has watched one.
class Advertisements : public Singleton<Advertisements> {
 public:
  // The kinds of reward for watching an advertising video. HomeButton is for the video button on the home screen.
  enum Kind { HomeButton = 0, Diamonds = 1, Power = 2, Fragments = 3 };

  // A function that requests the reward from the server. If there is no connection, it returns an empty request, and is
  // called again when the connection is restored.
  using Reward = std::function<PendingRequest()>;

  // Plays an advertising video, and then requests the reward. During the player's ad-free time, only HomeButton plays a
  // video.
  void Offer(Kind kind);                 // the usual reward of this kind
  void Offer(Kind kind, Reward reward);  // `reward` instead of the usual reward
  // False if this reward needs a video, but this machine cannot play videos.
  static bool CanPay(Kind kind);
  static int Left(Kind kind);           // how many videos the player may still watch today
  static int SecondsToWait(Kind kind);  // until the player may watch the next video; always 0 for HomeButton
  // True until a video begins to load or a reward is earned. The first video can be watched without waiting.
  bool IsFirst() const { return m_is_first; }

  void PlayRewardVideoAd();

 private:
  void Created() override;
  void loadVideo();
  void OnNotice(VideoNotice notice, const std::string& placement);
  void OnLoadFailed();
  void AdClose();
  void AskForReward();

  std::string Placement;  // the name under which the advertising service knows this game's videos

  Reward m_reward;  // the reward for watching a video
  bool m_is_first = true;
  bool m_plays_when_loaded = false;  // the video plays as soon as it is loaded
  TimedCall m_loading;               // the time limit for loading a video; pending while one loads
  Reward m_owed_reward;  // the function that requests a reward which the player has earned; empty after the request

  FIELDS(Advertisements, Placement)
};
