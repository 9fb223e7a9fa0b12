#pragma once

#include <algorithm>
#include <chrono>
#include <functional>
#include <source_location>
#include <string>
#include <thread>

#include "app/network/CommonNetwork.h"
#include "app/network/WarningDlg.h"
#include "app/scenes/SceneController.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "net/protocol/NetworkDispatcher.h"
#include "tests/support/EndRun.h"
#include "tests/support/Play.h"
#include "tests/support/Sandbox.h"

// Base of the tests that play with a server: it starts the sandbox as another process. While a test waits for
// something, game time passes up to `Haste` times as fast as real time.
class Online : public Play {
 protected:
  Online() { NetworkDispatcher::LoginServerPort = sandbox.LoginPort(); }
  ~Online() override { EndRun(); }

  // Plays frames until the condition holds. After 100 seconds the test fails, and shows what has been logged.
  template <class Condition>
  void Await(const Condition& condition, std::source_location where = std::source_location::current()) {
    using Clock = std::chrono::steady_clock;
    const auto start = Clock::now();
    for (auto last = start; !condition();) {
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
      const auto now = Clock::now();
      Frame(std::min(Haste * std::chrono::duration<float>(now - std::exchange(last, now)).count(), LongestFrame));
      if (now - start < std::chrono::seconds(100)) continue;  // for a busy machine
      std::string logged;
      for (const std::string& each : Logged()) logged += each + "\n";
      Snap("NeverCame");
      FAIL() << "it never came, in " << where.file_name() << ":" << where.line() << ". The log:\n" << logged;
    }
  }
  void AwaitShown(const std::string& name) {
    Await([&name] { return IsShown(name); });
  }
  // Clicks the object as soon as it is visible, enabled and not covered.
  void ClickSoon(const std::string& name) {
    Await([&name] { return Hand::Click(name).empty(); });
  }
  void AwaitScene(const std::string& name) {
    Await([&name] { return Engine::SceneName() == name; });
  }

  // Returns how many of the warnings on the screen contain this text.
  static long Said(const std::string& text) {
    return std::ranges::count_if(Engine::Root().AllBelow<WarningDlg>(), [&text](const WarningDlg* each) {
      return Hand::Read(each->Object()).find(text) != std::string::npos;
    });
  }
  void AwaitSaid(const std::string& text) {
    Await([&text] { return Said(text) > 0; });
  }

  // Waits for the dialog that explains why the player is back at the login. `key` is the key of its text.
  void AwaitReason(const std::string& key) {
    Await([&key] { return IsShown("ConfirmDlg") && Read("LableTips") == Texts::Get(key); });
  }

  static constexpr float LongestFrame = 0.05f;  // in seconds of game time
  float Haste = 4;  // while a test waits, game time passes at most this many times as fast as real time
  Sandbox sandbox;
};
