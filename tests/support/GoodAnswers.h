#pragma once

#include <cstdint>
#include <vector>

// Correct replies of the servers, at least one for every reply handler of the client. Tests damage them and pass them
// to the handlers.
struct Answers {
  std::vector<std::uint8_t> Tribe;  // a message with the record of the tribe that the replies are for
  // One packet for each reply. Its content: the length of the request's fields as one byte, those fields, and then the
  // fields of the reply.
  std::vector<std::vector<std::uint8_t>> Frames;
};
// The first call creates the replies, with the code of our test server, the sandbox. It clears all records of this
// process.
const Answers& GoodAnswers();
