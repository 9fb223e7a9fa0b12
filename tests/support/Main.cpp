#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// Each test program starts at noon of the same day, unless CLOCK is set already, so that no result depends on the time
// of day. The sandbox inherits this variable. It is set before all static variables are initialised, since some of them
// read the clock.
[[gnu::constructor(101)]] void BeginAtNoon() { setenv("CLOCK", "2026-03-10 12:00", 0); }

}  // namespace

int main(int count, char** arguments) {
  testing::InitGoogleTest(&count, arguments);
  return RUN_ALL_TESTS();
}
