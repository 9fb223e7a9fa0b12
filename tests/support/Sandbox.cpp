/*
 * Runs the sandbox server as a child process and exchanges lines with it over two pipes. Tell
 * writes a command and reads its answer before it returns, so commands and answers stay in step. A
 * restart ends the old process first, then replaces the process id, both pipes and the port.
 */
#include "tests/support/Sandbox.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <stdexcept>

#include "platform/base/Number.h"

namespace {

constexpr int AnswerTimeout = 60'000;  // milliseconds; this long because the machine may be busy

}  // namespace

Sandbox::Sandbox() { Start(""); }
Sandbox::~Sandbox() { Stop(); }

void Sandbox::RestartWith(const std::string& content_folder) {
  Stop();
  Start(content_folder);
}

// Starts the process with pipes as its standard input and output, and waits for the line "ready PORT".
void Sandbox::Start(std::string content_folder) {
  int commands[2], answers[2];
  // O_CLOEXEC keeps the original ends out of the child; only the copies made by dup2 stay open
  // there. Otherwise the child would hold the writing end of its own input and never see it end.
  if (pipe2(commands, O_CLOEXEC) != 0 || pipe2(answers, O_CLOEXEC) != 0) throw std::runtime_error("no pipe");
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  posix_spawn_file_actions_adddup2(&files, commands[0], STDIN_FILENO);
  posix_spawn_file_actions_adddup2(&files, answers[1], STDOUT_FILENO);
  // This test program is build/PRESET/tests/NAME, and the sandbox is build/PRESET/sandbox.
  const auto tests = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  std::string program = tests.parent_path() / "sandbox", port = "0";
  char* arguments[] = {program.data(), port.data(), content_folder.empty() ? nullptr : content_folder.data(), nullptr};
  const int problem = posix_spawn(&m_process, program.c_str(), &files, nullptr, arguments, environ);
  posix_spawn_file_actions_destroy(&files);
  // Once the child's ends are closed here too, ReadLine notices at once when the child dies,
  // instead of waiting for the timeout.
  close(commands[0]);
  close(answers[1]);
  m_commands = commands[1];
  m_answers = answers[0];
  if (problem != 0) throw std::runtime_error("there is no " + program);

  const std::string ready = "ready ";
  const std::string line = ReadLine();
  if (!line.starts_with(ready)) throw std::runtime_error("the sandbox does not start: " + line);
  m_port = ParseInt(line.substr(ready.size())).value_or(0);
}

void Sandbox::Stop() {
  // Must come before waitpid: the end of its input is the only sign to quit that the process gets
  // here.
  close(m_commands);
  close(m_answers);
  int status = 0;
  waitpid(m_process, &status, 0);
  EXPECT_EQ(status, 0) << "the sandbox has logged an error";
}

void Sandbox::Tell(const std::string& command) {
  const std::string line = command + "\n";
  if (write(m_commands, line.data(), line.size()) < 0) throw std::runtime_error("the sandbox has ended");
  const std::string answer = ReadLine();
  if (answer != "ok") throw std::runtime_error("the sandbox on \"" + command + "\": " + answer);
}

std::string Sandbox::ReadLine() {
  std::string line;
  for (char letter = 0;;) {
    pollfd arrival{m_answers, POLLIN, 0};
    // Reads single letters, so that nothing after the line break is swallowed. The timeout starts
    // anew for each letter. On a timeout, an error or the end of the pipe, the callers get what
    // has arrived so far, perhaps nothing.
    if (poll(&arrival, 1, AnswerTimeout) != 1 || read(m_answers, &letter, 1) != 1 || letter == '\n') return line;
    line += letter;
  }
}
