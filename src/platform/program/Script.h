#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/program/Peer.h"

// Plays the game like a person, from a list of commands, one in each line:
//
//   click NAME                 taps the object at a place where nothing covers it
//   touch NAME                 taps the screen where the object is, even if something else covers it there
//   touch-until GOAL NAME...   taps at the first of the objects that is on the screen, until GOAL is visible
//   press NAME                 puts a finger on the object and keeps it there
//   release NAME               moves the finger of "press" to the object, and lifts it
//   drag NAME DX DY            drags the object by DX to the right and DY up
//   pinch NAME UNITS           spreads two fingers on the object, or pinches them if UNITS is negative
//   roll NAME STEPS            turns the mouse wheel over the object, up if STEPS is positive
//   type NAME TEXT             replaces the text of a text field
//   back                       presses the Back key
//   wait SECONDS               waits this long, or less if "haste" has sped up the game
//   wait-for NAME [SECONDS]    waits until the object is visible, for 30 seconds at most if there is no other limit
//   expect NAME TEXT           waits until the object shows exactly this text
//   dump [NAME]                prints all visible objects, or only this object and those below it
//   screenshot FILE.png        saves a picture of the screen
//   tell WORDS                 sends the words to the test server, and waits for the answer "ok"
//   tolerate TEXT              from now on, logged errors that contain the text do not make the script fail
//   haste TIMES                lets the game run up to TIMES times as fast from now on
//   quit                       ends the game
//
// NAME is the name of a visible object, or a path such as Panel/Button. Distances are in UI units. If an object cannot
// be used yet, the command is tried again for up to 30 seconds, except for "release" and "dump". Lines that begin with
// # are ignored.
class Script {
 public:
  // `file` is the path of the script, or "-" for standard input. Throws std::runtime_error if the file cannot be
  // opened.
  explicit Script(const std::string& file);
  ~Script();
  Script(const Script&) = delete;
  Script& operator=(const Script&) = delete;

  // Runs the next command, or goes on with the last one if that is not done. To be called before each frame, with the
  // seconds that are passed to Engine::Frame.
  void Step(float seconds);

  // Makes the script fail if an error is logged, unless the error contains one of these texts.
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
  float m_retry_seconds = 0;  // for how many more seconds the present command is repeated if it fails
  int m_taps = 0;             // how often the present command "touch-until" has tapped
  float m_haste = 1;          // how many times as fast as in real time the game is to run
  // For how many seconds a command still waits. If m_awaited_condition is set, the script fails after this time.
  float m_wait_seconds = 0;
  // What a command waits for: called in each frame until it returns true or the time is over.
  std::function<bool()> m_awaited_condition;
  std::string m_timeout_message;  // the error message if m_awaited_condition does not return true within the time limit
  Peer m_peer;
  bool m_is_strict = false;              // whether the script fails if an error is logged
  std::vector<std::string> m_tolerated;  // logged errors that contain one of these texts are ignored
  bool m_is_over = false;
  std::string m_failure;
};
