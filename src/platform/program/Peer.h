#pragma once

#include <optional>
#include <string>
#include <string_view>

// A connection to another program, such as the test server, which answers each line with one line.
class Peer {
 public:
  Peer();

  // Sends a line to the peer program. Returns false if this program was started without a peer, or if the peer has
  // ended.
  bool Tell(std::string_view line);
  // Returns nothing until the whole answer has arrived. If the peer has ended, returns what there is, perhaps "".
  std::optional<std::string> TakeAnswer();

 private:
  // File descriptors, for writing to the peer and for reading its answers. -1 if there is no peer.
  int m_to = -1, m_from = -1;
  std::string m_answer;  // the part of the next answer that has arrived
};
