#pragma once

#include <cstdint>
#include <vector>

// What the sandbox answers a grown tribe, to be bent. The first call asks it, and leaves no records behind.
struct Answers {
  std::vector<std::uint8_t> Tribe;                // a message with its record, from before the first request
  std::vector<std::vector<std::uint8_t>> Frames;  // each with its request; see HandleAnswer
};
const Answers& GoodAnswers();
