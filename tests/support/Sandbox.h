#pragma once

#include <string>

// A login and a game server of this test's own, in another process, and told what to do as its standard input is.
//
//   Sandbox sandbox;
//   Connect("127.0.0.1", sandbox.LoginPort());
//   sandbox.Tell("game silent");
//
// All that it can be told stands in sandbox/Commands.h.
class Sandbox {
 public:
  Sandbox();
  Sandbox(const Sandbox&) = delete;
  Sandbox& operator=(const Sandbox&) = delete;
  ~Sandbox();

  int LoginPort() const { return m_port; }
  void Tell(const std::string& command);  // returns once it is done
  // A new world on a new port, in which the tables of that folder replace the game's.
  void RestartWith(const std::string& content_folder);

 private:
  void Start(std::string content_folder);
  void Stop();
  std::string ReadLine();

  int m_process = 0;
  int m_commands = -1;  // pipes
  int m_answers = -1;
  int m_port = 0;
};
