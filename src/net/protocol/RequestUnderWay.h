#pragma once

#include <memory>
#include <utility>

// What every Submit hands back. It is true from the moment the request has gone out until it is answered, refused, or
// lost with its connection, so a button that holds it can never wait for ever:
//
//   if (m_purchase) return;  // one at a time
//   m_purchase = NetworkDispatcher::SubmitSellProduct(product, count, true);
//
// It is false again by the time the reply's event, or Requests::OnRequestFailed, is raised.
class RequestUnderWay {
 public:
  RequestUnderWay() = default;
  explicit RequestUnderWay(std::weak_ptr<const void> token) : m_token(std::move(token)) {}

  explicit operator bool() const { return !m_token.expired(); }

 private:
  std::weak_ptr<const void> m_token;  // which the transport keeps as long as the request
};
