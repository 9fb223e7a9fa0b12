#pragma once

#include <concepts>
#include <cstddef>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

// Logs the exception being handled, once for each place and text.
void ReportException(const std::string& where);

// What an event knows of a handler whatever its arguments.
struct HandlerBase {
  const class Listener* Owner = nullptr;
  bool Ended = false;  // by its owner, which may be gone, or by the event
  bool IsForOnce = false;
  bool Called = false;   // for the only time
  std::string Function;  // the member function that is called once, as bytes
  bool IsOver() const { return Ended || Called; }
};

template <class... Arguments>
class Event;

// One who listens to events. Its subscriptions end with it.
class Listener {
 public:
  Listener() = default;
  Listener(const Listener&) {}
  Listener& operator=(const Listener&) { return *this; }
  virtual ~Listener() { StopListening(); }

  // The handler may take fewer arguments than the event has, from the first on: Listen(event, [] { ... }).
  // A member function of the listener is written Listen(event, &MyPanel::OnChange).
  template <class... Arguments, class Handler>
  void Listen(Event<Arguments...>& event, Handler handler) {
    Keep(event.Add(*this, std::move(handler)));
  }
  template <class... Arguments, class Class, class... Parameters>
  void Listen(Event<Arguments...>& event, void (Class::*handler)(Parameters...)) {
    Listen(event, Bind(handler));
  }

  // Makes the handler the only one the event has.
  template <class AnyEvent, class Handler>
  void ListenAlone(AnyEvent& event, Handler handler) {
    event.Clear();
    Listen(event, std::move(handler));
  }

  // For the next raise only. A member function that is asked for again before that is still called once.
  template <class... Arguments, class Handler>
  void ListenOnce(Event<Arguments...>& event, Handler handler) {
    Keep(event.AddOnce(*this, std::move(handler), {}));
  }
  template <class... Arguments, class Class, class... Parameters>
  void ListenOnce(Event<Arguments...>& event, void (Class::*handler)(Parameters...)) {
    std::string function(sizeof handler, '\0');
    std::memcpy(function.data(), &handler, sizeof handler);
    Keep(event.AddOnce(*this, Bind(handler), std::move(function)));
  }

  template <class... Arguments>
  void StopListening(Event<Arguments...>& event) {
    event.Remove(*this);
  }
  void StopListening() {
    for (auto& handler : m_handlers) handler->Ended = true;
    m_handlers.clear();
  }

  // Names the listener in the log line of a handler that failed.
  virtual std::string Describe() const { return "listener"; }

 private:
  template <class Class, class... Parameters>
  auto Bind(void (Class::*handler)(Parameters...)) {
    return [self = static_cast<Class*>(this), handler](Parameters... parameters) {
      (self->*handler)(std::forward<Parameters>(parameters)...);
    };
  }
  void Keep(std::shared_ptr<HandlerBase> handler) {
    if (m_handlers.size() == m_handlers.capacity())
      std::erase_if(m_handlers, [](auto& each) { return each->IsOver(); });
    m_handlers.push_back(std::move(handler));
  }

  std::vector<std::shared_ptr<HandlerBase>> m_handlers;
};

// Calls its handlers in the order in which they came. A raise reaches those subscribed when it began, less those
// that end meanwhile; a handler may add, end and raise anything, and destroy the event's owner. An event nobody has
// listened to is one empty pointer. A copy of an event has no handlers. Events belong to the frame thread.
template <class... Arguments>
class Event {
 public:
  Event() = default;
  Event(const Event&) {}
  Event& operator=(const Event&) { return *this; }

  void operator()(Arguments... arguments) const {
    if (m_handlers) RaiseAfter([] {}, arguments...);
  }

  // Prefer Listener::Listen, which ends the subscription with its owner.
  template <class Handler>
  std::shared_ptr<HandlerBase> Add(const Listener& owner, Handler handler) {
    if (!m_handlers) m_handlers = std::make_shared<Handlers>();
    auto& list = m_handlers->List;
    if (m_handlers->Raising == 0 && list.size() == list.capacity()) m_handlers->DropEnded();
    auto added = std::make_shared<HandlerOf>();
    added->Owner = &owner;
    added->Call = TakeFewer(std::move(handler));
    list.push_back(added);
    return added;
  }
  template <class Handler>
  std::shared_ptr<HandlerBase> AddOnce(const Listener& owner, Handler handler, std::string function) {
    if (m_handlers && !function.empty()) {
      for (auto& each : m_handlers->List) each->Ended |= each->Owner == &owner && each->Function == function;
    }
    std::shared_ptr<HandlerBase> added = Add(owner, std::move(handler));
    added->IsForOnce = true;
    added->Function = std::move(function);
    return added;
  }

  void Remove(const Listener& owner) {
    if (!m_handlers) return;
    for (auto& each : m_handlers->List) {
      if (each->Owner == &owner) each->Ended = true;
    }
  }
  void Clear() {
    if (!m_handlers) return;
    for (auto& each : m_handlers->List) each->Ended = true;
  }
  bool HasListeners() const {
    if (!m_handlers) return false;
    for (auto& each : m_handlers->List) {
      if (!each->IsOver()) return true;
    }
    return false;
  }

 protected:
  // Runs `first` as if it were the first of the handlers.
  template <class First>
  void RaiseAfter(const First& first, Arguments... arguments) const {
    const std::shared_ptr<Handlers> handlers = m_handlers;  // a handler may end the event itself
    const std::size_t count = handlers ? handlers->List.size() : 0;
    if (handlers) ++handlers->Raising;
    first();
    bool any_over = false;
    for (std::size_t i = 0; i < count; ++i) {
      const std::shared_ptr<HandlerOf> handler = handlers->List[i];
      if (!handler->IsOver()) {
        handler->Called = handler->IsForOnce;
        try {
          handler->Call(arguments...);
        } catch (...) {
          ReportException(handler->Ended ? "ended listener" : handler->Owner->Describe());
        }
      }
      any_over |= handler->IsOver();
    }
    if (handlers && --handlers->Raising == 0 && any_over) handlers->DropEnded();
  }

 private:
  struct HandlerOf : HandlerBase {
    std::function<void(Arguments...)> Call;
  };
  struct Handlers {
    std::vector<std::shared_ptr<HandlerOf>> List;
    int Raising = 0;
    void DropEnded() {
      std::erase_if(List, [](auto& each) { return each->IsOver(); });
    }
  };

  // Wraps a handler that wants only the first of the arguments.
  template <class Handler>
  static std::function<void(Arguments...)> TakeFewer(Handler handler) {
    if constexpr (std::invocable<Handler&, Arguments...>) {
      return handler;
    } else {
      return [handler = std::move(handler)](Arguments... arguments) mutable {
        CallWithFirst(handler, std::make_index_sequence<sizeof...(Arguments) - 1>(),
                      std::forward_as_tuple(arguments...));
      };
    }
  }
  template <class Handler, std::size_t... Index, class Tuple>
  static void CallWithFirst(Handler& handler, std::index_sequence<Index...>, Tuple&& arguments) {
    if constexpr (std::invocable<Handler&, std::tuple_element_t<Index, std::remove_reference_t<Tuple>>...>) {
      handler(std::get<Index>(arguments)...);
    } else {
      static_assert(sizeof...(Index) > 0, "the handler's parameters do not match the event's arguments");
      CallWithFirst(handler, std::make_index_sequence<sizeof...(Index) - 1>(), arguments);
    }
  }

  std::shared_ptr<Handlers> m_handlers;
};
