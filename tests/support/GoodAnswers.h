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
// Returns correct replies, for tests that damage them. The first call creates these replies with the code of our test
// server, the sandbox, and removes all records of this process.
const Answers& GoodAnswers();
