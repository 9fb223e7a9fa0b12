#include "platform/base/Event.h"

#include <algorithm>

#include "platform/base/LiveCounts.h"

struct EventBase::Subscription {
  Subscription(const Listener* owner, std::weak_ptr<Subscriptions> event, EventHandler handler)
      : Owner(owner), Event(std::move(event)), Handler(std::move(handler)) {
    ++LiveCounts::Subscriptions;
  }

  const Listener* Owner;  // the object that listens; may be deleted once the subscription is over
  std::weak_ptr<Subscriptions> Event;
  EventHandler Handler;
  // Ended by StopListening or Clear, or replaced because ListenOnce was called again with the same function.
  bool HasEnded = false;
  bool IsForOnce = false;  // created by ListenOnce, so it ends with the first call
  bool WasCalled = false;  // only set if IsForOnce, just before the call
  std::string FunctionId;  // identifies the member function that was passed to ListenOnce; "" for other handlers

  // Calls the handler. An exception is logged, so that the other handlers are still called.
  void Call(void* const* arguments) {
    if (IsForOnce) EndByCall();
    try {
      Handler(arguments);
    } catch (...) {
      ReportException(HasEnded ? "ended listener" : Owner->Describe());
    }
  }

  bool IsOver() const { return HasEnded || WasCalled; }
  void End() {
    if (!IsOver()) --LiveCounts::Subscriptions;
    HasEnded = true;
  }
  void EndByCall() {
    if (!IsOver()) --LiveCounts::Subscriptions;
    WasCalled = true;
  }
};

struct EventBase::Subscriptions {
  std::vector<std::shared_ptr<Subscription>> List;
  int RaisesUnderWay = 0;  // how many calls of Raise are running; List must not shrink until they end

  void DropEnded() {
    std::erase_if(List, [](const auto& each) { return each->IsOver(); });
  }
};

namespace {

// Before a full list grows, removes the subscriptions that are over.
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

// Calls `before_handlers`, if it is given, and then the handlers. Each of these functions may change the subscriptions,
// and even destroy the event.
void EventBase::Raise(void* const* arguments, const std::function<void()>& before_handlers) const {
  // This pointer keeps the list alive if a handler destroys the event.
  const std::shared_ptr<Subscriptions> subscriptions = m_subscriptions;
  if (!subscriptions) {
    if (before_handlers) before_handlers();
    return;
  }
  const std::size_t count = subscriptions->List.size();  // handlers that are added from now on wait for the next raise
  ++subscriptions->RaisesUnderWay;
  if (before_handlers) before_handlers();
  bool has_ended_ones = false;
  for (std::size_t i = 0; i < count; ++i) {
    const std::shared_ptr<Subscription> each = subscriptions->List[i];
    if (!each->IsOver()) each->Call(arguments);
    if (each->IsOver()) has_ended_ones = true;
  }
  --subscriptions->RaisesUnderWay;
  // The list must not become shorter while another call of Raise is going through it.
  if (has_ended_ones && subscriptions->RaisesUnderWay == 0) subscriptions->DropEnded();
}

Listener::~Listener() { StopListening(); }

// Adds a subscription to the lists of both the event and this listener, as either may be destroyed first.
EventBase::Subscription& Listener::Subscribe(EventBase& event, EventHandler handler) {
  if (!event.m_subscriptions) event.m_subscriptions = std::make_shared<EventBase::Subscriptions>();
  EventBase::Subscriptions& of_event = *event.m_subscriptions;
  if (of_event.RaisesUnderWay == 0) MakeRoom(of_event.List);
  MakeRoom(m_subscriptions);
  m_subscriptions.push_back(std::make_shared<EventBase::Subscription>(this, event.m_subscriptions, std::move(handler)));
  of_event.List.push_back(m_subscriptions.back());
  return *m_subscriptions.back();
}

// Subscribes the handler for a single call. If the listener has already subscribed the same member function
// (`function_id`) in this way, that earlier subscription ends.
void Listener::SubscribeOnce(EventBase& event, EventHandler handler, std::string function_id) {
  if (event.m_subscriptions && !function_id.empty()) {
    for (const auto& each : event.m_subscriptions->List) {
      if (each->Owner == this && each->FunctionId == function_id) each->End();
    }
  }
  EventBase::Subscription& added = Subscribe(event, std::move(handler));
  added.IsForOnce = true;
  added.FunctionId = std::move(function_id);
}

void Listener::StopListening(EventBase& event) {
  if (!event.m_subscriptions) return;
  // Searches the listener's list, not the event's: some events have very many listeners, but most listeners have only a
  // few events.
  for (const auto& each : m_subscriptions) {
    if (!each->HasEnded && each->Event.lock() == event.m_subscriptions) each->End();
  }
}

void Listener::StopListening() {
  for (const auto& each : m_subscriptions) each->End();
  m_subscriptions.clear();
}
