#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/program/Peer.h"

// Plays the game in place of a person: follows a list of commands, one a line, in real time.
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
// "touch" taps where the object stands, whatever lies there. "touch-until" does so with whichever of the objects
// is shown, again and again, until the goal is.
// "tell" hands a line to a Peer and waits for its "ok". "tolerate" excuses errors in the log that hold the text.
// "haste" lets the game and the script run up to so many times as fast; dates and servers keep the real time, and the
// script's patience lasts as long in it as ever.
// NAME is that of a shown object, or a path Parent/Child. What has to be touched may come late, or be covered for a
// while: a command waits for it for 30 seconds. Empty lines and those that begin with # are left out.
class Script {
 public:
  // A file, or "-" for standard input, which may come slowly. Throws std::runtime_error when it cannot be read.
  explicit Script(const std::string& file);
  ~Script();
  Script(const Script&) = delete;
  Script& operator=(const Script&) = delete;

  // Once a frame, before it, with the seconds that the frame counts. Each command has a frame of its own.
  void Step(float seconds);

  // From now on a line logged at error level is a failure, unless it holds one of these texts.
  void FailOnErrors(std::vector<std::string> tolerated);

  float Haste() const { return m_haste; }             // 1 in real time
  const std::string& Line() const { return m_line; }  // the latest command
  bool IsOver() const { return m_is_over; }
  // "script.txt:3: click UIBtnLogin: ...", once a command has failed; nothing runs after that.
  const std::string& Failure() const { return m_failure; }

 private:
  using Words = std::vector<std::string_view>;
  struct Command;
  static const Command Commands[];

  bool ReadLine();  // into m_line; false while there is none
  void Run();
  void Fail(const std::string& problem);
  void CheckLog();
  std::string_view RestAfter(std::string_view word) const;  // of m_line
  // Each answers with what went wrong, or "".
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
  bool m_at_end = false;
  std::string m_text;  // read and not yet run
  std::string m_line;
  int m_line_number = 0;
  float m_patience = 0;  // with the command that m_line holds, while it cannot be done
  int m_touches = 0;     // of that command
  float m_haste = 1;
  float m_wait = 0;
  std::function<bool()> m_awaited;  // what m_wait is the patience for
  std::string m_if_too_late;
  Peer m_peer;
  bool m_is_strict = false;
  std::vector<std::string> m_tolerated;
  bool m_is_over = false;
  std::string m_failure;
};
