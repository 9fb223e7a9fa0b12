#pragma once

#include <cstdint>
#include <vector>

// What the sandbox answers a grown tribe, to be bent. The first call asks it, and leaves no records behind.
struct Answers {
  std::vector<std::uint8_t> Tribe;                // a message with its record, from before the first request
  std::vector<std::vector<std::uint8_t>> Frames;  // the payloads: a request's length in a byte, its fields, the reply
};
const Answers& GoodAnswers();

// One good message for each handler there is, as far as a tribe or a list of texts is one, and the answers.
std::vector<std::vector<std::uint8_t>> GoodMessages();
