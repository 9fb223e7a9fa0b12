#include "platform/base/Event.h"

#include <algorithm>

struct EventBase::Handler {
  const Listener* Owner;
  std::function<void(void* const* arguments)> Call;
  bool Ended = false;  // by its owner, which may be gone, or by the event
  bool IsForOnce = false;
  bool Called = false;   // for the only time
  std::string Function;  // the member function that is called once, as bytes

  bool IsOver() const { return Ended || Called; }
};

struct EventBase::Handlers {
  std::vector<std::shared_ptr<Handler>> List;
  int Raising = 0;

  void DropEnded() {
    std::erase_if(List, [](const auto& each) { return each->IsOver(); });
  }
};

EventBase::~EventBase() = default;

void EventBase::Clear() {
  if (!m_handlers) return;
  for (const auto& each : m_handlers->List) each->Ended = true;
}

bool EventBase::HasListeners() const {
  return m_handlers && std::ranges::any_of(m_handlers->List, [](const auto& each) { return !each->IsOver(); });
}

void EventBase::Raise(void* const* arguments, const std::function<void()>& first) const {
  const std::shared_ptr<Handlers> handlers = m_handlers;  // a handler may end the event itself
  const std::size_t count = handlers ? handlers->List.size() : 0;
  if (handlers) ++handlers->Raising;
  if (first) first();
  if (!handlers) return;
  bool any_over = false;
  for (std::size_t i = 0; i < count; ++i) {
    const std::shared_ptr<Handler> handler = handlers->List[i];
    if (!handler->IsOver()) {
      handler->Called = handler->IsForOnce;
      try {
        handler->Call(arguments);
      } catch (...) {
        ReportException(handler->Ended ? "ended listener" : handler->Owner->Describe());
      }
    }
    any_over |= handler->IsOver();
  }
  if (--handlers->Raising == 0 && any_over) handlers->DropEnded();
}

Listener::~Listener() { StopListening(); }

EventBase::Handler& Listener::Add(EventBase& event, Call call) {
  if (!event.m_handlers) event.m_handlers = std::make_shared<EventBase::Handlers>();
  EventBase::Handlers& handlers = *event.m_handlers;
  if (handlers.Raising == 0 && handlers.List.size() == handlers.List.capacity()) handlers.DropEnded();
  if (m_handlers.size() == m_handlers.capacity()) {
    std::erase_if(m_handlers, [](const auto& each) { return each->IsOver(); });
  }
  m_handlers.push_back(std::make_shared<EventBase::Handler>(EventBase::Handler{this, std::move(call)}));
  handlers.List.push_back(m_handlers.back());
  return *m_handlers.back();
}

void Listener::AddOnce(EventBase& event, Call call, std::string function) {
  if (event.m_handlers && !function.empty()) {
    for (const auto& each : event.m_handlers->List) each->Ended |= each->Owner == this && each->Function == function;
  }
  EventBase::Handler& added = Add(event, std::move(call));
  added.IsForOnce = true;
  added.Function = std::move(function);
}

void Listener::StopListening(EventBase& event) {
  if (!event.m_handlers) return;
  for (const auto& each : event.m_handlers->List) each->Ended |= each->Owner == this;
}

void Listener::StopListening() {
  for (const auto& each : m_handlers) each->Ended = true;
  m_handlers.clear();
}
