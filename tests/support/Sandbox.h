#pragma once

#include <string>

// Starts the sandbox as another process, which only this test uses. The sandbox is the small server that comes with the
// game, for playing and testing: a login server and a game server in one program. Tell sends it commands. For example:
//
//   Sandbox sandbox;
//   Connect("127.0.0.1", sandbox.LoginPort());
//   sandbox.Tell("game silent");
//
// sandbox/Commands.h lists the commands.
class Sandbox {
 public:
  Sandbox();
  Sandbox(const Sandbox&) = delete;
  Sandbox& operator=(const Sandbox&) = delete;
  ~Sandbox();

  int LoginPort() const { return m_port; }
  void Tell(const std::string& command);  // runs a command, and returns when the sandbox has done it
  // Starts the sandbox again, with a new world and a new port. Tables in `content_folder` replace the game's own.
  void RestartWith(const std::string& content_folder);

 private:
  void Start(std::string content_folder);
  void Stop();
  std::string ReadLine();

  int m_process = 0;
  int m_commands = -1;  // the pipe to the standard input of the process
  int m_answers = -1;   // the pipe from its standard output
  int m_port = 0;
};
