#pragma once

#include <optional>
#include <string>
#include <string_view>

// A connection to another program, such as the test server, which answers each line with another line. The program that
// has started both sets the environment variable SCRIPT_PEER="3 4": the file descriptors for writing and for reading.
class Peer {
 public:
  Peer();

  // Sends a line. Returns false if there is no other program, or it has ended.
  bool Tell(std::string_view line);
  // Returns the answer, or nothing if it has not arrived yet.
  std::optional<std::string> TakeAnswer();

 private:
  int m_to = -1, m_from = -1;
  std::string m_answer;  // the part that has arrived
};
