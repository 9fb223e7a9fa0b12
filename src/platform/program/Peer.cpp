#include "platform/program/Peer.h"

#include <poll.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <utility>

#include "platform/base/Text.h"

Peer::Peer() {
  const char* variable = std::getenv("SCRIPT_PEER");  // two file descriptors, to write and to read: "3 4"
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

// Reads what has arrived of the next answer. Returns the answer when it is complete, or when the peer has ended.
std::optional<std::string> Peer::TakeAnswer() {
  constexpr int DontWait = 0;
  pollfd input{m_from, POLLIN, 0};
  while (poll(&input, 1, DontWait) == 1) {
    char letter = 0;
    const bool has_peer_ended = read(m_from, &letter, 1) != 1;
    if (has_peer_ended || letter == '\n') return std::exchange(m_answer, {});
    m_answer += letter;
  }
  return std::nullopt;
}
