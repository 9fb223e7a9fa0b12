#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/base/Enum.h"
#include "platform/base/Event.h"

// Interfaces to the services (SDKs) that a phone offers. Their callbacks and events run on the game's thread, and
// not before the next frame.

// What has happened to an advertising video. The game logs all notices, and only reacts to Loaded, LoadFailed and
// Reward.
ENUM(VideoNotice, Loaded, LoadFailed, Reward, Clicked, PlayAgainStarted, PlayAgainEnded, PlayAgainFailed, SourceAttempt,
     SourceFilled, SourceFailed, BiddingAttempt, BiddingFilled, BiddingFailed, VideoStarted, VideoEnded, VideoClosed)

// Advertising videos that are watched for a reward. A placement is a name under which the service offers videos.
class RewardedVideo {
 public:
  virtual ~RewardedVideo() = default;
  virtual bool IsAvailable() const { return true; }
  virtual void Initialise(const std::string& application_id, const std::string& application_key) = 0;
  virtual void SetDebugLog(bool on) = 0;
  virtual bool IsReady(const std::string& placement) = 0;
  virtual void Show(const std::string& placement) = 0;
  // `extra_data` tells the service who the player is.
  virtual void Load(const std::string& placement, const std::map<std::string, std::string>& extra_data) = 0;

  // Something has happened to a video, such as that it was loaded. `placement` is the name under which the advertising
  // service offers this video.
  Event<VideoNotice, const std::string& /*placement*/> OnNotice;
};

// Asks players for their age and limits their playing time and payments, where the law demands that.
class AgeCheck {
 public:
  struct Settings {
    std::string ClientId;
    bool TimeLimits = true, PaymentLimits = true, AccountSwitching = false;
    std::function<void(int code)> OnResult;
    std::function<void(const std::string& text)> OnError;
  };
  static constexpr int MayEnter = 500, CheckAgain = 9002;  // codes of OnResult

  virtual ~AgeCheck() = default;
  virtual void Initialise(Settings settings) = 0;
  virtual int AgeLimit() = 0;  // -1 while unknown
  virtual void Start(const std::string& user) = 0;
  virtual void EnterGame() = 0;
};

// Lets players pay with real money.
class Payment {
 public:
  virtual ~Payment() = default;
  virtual bool IsAvailable() const { return true; }
  virtual void Pay(const std::string& order, std::function<void(bool success, const std::string& message)> answer) = 0;
};

// The service of the phone's vendor with which players sign in and find their friends.
class GameService {
 public:
  virtual ~GameService() = default;
  virtual void SignIn(std::function<void(bool success)> answer) = 0;
  virtual std::string PlayerId() = 0;  // "" while signed out
  virtual void LoadFriends(std::function<void(const std::vector<std::string>& names)> answer) = 0;
};

// The services of this device. A version for phones, or a test, replaces them with its own implementations.
struct Kits {
  std::unique_ptr<RewardedVideo> Video;
  std::unique_ptr<AgeCheck> Age;
  std::unique_ptr<Payment> Shop;
  std::unique_ptr<GameService> Players;

  static Kits& Current();
  static void Step();  // delivers the answers of the services; to be called once in each frame
};
