#pragma once

#include <asio/executor_work_guard.hpp>
#include <asio/io_context.hpp>

#include "platform/net/Workers.h"

// The queue from which the threads of Workers take their jobs. It exists until the Workers and all sockets that use it
// are gone.
class Workers::Context : public asio::io_context {
 public:
  explicit Context(int threads) : asio::io_context(threads) {}
  void DropJobs() { shutdown(); }  // destroys the waiting jobs, with all objects that they own

 private:
  // Keeps the threads waiting for jobs. Without it they would end when there is nothing to do.
  asio::executor_work_guard<asio::io_context::executor_type> m_stay_when_idle = asio::make_work_guard(*this);
};
