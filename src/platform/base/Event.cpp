#include "platform/base/Event.h"

#include <algorithm>

#include "platform/base/LiveCounts.h"

struct EventBase::Subscription {
  Subscription(const Listener* owner, std::weak_ptr<Subscriptions> among, EventHandler handler)
      : Owner(owner), Among(std::move(among)), Handler(std::move(handler)) {
    ++LiveCounts::Subscriptions;
  }

  const Listener* Owner;
  std::weak_ptr<Subscriptions> Among;
  EventHandler Handler;
  bool Ended = false;  // by its owner, which may be gone, or by the event
  bool IsForOnce = false;
  bool Called = false;   // for the only time
  std::string Function;  // the member function that is called once, as bytes

  bool IsOver() const { return Ended || Called; }
  void SetOver(bool& reason) {
    if (!IsOver()) --LiveCounts::Subscriptions;
    reason = true;
  }
  void End() { SetOver(Ended); }
};

struct EventBase::Subscriptions {
  std::vector<std::shared_ptr<Subscription>> List;
  int Raising = 0;

  void DropEnded() {
    std::erase_if(List, [](const auto& each) { return each->IsOver(); });
  }
};

namespace {

// Drops what is over from a full list, and leaves it half empty, so that this is seldom needed.
template <class List>
void MakeRoom(List& list) {
  if (list.size() < list.capacity()) return;
  std::erase_if(list, [](const auto& each) { return each->IsOver(); });
  list.reserve(2 * list.size());
}

}  // namespace

EventBase::~EventBase() = default;

void EventBase::Clear() {
  if (!m_subscriptions) return;
  for (const auto& each : m_subscriptions->List) each->End();
}

bool EventBase::HasListeners() const {
  return m_subscriptions &&
         std::ranges::any_of(m_subscriptions->List, [](const auto& each) { return !each->IsOver(); });
}

void EventBase::Raise(void* const* arguments, const std::function<void()>& first) const {
  const std::shared_ptr<Subscriptions> subscriptions = m_subscriptions;  // a handler may end the event itself
  const std::size_t count = subscriptions ? subscriptions->List.size() : 0;
  if (subscriptions) ++subscriptions->Raising;
  if (first) first();
  if (!subscriptions) return;
  bool any_over = false;
  for (std::size_t i = 0; i < count; ++i) {
    const std::shared_ptr<Subscription> each = subscriptions->List[i];
    if (!each->IsOver()) {
      if (each->IsForOnce) each->SetOver(each->Called);
      try {
        each->Handler(arguments);
      } catch (...) {
        ReportException(each->Ended ? "ended listener" : each->Owner->Describe());
      }
    }
    any_over |= each->IsOver();
  }
  if (--subscriptions->Raising == 0 && any_over) subscriptions->DropEnded();
}

Listener::~Listener() { StopListening(); }

EventBase::Subscription& Listener::Subscribe(EventBase& event, EventHandler handler) {
  if (!event.m_subscriptions) event.m_subscriptions = std::make_shared<EventBase::Subscriptions>();
  EventBase::Subscriptions& others = *event.m_subscriptions;
  if (others.Raising == 0) MakeRoom(others.List);
  MakeRoom(m_subscriptions);
  m_subscriptions.push_back(std::make_shared<EventBase::Subscription>(this, event.m_subscriptions, std::move(handler)));
  others.List.push_back(m_subscriptions.back());
  return *m_subscriptions.back();
}

void Listener::SubscribeOnce(EventBase& event, EventHandler handler, std::string function) {
  if (event.m_subscriptions && !function.empty()) {
    for (const auto& each : event.m_subscriptions->List) {
      if (each->Owner == this && each->Function == function) each->End();
    }
  }
  EventBase::Subscription& added = Subscribe(event, std::move(handler));
  added.IsForOnce = true;
  added.Function = std::move(function);
}

void Listener::StopListening(EventBase& event) {
  if (!event.m_subscriptions) return;
  // By the listener's own list: thousands may listen to one unit, but nobody listens to thousands.
  for (const auto& each : m_subscriptions) {
    if (!each->Ended && each->Among.lock() == event.m_subscriptions) each->End();
  }
}

void Listener::StopListening() {
  for (const auto& each : m_subscriptions) each->End();
  m_subscriptions.clear();
}
