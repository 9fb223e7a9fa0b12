#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/program/Peer.h"

// Plays the game like a person, from a list of commands, one in each line:
//
//   click NAME                 taps the object
//   touch NAME                 taps at the place of the object, even if something else covers it
//   touch-until GOAL NAME...   taps like "touch", again and again, until the object GOAL is visible; each time at the
//                              first of the named objects that is on the screen
//   press NAME                 puts a finger on the object and keeps it there
//   release NAME               moves the finger of "press" to the object, and lifts it there. If the object cannot be
//                              touched, lifts the finger where it is
//   drag NAME DX DY            puts a finger on the object, moves it by DX to the right and DY up, and lifts it
//   pinch NAME UNITS           puts a finger on the object and another beside it, and spreads them by UNITS, or
//                              pinches them if UNITS is negative
//   roll NAME STEPS            turns the mouse wheel over the object, up if STEPS is positive
//   type NAME TEXT             replaces the text of a text field
//   back                       presses the Back key
//   wait SECONDS               waits for this time
//   wait-for NAME [SECONDS]    waits until the object is visible; fails after this time, or after 30 seconds
//   expect NAME TEXT           waits until the object shows exactly this text
//   dump [NAME]                prints all visible objects, or only this object and those below it
//   screenshot FILE.png        saves a picture of the screen
//   tell WORDS                 sends the words to another program, such as the test server, and waits until it answers
//                              "ok"; fails at any other answer. See Peer
//   tolerate TEXT              from now on, ignores logged errors that contain the text. This is only needed with the
//                              option --strict, which makes the script fail if an error is logged
//   haste TIMES                lets the game run up to TIMES times as fast from now on
//   quit                       ends the game
//
// NAME is the name of a visible object, or a path such as Panel/Button. DX, DY and UNITS are distances in UI units. If
// a command cannot be carried out yet, because the object is not visible or something covers it, the command is tried
// again for up to 30 seconds. Only "release" and "dump" are not tried again.
//
// "haste" makes only the game faster: dates and servers keep the real time. "wait" takes less real time then, but the
// time limits of the other commands do not become shorter.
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
  std::string m_text;  // what was read from the script's file, but not executed yet
  std::string m_line;
  int m_line_number = 0;
  float m_retry_seconds = 0;  // for how many more seconds the present command is tried again; 0 if it is done
  int m_taps = 0;             // how often the present command "touch-until" has tapped
  float m_haste = 1;          // how many times as fast as in real time the game is to run
  // If a command waits: the seconds until the script goes on. But if m_ends_wait is set, this is its time limit, after
  // which the script fails.
  float m_wait_seconds = 0;
  // Set if a command waits for something, such as an object that has to appear. Called in each frame until it returns
  // true or the time is over. When it returns true, the script goes on, unless the function has just ended the script
  // with an error. The command "tell" does that if another program has sent a wrong answer.
  std::function<bool()> m_ends_wait;
  std::string m_timeout_message;  // the error message if m_ends_wait does not return true within the time limit
  Peer m_peer;
  bool m_is_strict = false;              // whether the script fails if an error is logged
  std::vector<std::string> m_tolerated;  // logged errors that contain one of these texts are ignored
  bool m_is_over = false;
  std::string m_failure;
};
