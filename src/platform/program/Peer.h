#pragma once

#include <optional>
#include <string>
#include <string_view>

// A connection to another program, the peer, which answers each line with one line. An example is the test server. Both
// programs are started by a third one. The environment variable SCRIPT_PEER has two file descriptors, such as "3 4":
// the first for writing to the peer, the second for reading from it.
class Peer {
 public:
  Peer();

  // Sends a line to the peer program. Returns false if this program was started without a peer, or if the peer has
  // ended.
  bool Tell(std::string_view line);
  // Returns the peer's answer, or nothing if the line is not complete yet. If the peer program has ended, returns what
  // has arrived of its last line, perhaps "".
  std::optional<std::string> TakeAnswer();

 private:
  // File descriptors, for writing to the peer and for reading its answers. -1 if there is no peer.
  int m_to = -1, m_from = -1;
  std::string m_answer;  // the part of the next answer that has arrived
};
