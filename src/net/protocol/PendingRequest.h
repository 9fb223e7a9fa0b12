#pragma once

#include <functional>
#include <memory>
#include <utility>

struct RequestState;

// A request that has been sent. Converts to true while the client waits for its answer, so that a button can ignore a
// second tap:
//
//   if (m_purchase) return;
//   m_purchase = BuildingMessages::SubmitSellProduct(product, count, true);
class PendingRequest {
 public:
  PendingRequest() = default;  // no request
  explicit PendingRequest(std::weak_ptr<RequestState> state) : m_state(std::move(state)) {}

  explicit operator bool() const;

  // Runs the callback when the server has confirmed the request. The panel that sent the request may be gone by then.
  void OnConfirmed(std::function<void()> callback) const;
  // Runs the callback if no answer comes. The server may have received the request nevertheless.
  void OnLost(std::function<void()> callback) const;
  // Runs the callback instead of reading the reply, if the reply may lack recent changes by the client.
  void OnOutdated(std::function<void()> callback) const;

 private:
  // QoNetworkManager owns the state of a sent request, until the answer comes or the connection ends.
  std::weak_ptr<RequestState> m_state;
};
