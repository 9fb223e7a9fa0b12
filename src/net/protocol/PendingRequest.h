#pragma once

#include <functional>
#include <memory>
#include <utility>

struct RequestState;

// A request that has been sent. Converts to true until the request is answered, refused or lost, so that a button can
// prevent a second tap:
//
//   if (m_purchase) return;
//   m_purchase = BuildingMessages::SubmitSellProduct(product, count, true);
//
// It is already false when the reply's event or Requests::OnRequestFailed is raised.
class PendingRequest {
 public:
  PendingRequest() = default;  // no request
  explicit PendingRequest(std::weak_ptr<RequestState> state) : m_state(std::move(state)) {}

  explicit operator bool() const;

  // Runs the callback when the server has confirmed the request, after the reply has raised its event. The panel that
  // sent the request may be gone by then.
  void OnConfirmed(std::function<void()> callback) const;
  // Runs the callback if no answer comes. The server may have received the request nevertheless.
  void OnLost(std::function<void()> callback) const;
  // For requests that fetch records. If the client has changed its own records since it sent the request, the reply
  // does not contain these changes. It is then ignored, and the callback runs instead.
  void OnOutdated(std::function<void()> callback) const;

 private:
  // QoNetworkManager owns the state of a sent request, until the answer comes or the connection ends.
  std::weak_ptr<RequestState> m_state;
};
