#pragma once

#include <utility>

#include "net/protocol/Requests.h"

// Shortens the time after which a request without an answer counts as lost, until the end of the block.
class Impatience {
 public:
  explicit Impatience(double seconds) : m_usual(std::exchange(Requests::AnswerTimeout, seconds)) {}
  ~Impatience() { Requests::AnswerTimeout = m_usual; }
  Impatience(const Impatience&) = delete;
  Impatience& operator=(const Impatience&) = delete;

 private:
  const double m_usual;
};
