#pragma once

#include <optional>
#include <string>
#include <string_view>

// Another program that takes a line and answers with one, such as the server that was started with the game. Whoever
// has started both names the two descriptors that lead there and back in the environment: SCRIPT_PEER="3 4".
class Peer {
 public:
  Peer();

  // False when there is none, or it has ended.
  bool Tell(std::string_view line);
  // Does not wait: none while it has not come.
  std::optional<std::string> TakeAnswer();

 private:
  int m_to = -1, m_from = -1;
  std::string m_answer;  // as far as it has come
};
