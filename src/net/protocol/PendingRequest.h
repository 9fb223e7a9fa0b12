#pragma once

#include <functional>
#include <memory>
#include <utility>

struct RequestCall;

// What a Submit hands back for a screen. True from the moment the request has gone out until it is answered, refused,
// or lost, so a button that holds it can never wait for ever:
//
//   if (m_purchase) return;  // one at a time
//   m_purchase = BuildingMessages::SubmitSellProduct(product, count, true);
//
// It is false again by the time the reply's event, or Requests::OnRequestFailed, is raised.
class PendingRequest {
 public:
  PendingRequest() = default;
  explicit PendingRequest(std::weak_ptr<RequestCall> call) : m_call(std::move(call)) {}

  explicit operator bool() const;

  // Tells a success once the server agrees, after the reply's event. By then the panel that asked may be gone.
  void OnConfirmed(std::function<void()> tell) const;
  // Takes back what was counted as told. The server may have heard it nevertheless.
  void OnLost(std::function<void()> take_back) const;
  // Leaves an answer unread that cannot know of what the model has booked since the request went out, and tells.
  void OnOutdated(std::function<void()> tell) const;

 private:
  std::weak_ptr<RequestCall> m_call;  // which the transport keeps as long as the request
};
