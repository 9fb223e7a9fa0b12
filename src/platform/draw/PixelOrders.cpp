#include "platform/draw/PixelOrders.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <deque>
#include <mutex>
#include <utility>
#include <vector>

#include "platform/base/Background.h"

namespace {

struct Order {
  Pages::Spot Where;
  std::function<Pixels()> Make;
  unsigned Delivery;  // that it is meant for
  Pixels Made;
};

struct Workshop {
  std::mutex Lock;
  std::deque<Order> Waiting;
  std::vector<Order> Ready;
  std::array<Background, 4> Makers;
  std::size_t Open = 0;  // placed and not yet delivered
  unsigned Delivery = 0;

  void MakeAll() {
    std::unique_lock lock(Lock);
    while (!Waiting.empty()) {
      Order order = std::move(Waiting.front());
      Waiting.pop_front();
      lock.unlock();
      if (const Pixels pixels = order.Make()) order.Made = Pages::WithRim(pixels);
      lock.lock();
      Ready.push_back(std::move(order));
    }
  }

  void Await(double patience) {
    using Clock = std::chrono::steady_clock;
    const auto start = Clock::now();
    for (Background& each : Makers) each.Finish(patience - std::chrono::duration<double>(Clock::now() - start).count());
  }
};

Workshop& TheWorkshop() {
  static auto* workshop = new Workshop;
  return *workshop;
}

}  // namespace

Region PixelOrders::Place(int width, int height, std::function<Pixels()> make) {
  Workshop& shop = TheWorkshop();
  const Pages::Spot spot = Pages::Reserve(width, height);
  const std::lock_guard lock(shop.Lock);
  shop.Waiting.push_back({spot, std::move(make), shop.Delivery});
  ++shop.Open;
  return spot.Inside;
}

void PixelOrders::Deliver(double patience) {
  Workshop& shop = TheWorkshop();
  if (shop.Open == 0) return;
  for (std::size_t i = 0; i < std::min(shop.Open, shop.Makers.size()); ++i) {
    shop.Makers[i].Run([&shop] { shop.MakeAll(); });
  }
  shop.Await(patience);

  std::unique_lock lock(shop.Lock);
  const std::vector<Order> ready = std::exchange(shop.Ready, {});
  lock.unlock();
  for (const Order& each : ready) {
    Texture& page = *each.Where.Inside.Source;
    if (each.Made) page.Write(each.Where.X, each.Where.Y, each.Made);
    if (each.Delivery != shop.Delivery) page.Renew();  // it has been shown clear
  }
  shop.Open -= ready.size();
  ++shop.Delivery;
}

void PixelOrders::Cancel() {
  Workshop& shop = TheWorkshop();
  std::unique_lock lock(shop.Lock);
  shop.Waiting.clear();
  lock.unlock();
  shop.Await(std::numeric_limits<double>::infinity());
  shop.Ready.clear();
  shop.Open = 0;
}
