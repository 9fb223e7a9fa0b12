#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "platform/device/Device.h"
#include "platform/device/Kits.h"

// Replacements for the payment service and the rewarded videos of a phone. The test decides when they answer, and what.

class TestPayment : public Payment {
 public:
  void Pay(const std::string& order, std::function<void(bool, const std::string&)> answer) override {
    Orders.push_back(order);
    m_answer = std::move(answer);
  }
  void Answer(bool success) { std::exchange(m_answer, {})(success, ""); }

  std::vector<std::string> Orders;

 private:
  std::function<void(bool, const std::string&)> m_answer;
};

class TestVideo : public RewardedVideo {
 public:
  void Initialise(const std::string&, const std::string&) override {}
  void SetDebugLog(bool) override {}
  bool IsReady(const std::string&) override { return Ready; }
  void Show(const std::string&) override { ++Shown; }
  void Load(const std::string&, const std::map<std::string, std::string>&) override { ++Loads; }
  void Tell(VideoNotice notice) { OnNotice(notice, ""); }

  bool Ready = false;
  int Loads = 0, Shown = 0;
};

// While a PhoneKits exists, the game runs as on a phone, with the payment and the videos above. To be created before
// the first scene.
class PhoneKits {
 public:
  PhoneKits() {
    Device::SetKind(DeviceKind::Android);
    Swap();
  }
  PhoneKits(const PhoneKits&) = delete;
  PhoneKits& operator=(const PhoneKits&) = delete;
  ~PhoneKits() { Swap(); }

 private:
  // Exchanges the game's payment service and videos with those of the test. The second call restores the game's own.
  void Swap() {
    std::swap(Kits::Current().Shop, m_shop);
    std::swap(Kits::Current().Video, m_video);
  }

  std::unique_ptr<Payment> m_shop = std::make_unique<TestPayment>();
  std::unique_ptr<RewardedVideo> m_video = std::make_unique<TestVideo>();

 public:
  TestPayment& Shop = static_cast<TestPayment&>(*m_shop);
  TestVideo& Video = static_cast<TestVideo&>(*m_video);
};
