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

// Logs the exception that is being handled. The same message from the same place is logged only once.
void ReportException(const std::string& where);

// The function that an event calls for a listener. It gets a pointer to each argument of the event.
using EventHandler = std::function<void(void* const* arguments)>;

// The part of an event that does not depend on the types of its arguments. A copy starts without listeners.
class EventBase {
 public:
  EventBase() = default;
  EventBase(const EventBase&) {}
  EventBase& operator=(const EventBase&) { return *this; }
  ~EventBase();

  void Clear();  // ends all subscriptions
  bool HasListeners() const;

 protected:
  // Calls `before_handlers`, if it is given, and then the handlers.
  void Raise(void* const* arguments, const std::function<void()>& before_handlers = nullptr) const;

 private:
  friend class Listener;
  struct Subscription;
  struct Subscriptions;

  std::shared_ptr<Subscriptions> m_subscriptions;
};

// A list of handlers, raised by calling it like a function. Not thread-safe. The handlers run in the order in which
// they subscribed, and may even destroy the event.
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
  static EventHandler MakeHandler(Handler handler) {
    return [handler = std::move(handler)](void* const* arguments) mutable {
      CallWithFirst(handler, arguments, std::index_sequence_for<Arguments...>());
    };
  }
  // Calls the handler with as many of the event's first arguments as it accepts.
  template <class Handler, std::size_t... Index>
  static void CallWithFirst(Handler& handler, void* const* arguments, std::index_sequence<Index...>) {
    // Handlers can only change arguments that the event declares as non-const references, such as Event<int&>.
    using All = std::tuple<const Arguments&...>;
    if constexpr (std::invocable<Handler&, std::tuple_element_t<Index, All>...>) {
      handler(*static_cast<std::remove_reference_t<std::tuple_element_t<Index, All>>*>(arguments[Index])...);
    } else {
      static_assert(sizeof...(Index) > 0, "the handler's parameters do not match the event's arguments");
      CallWithFirst(handler, arguments, std::make_index_sequence<sizeof...(Index) - 1>());
    }
  }
};

// Base of everything that listens to events. Its destructor ends its subscriptions.
class Listener {
 public:
  Listener() = default;
  Listener(const Listener&) {}
  Listener& operator=(const Listener&) { return *this; }
  virtual ~Listener();

  // Calls the handler whenever the event is raised. The handler may take fewer arguments than the event has.
  template <class... Arguments, class Handler>
  void Listen(Event<Arguments...>& event, Handler handler) {
    Subscribe(event, event.MakeHandler(std::move(handler)));
  }
  template <class... Arguments, class Class, class... Parameters>
  void Listen(Event<Arguments...>& event, void (Class::*handler)(Parameters...)) {
    Listen(event, BindHandler(handler));
  }

  // Removes all other listeners of the event, and then listens to it.
  template <class AnyEvent, class Handler>
  void ReplaceListeners(AnyEvent& event, Handler handler) {
    event.Clear();
    Listen(event, std::move(handler));
  }

  // Calls the handler only the next time that the event is raised.
  template <class... Arguments, class Handler>
  void ListenOnce(Event<Arguments...>& event, Handler handler) {
    SubscribeOnce(event, event.MakeHandler(std::move(handler)), {});
  }
  // If the same member function is passed twice before the event is raised, it is still called only once.
  template <class... Arguments, class Class, class... Parameters>
  void ListenOnce(Event<Arguments...>& event, void (Class::*handler)(Parameters...)) {
    std::string function_id(sizeof handler, '\0');
    std::memcpy(function_id.data(), &handler, sizeof handler);
    SubscribeOnce(event, event.MakeHandler(BindHandler(handler)), std::move(function_id));
  }

  void StopListening(EventBase& event);
  void StopListening();  // to all events

  // How the log names this object, for example if its code throws an exception.
  virtual std::string Describe() const { return "listener"; }

 private:
  template <class Class, class... Parameters>
  auto BindHandler(void (Class::*handler)(Parameters...)) {
    return [self = static_cast<Class*>(this), handler](Parameters... parameters) {
      (self->*handler)(std::forward<Parameters>(parameters)...);
    };
  }
  EventBase::Subscription& Subscribe(EventBase& event, EventHandler handler);
  void SubscribeOnce(EventBase& event, EventHandler handler, std::string function_id);

  std::vector<std::shared_ptr<EventBase::Subscription>> m_subscriptions;
};
