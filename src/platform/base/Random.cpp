/*
 * Seeds one shared generator from the system's random device on first use.
 */
#include "platform/base/Random.h"

#include <random>

Random& Random::Shared() {
  static Random shared(static_cast<std::int64_t>(std::random_device{}()) << 32 | std::random_device{}());
  return shared;
}
