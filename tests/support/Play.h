#pragma once

#include <gtest/gtest.h>

#include <mutex>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/scene/Engine.h"
#include "platform/ui/Ui.h"
#include "platform/ui/touch/Hand.h"
#include "tests/support/HandClock.h"

// A test that plays: it begins with an empty scene, touches what stands on it by name, and reads what a player would
// read. Nothing of it is left for the next test.
//
//   TEST_F(Play, ABoughtRowLeavesTheShop) {
//     Open<UIShop>();
//     Click("UIBtnBuy");
//     EXPECT_EQ(Read("UILabelMoney"), "20");
//   }
//
// Time goes by only in Frame, Run and after each Click.
class Play : public testing::Test {
 protected:
  Play();
  ~Play() override;

  // Creates a panel from its template, or else in its default look, and shows it for a frame.
  template <class Kind>
  static Kind& Open(std::string_view path = {}) {
    Template<Kind> original;
    if (path.empty()) {
      original.UseDefaultLook(ClassInfo::Of<Kind>());
    } else {
      original.SetPath(path);
    }
    Kind* created = original.Create(&Engine::Root());
    if (!created) throw std::runtime_error("there is no template " + std::string(path));
    Frame();
    return *created;
  }
  // A tree written as in a template file.
  static SceneObject& Build(std::string xml);

  static void Frame(float seconds = 1.0f / 45) { Engine::Frame(seconds); }
  static void Run(float seconds) { HandClock::Run(seconds); }

  // What a finger does, and a frame. The test fails when something is in the way; see Hand.
  static void Click(std::string_view name) { Do(Hand::Click(name)); }
  static void Press(std::string_view name) { Do(Hand::Press(name)); }
  static void Release(std::string_view name) { Do(Hand::Release(name)); }
  static void Drag(std::string_view name, Vec2 units) { Do(Hand::Drag(name, units)); }
  static void Type(std::string_view name, std::string_view text) { Do(Hand::Type(name, text)); }
  static void Back();

  // What stands on a label, a button or in a text field. "(hidden)" where nothing of the name is shown.
  static std::string Read(std::string_view name) { return Hand::Find(name) ? Hand::Read(name) : "(hidden)"; }
  static bool IsShown(std::string_view name) { return Hand::Find(name) != nullptr; }

  // Writes the last frame to SCREENSHOTS/<name>.png, where that variable names a folder. To look at a screen.
  static void Snap(std::string_view name);

  // The lines logged since the last call, without their time. An error line that is not taken so fails the test.
  std::vector<std::string> Logged();
  void ForgetLog();  // but not its errors

 private:
  static void Do(const std::string& problem);

  std::mutex m_lock;  // of the lines, which the threads of the network log, too
  std::vector<std::string> m_logged, m_errors;
};
