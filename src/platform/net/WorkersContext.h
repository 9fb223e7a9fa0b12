#pragma once

#include <asio/executor_work_guard.hpp>
#include <asio/io_context.hpp>

#include "platform/net/Workers.h"

// Lives as long as the last socket that was made on it.
class Workers::Context : public asio::io_context {
 public:
  explicit Context(int threads) : asio::io_context(threads) {}
  void DropJobs() { shutdown(); }  // and with them what they keep alive

 private:
  asio::executor_work_guard<asio::io_context::executor_type> m_stay_when_idle = asio::make_work_guard(*this);
};
