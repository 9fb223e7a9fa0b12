#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/program/Peer.h"

// Plays the game like a person, from a list of commands, one in each line:
//
//   wait SECONDS              wait-for NAME [SECONDS]
//   click NAME                press NAME                 release NAME
//   touch NAME                touch-until GOAL NAME...
//   drag NAME DX DY           type NAME TEXT             back
//   roll NAME STEPS           pinch NAME UNITS
//   dump [NAME]               screenshot FILE.png        quit
//   expect NAME TEXT          tell WORDS                 tolerate TEXT
//   haste TIMES
//
// NAME is the name of a shown object, or a path such as Panel/Button. If an object cannot be touched yet, because it is
// not shown or something covers it, the command is tried again for up to 30 seconds. Only "release" and "dump" do not
// wait.
//
// "touch" taps at the place of the object, and so touches whatever is on top there. "touch-until" does that with the
// first of the named objects that is on the screen, again and again, until GOAL is shown.
//
// "tell" sends a line to the Peer and waits for the answer "ok". "tolerate" ignores logged errors that contain the
// text.
//
// "haste" lets the game run up to TIMES times as fast. Dates and servers keep the real time. "wait" takes less real
// time then, but the time limits of the other commands do not become shorter.
//
// Empty lines and lines that begin with # are ignored.
class Script {
 public:
  // Reads a file, or standard input for "-", whose lines may arrive while the game runs. Throws std::runtime_error if
  // it cannot be opened.
  explicit Script(const std::string& file);
  ~Script();
  Script(const Script&) = delete;
  Script& operator=(const Script&) = delete;

  // Runs the next command, or goes on with the last one if that is not done. To be called before each frame, with the
  // seconds that are passed to Engine::Frame.
  void Step(float seconds);

  // Lets the script fail if an error is logged that contains none of these texts.
  void FailOnErrors(std::vector<std::string> tolerated);

  float Haste() const { return m_haste; }             // how many times as fast the game is to run; 1 for real time
  const std::string& Line() const { return m_line; }  // the last line that was read
  bool IsOver() const { return m_is_over; }
  // Where and why the script has failed: "script.txt:3: click UIBtnLogin: ...". "" if it has not. A failure ends the
  // script.
  const std::string& Failure() const { return m_failure; }

 private:
  using Words = std::vector<std::string_view>;
  struct Command;
  static const Command Commands[];

  bool ReceiveLine();
  bool ReadLine();
  bool ReadCommand();
  bool HasWaited(float seconds, float real_seconds);
  void Run();
  void Fail(const std::string& problem);
  void CheckLog();
  std::string_view RestAfter(std::string_view word) const;
  // The commands. Each returns what went wrong, or "".
  std::string Wait(const Words& words);
  std::string Hasten(const Words& words);
  std::string WaitFor(const Words& words);
  std::string TouchUntil(const Words& words);
  std::string Drag(const Words& words);
  std::string Type(const Words& words);
  std::string Expect(const Words& words);
  std::string Tell(const Words& words);
  std::string Dump(const Words& words);
  std::string Screenshot(const Words& words);

  std::string m_name;
  int m_file = -1;
  bool m_is_file_read = false;
  std::string m_text;  // the text that was read, but not yet run
  std::string m_line;
  int m_line_number = 0;
  float m_retry_seconds = 0;  // for how many more seconds the present command is tried again; 0 if it is done
  int m_taps = 0;             // how often the present command "touch-until" has tapped
  float m_haste = 1;
  float m_wait_seconds = 0;  // seconds until the script goes on or, if m_ends_wait is set, until it fails
  // If set, the script goes on once this returns true. Called in each frame until then.
  std::function<bool()> m_ends_wait;
  std::string m_timeout_message;  // the failure if m_ends_wait does not return true in time
  Peer m_peer;
  bool m_is_strict = false;
  std::vector<std::string> m_tolerated;
  bool m_is_over = false;
  std::string m_failure;
};
