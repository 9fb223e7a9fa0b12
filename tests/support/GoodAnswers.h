#pragma once

#include <cstdint>
#include <vector>

// What servers tell a grown tribe, to be bent: something for every handler. The first call asks the sandbox, and leaves
// no records behind.
struct Answers {
  std::vector<std::uint8_t> Tribe;                // a message with its record, from before the first request
  std::vector<std::vector<std::uint8_t>> Frames;  // the payloads: a request's length in a byte, its fields, the reply
};
const Answers& GoodAnswers();
