#include "platform/program/Peer.h"

#include <poll.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <utility>

#include "platform/base/Text.h"

Peer::Peer() {
  const char* variable = std::getenv("SCRIPT_PEER");
  const auto descriptors = Split(variable ? variable : "", ' ');
  if (descriptors.size() != 2) return;
  m_to = ParseInt(descriptors[0]).value_or(-1);
  m_from = ParseInt(descriptors[1]).value_or(-1);
  std::signal(SIGPIPE, SIG_IGN);  // Otherwise, writing to a peer that has ended would end this program.
}

bool Peer::Tell(std::string_view line) {
  const std::string text = std::string(line) + "\n";
  return m_to >= 0 && write(m_to, text.data(), text.size()) == std::ssize(text);
}

// Reads what has arrived, letter by letter up to the end of a line, and never waits for more.
std::optional<std::string> Peer::TakeAnswer() {
  pollfd source{m_from, POLLIN, 0};
  while (poll(&source, 1, 0) == 1) {
    char letter = 0;
    // If the other program has ended, there is nothing to read, and the answer ends here, too.
    const bool is_complete = read(m_from, &letter, 1) != 1 || letter == '\n';
    if (is_complete) return std::exchange(m_answer, {});
    m_answer += letter;
  }
  return std::nullopt;
}
