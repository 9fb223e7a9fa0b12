#pragma once

#include <optional>
#include <string>
#include <string_view>

// A connection to another program, such as the test server, which answers each line with one line. The two programs are
// started by a third one. It sets the environment variable SCRIPT_PEER to two file descriptors, such as "3 4": the
// first for writing to the other program, the second for reading from it.
class Peer {
 public:
  Peer();

  // Sends a line. Returns false if there is no other program, or it has ended.
  bool Tell(std::string_view line);
  // Returns the answer, or nothing if its line has not arrived in full yet. If the other program has ended, returns the
  // part that has arrived, or "".
  std::optional<std::string> TakeAnswer();

 private:
  int m_to = -1, m_from = -1;
  std::string m_answer;  // the part of the next answer that has arrived
};
