#pragma once

#include <optional>
#include <string>
#include <string_view>

// A connection to another program, the peer, which answers each line with one line. An example is the test server. The
// shell script `play` starts both programs, and connects them: it sets the environment variable SCRIPT_PEER to two file
// descriptors, such as "3 4". The first is for writing to the peer, the second for reading from it.
class Peer {
 public:
  Peer();

  // Sends a line to the peer program. Returns false if this program was started without a peer, or if the peer has
  // ended.
  bool Tell(std::string_view line);
  // Returns the peer's answer, which is one line. Returns nothing if the whole line has not arrived yet. If the peer
  // program has ended, returns what has arrived of its last line, perhaps "".
  std::optional<std::string> TakeAnswer();

 private:
  // File descriptors, for writing to the peer and for reading its answers. -1 if there is no peer.
  int m_to = -1, m_from = -1;
  std::string m_answer;  // the part of the next answer that has arrived
};
