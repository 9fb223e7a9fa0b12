#pragma once

#include <optional>
#include <string>

#include "app/Singleton.h"
#include "platform/base/DateTime.h"

struct VideoNotice;

// Has the device play advertising videos, and asks the server for the reward of one that was watched to its end. How
// many are left of a day stands in AccountInfo.
class Advertisements : public Singleton<Advertisements> {
 public:
  // Which reward is asked for. The server decides what that is.
  enum Kind { HomeButton = 0, Diamonds = 1, Power = 2, Fragments = 3 };

  // What a tap on a button of that kind does: says why not, waits, rewards at once, or plays.
  void Offer(Kind kind);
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

  int adType = HomeButton;
  bool isFirst = true;
  bool isOPenAd = false;             // it plays as soon as it is loaded
  TimedCall m_loading;               // the patience with a load
  std::optional<int> m_owed_reward;  // watched without a connection

  FIELDS(Advertisements, Placement)
};
