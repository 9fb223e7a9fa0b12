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
  // Where the video was offered. The server knows the reward for each of these places.
  enum Kind { HomeButton = 0, Diamonds = 1, Power = 2, Fragments = 3 };

  // A function that requests the reward from the server. If there is no connection, it returns an empty request, and is
  // called again when the connection is restored.
  using Reward = std::function<PendingRequest()>;

  // Called when the player taps on an offer. Plays a video, or gives the reward immediately if it needs no video now.
  // If neither is possible, says why. The second form replaces the usual reward.
  void Offer(Kind kind);
  void Offer(Kind kind, Reward reward);
  // True if this machine can play videos, or if the player gets the reward without a video. Until the date
  // AccountInfo::ADVipDate, which the server sets, he needs no video, except for HomeButton.
  static bool CanPay(Kind kind);
  static int Left(Kind kind);           // how many videos the player may still watch today
  static int SecondsToWait(Kind kind);  // until the player may watch the next video; always 0 for HomeButton
  // True if, since the start of the program, the game has not begun to load a video, and the player has earned no
  // reward. Offer then ignores SecondsToWait.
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

  // Requests the reward when the player has watched a video, or at once if he needs no video. Offer sets it. At first,
  // it requests the reward of HomeButton.
  Reward m_reward;
  bool m_is_first = true;            // see IsFirst
  bool m_plays_when_loaded = false;  // the video plays as soon as it is loaded
  TimedCall m_loading;               // the time limit for loading a video; pending while one loads
  Reward m_owed_reward;  // the function that requests a reward which the player has earned; empty after the request

  FIELDS(Advertisements, Placement)
};
