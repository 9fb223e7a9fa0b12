#include "platform/net/Workers.h"

#include <asio/post.hpp>
#include <exception>
#include <string>

#include "platform/base/Log.h"
#include "platform/net/WorkersContext.h"

namespace {

// Each thread runs this until the pool is stopped. If a job throws, that ends run(), which is then called again.
void RunJobs(Workers::Context& context) {
  for (;;) {
    try {
      context.run();
      return;
    } catch (const std::exception& error) {
      Log::Write(LogLevel::Error, std::string("a job failed: ") + error.what());
    }
  }
}

}  // namespace

Workers::Workers(int threads) : m_context(std::make_shared<Context>(threads)) {
  for (int i = 0; i < threads; ++i) m_threads.emplace_back(RunJobs, std::ref(*m_context));
}

Workers::~Workers() {
  Stop();
  m_context->DropJobs();
}

void Workers::Stop() {
  m_context->stop();
  for (std::thread& thread : m_threads) thread.join();
  m_threads.clear();
}

void Workers::Post(std::function<void()> job) { asio::post(*m_context, std::move(job)); }
