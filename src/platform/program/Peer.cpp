#include "platform/program/Peer.h"

#include <poll.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <utility>

#include "platform/base/Text.h"

Peer::Peer() {
  const char* named = std::getenv("SCRIPT_PEER");
  const auto descriptors = Split(named ? named : "", ' ');
  if (descriptors.size() != 2) return;
  m_to = ParseInt(descriptors[0]).value_or(-1);
  m_from = ParseInt(descriptors[1]).value_or(-1);
  std::signal(SIGPIPE, SIG_IGN);  // its end is not ours
}

bool Peer::Tell(std::string_view line) {
  const std::string whole = std::string(line) + "\n";
  return m_to >= 0 && write(m_to, whole.data(), whole.size()) == std::ssize(whole);
}

std::optional<std::string> Peer::TakeAnswer() {
  for (pollfd source{m_from, POLLIN, 0}; poll(&source, 1, 0) == 1;) {
    char letter = 0;
    if (read(m_from, &letter, 1) != 1 || letter == '\n') return std::exchange(m_answer, {});
    m_answer += letter;
  }
  return std::nullopt;
}
