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

// Base of the tests that play the game: they begin with an empty scene, tap objects by their names, and read what a
// player would read. At the end the engine is reset for the next test. OnScene and Online also reset the game. Example:
//
//   TEST_F(Play, APurchaseCostsMoney) {
//     Open<UIShop>();
//     Click("UIBtnBuy");
//     EXPECT_EQ(Read("UILabelMoney"), "20");
//   }
//
// Game time only passes in Frame and Run, and for one frame in each function that opens, builds or touches something.
class Play : public testing::Test {
 protected:
  Play();
  ~Play() override;

  // Creates a panel from the template at `path`, or with its default look if there is no path, and plays a frame.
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
  // Creates objects from XML, which is written as in a template file.
  static SceneObject& Build(std::string xml);

  static void Frame(float seconds = 1.0f / 45) { Engine::Frame(seconds); }
  static void Run(float seconds) { HandClock::Run(seconds); }

  // Each of these functions acts for the player, and plays a frame. The test fails if the object is hidden, disabled or
  // covered. Only the function Release also accepts such objects; see Hand.h.
  static void Click(std::string_view name) { Do(Hand::Click(name)); }
  static void Press(std::string_view name) { Do(Hand::Press(name)); }
  static void Release(std::string_view name) { Do(Hand::Release(name)); }
  static void Drag(std::string_view name, Vec2 units) { Do(Hand::Drag(name, units)); }
  static void Type(std::string_view name, std::string_view text) { Do(Hand::Type(name, text)); }
  static void Back();

  // The text of a label, a button or a text field, or "(hidden)" if no visible object has this name.
  static std::string Read(std::string_view name) { return Hand::Find(name) ? Hand::Read(name) : "(hidden)"; }
  static bool IsShown(std::string_view name) { return Hand::Find(name) != nullptr; }

  // Saves a screenshot as <name>.png, if the environment variable SCREENSHOTS names a folder.
  static void Snap(std::string_view name);

  // Returns the lines that were logged since the last call, without their time. When the test ends, it fails if errors
  // were logged after the last call of this function.
  std::vector<std::string> Logged();
  void ForgetLog();  // discards the logged lines, but errors among them still fail the test at its end

 private:
  // `problem` is the result of a function of Hand.h: empty if it has worked, otherwise an error message. Then the test
  // fails. Plays a frame in both cases.
  static void Do(const std::string& problem);

  std::mutex m_lock;  // guards both lists, as the network threads write log lines, too
  std::vector<std::string> m_logged, m_errors;
};
