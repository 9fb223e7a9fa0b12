#pragma once

#include <string>
#include <vector>

#include "platform/device/Device.h"
#include "platform/device/Kits.h"

// A phone's payment and videos, which answer when and how a test tells them.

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

// Makes the device a phone with these kits, for the rest of the test's process. Before the first scene.
struct PhoneKits {
  PhoneKits() { Device::SetKind(DeviceKind::Android); }

  TestPayment& Shop = Install<TestPayment>(Kits::Current().Shop);
  TestVideo& Video = Install<TestVideo>(Kits::Current().Video);

 private:
  template <class Kit, class Base>
  static Kit& Install(std::unique_ptr<Base>& place) {
    place = std::make_unique<Kit>();
    return static_cast<Kit&>(*place);
  }
};
