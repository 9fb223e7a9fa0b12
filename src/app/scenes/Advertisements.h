#pragma once

#include <functional>
#include <string>

#include "app/Singleton.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/DateTime.h"

struct VideoNotice;

// Has the device play advertising videos, and asks the server for the reward of one that was watched to its end. How
// many are left of a day stands in AccountInfo.
class Advertisements : public Singleton<Advertisements> {
 public:
  // Which reward is asked for. The server decides what that is.
  enum Kind { HomeButton = 0, Diamonds = 1, Power = 2, Fragments = 3 };

  // Asks the server for what a video was watched for. It can fail for want of a connection, and is called again then.
  using Reward = std::function<PendingRequest()>;

  // What a tap on a button of that kind does: says why not, rewards at once, or plays. Others that promise something
  // for a video count as one of these kinds.
  void Offer(Kind kind);
  void Offer(Kind kind, Reward reward);
  static bool CanPay(Kind kind);  // on this machine: by a video, or without one
  static int Left(Kind kind);
  static int SecondsToWait(Kind kind);      // 0 when the next may be watched
  bool IsFirst() const { return isFirst; }  // none was asked for in this run

  void PlayRewardVideoAd();

 private:
  void Created() override;
  void loadVideo();
  void OnNotice(VideoNotice notice, const std::string& placement);
  void OnLoadFailed();
  void AdClose();
  void AskForReward();

  std::string Placement;  // the operator's, with the advertising service

  Reward m_reward;  // of the video that plays next
  bool isFirst = true;
  bool isOPenAd = false;  // it plays as soon as it is loaded
  TimedCall m_loading;    // the patience with a load
  Reward m_owed_reward;   // watched without a connection

  FIELDS(Advertisements, Placement)
};
