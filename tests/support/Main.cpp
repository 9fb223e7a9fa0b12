#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// No test depends on the hour: each program of tests begins at noon of one day, and so does the sandbox that it starts.
// Said first of all, as some of the game's statics ask for the time.
[[gnu::constructor(101)]] void BeginAtNoon() { setenv("CLOCK", "2026-03-10 12:00", 0); }

}  // namespace

int main(int count, char** arguments) {
  testing::InitGoogleTest(&count, arguments);
  return RUN_ALL_TESTS();
}
