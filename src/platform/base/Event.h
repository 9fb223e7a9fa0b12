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

// A handler gets its arguments as pointers, so that nearly all of an event is compiled once and not in every file that
// listens to something.
using EventHandler = std::function<void(void* const* arguments)>;

// What all events have in common.
class EventBase {
 public:
  EventBase() = default;
  EventBase(const EventBase&) {}
  EventBase& operator=(const EventBase&) { return *this; }
  ~EventBase();

  void Clear();
  bool HasListeners() const;

 protected:
  // Runs `first`, if any, as if it were the first of the handlers.
  void Raise(void* const* arguments, const std::function<void()>& first = nullptr) const;

 private:
  friend class Listener;
  struct Subscription;
  struct Subscriptions;

  std::shared_ptr<Subscriptions> m_subscriptions;
};

// Calls its handlers in the order in which they came. A raise reaches those subscribed when it began, less those
// that end meanwhile; a handler may add, end and raise anything, and destroy the event's owner. An event nobody has
// listened to is one empty pointer. A copy of an event has no handlers. Events belong to the frame thread.
template <class... Arguments>
class Event : public EventBase {
 public:
  void operator()(Arguments... arguments) const { Raise(Pointers(arguments...).To); }

 protected:
  struct Pointers {
    explicit Pointers(const Arguments&... arguments)
        : To{const_cast<void*>(static_cast<const void*>(std::addressof(arguments)))..., nullptr} {}
    void* To[sizeof...(Arguments) + 1];
  };

 private:
  friend class Listener;
  template <class Handler>
  static EventHandler Take(Handler handler) {
    return [handler = std::move(handler)](void* const* arguments) mutable {
      CallWithFirst(handler, arguments, std::index_sequence_for<Arguments...>());
    };
  }
  // Leaves out the last argument until the handler takes the rest.
  template <class Handler, std::size_t... Index>
  static void CallWithFirst(Handler& handler, void* const* arguments, std::index_sequence<Index...>) {
    using All = std::tuple<const Arguments&...>;  // a reference stays what it is
    if constexpr (std::invocable<Handler&, std::tuple_element_t<Index, All>...>) {
      handler(*static_cast<std::remove_reference_t<std::tuple_element_t<Index, All>>*>(arguments[Index])...);
    } else {
      static_assert(sizeof...(Index) > 0, "the handler's parameters do not match the event's arguments");
      CallWithFirst(handler, arguments, std::make_index_sequence<sizeof...(Index) - 1>());
    }
  }
};

// One who listens to events. Its subscriptions end with it.
class Listener {
 public:
  Listener() = default;
  Listener(const Listener&) {}
  Listener& operator=(const Listener&) { return *this; }
  virtual ~Listener();

  // The handler may take fewer arguments than the event has, from the first on: Listen(event, [] { ... }).
  // A member function of the listener is written Listen(event, &MyPanel::OnChange).
  template <class... Arguments, class Handler>
  void Listen(Event<Arguments...>& event, Handler handler) {
    Subscribe(event, event.Take(std::move(handler)));
  }
  template <class... Arguments, class Class, class... Parameters>
  void Listen(Event<Arguments...>& event, void (Class::*handler)(Parameters...)) {
    Listen(event, BindHandler(handler));
  }

  // Makes the handler the only one the event has.
  template <class AnyEvent, class Handler>
  void ReplaceListeners(AnyEvent& event, Handler handler) {
    event.Clear();
    Listen(event, std::move(handler));
  }

  // For the next raise only. A member function that is asked for again before that is still called once.
  template <class... Arguments, class Handler>
  void ListenOnce(Event<Arguments...>& event, Handler handler) {
    SubscribeOnce(event, event.Take(std::move(handler)), {});
  }
  template <class... Arguments, class Class, class... Parameters>
  void ListenOnce(Event<Arguments...>& event, void (Class::*handler)(Parameters...)) {
    std::string function(sizeof handler, '\0');
    std::memcpy(function.data(), &handler, sizeof handler);
    SubscribeOnce(event, event.Take(BindHandler(handler)), std::move(function));
  }

  void StopListening(EventBase& event);
  void StopListening();

  // Names the listener in the log line of a handler that failed.
  virtual std::string Describe() const { return "listener"; }

 private:
  template <class Class, class... Parameters>
  auto BindHandler(void (Class::*handler)(Parameters...)) {
    return [self = static_cast<Class*>(this), handler](Parameters... parameters) {
      (self->*handler)(std::forward<Parameters>(parameters)...);
    };
  }
  EventBase::Subscription& Subscribe(EventBase& event, EventHandler handler);
  void SubscribeOnce(EventBase& event, EventHandler handler, std::string function);

  std::vector<std::shared_ptr<EventBase::Subscription>> m_subscriptions;
};
