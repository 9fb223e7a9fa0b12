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
  PixelOrders::Receipt* Receipt;
  std::function<Pixels()> Make;
  unsigned Delivery;  // that it is meant for
  Pixels Made;
};

struct Workshop {
  std::mutex Lock;
  std::deque<Order> Waiting;
  std::vector<Order> Ready;
  std::array<Background, 4> Makers;

  // These belong to the frame thread.
  std::deque<PixelOrders::Receipt> Receipts;
  std::size_t Started = 0;  // of the receipts, those that the makers know of
  std::size_t Open = 0;     // placed and not yet delivered
  unsigned Delivery = 0;
  unsigned PagesLife = 0;  // in the last frame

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

  void Start() {
    const std::size_t fresh = Receipts.size() - std::exchange(Started, Receipts.size());
    for (std::size_t i = 0; fresh > 0 && i < std::min(Open, Makers.size()); ++i) Makers[i].Run([this] { MakeAll(); });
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

PixelOrders::Receipt& PixelOrders::Place(int width, int height, std::function<Pixels()> make) {
  Workshop& shop = TheWorkshop();
  const Pages::Spot spot = Pages::Reserve(width, height);
  Receipt& receipt = shop.Receipts.emplace_back(Receipt{spot.Inside});
  const std::lock_guard lock(shop.Lock);
  shop.Waiting.push_back({spot, &receipt, std::move(make), shop.Delivery});
  ++shop.Open;
  return receipt;
}

void PixelOrders::Deliver(double patience) {
  Workshop& shop = TheWorkshop();
  if (shop.Open == 0) return;
  shop.Start();
  if (patience > 0) shop.Await(patience);

  std::unique_lock lock(shop.Lock);
  const std::vector<Order> ready = std::exchange(shop.Ready, {});
  lock.unlock();
  for (const Order& each : ready) {
    Texture& page = *each.Where.Inside.Source;
    if (each.Made) page.Write(each.Where.X, each.Where.Y, each.Made);
    if (each.Delivery != shop.Delivery && each.Receipt->IsAwaited) page.Renew();  // it has been shown clear
    each.Receipt->IsDelivered = true;
  }
  shop.Open -= ready.size();
  ++shop.Delivery;
}

// Only the frame that has ordered a picture waits for it, and briefly: what is late for a panel comes a little after it.
// Where all pictures are new, the frame waits for them.
void PixelOrders::DeliverForFrame() {
  constexpr double Patience = 0.008;
  Workshop& shop = TheWorkshop();
  if (std::exchange(shop.PagesLife, Pages::Life()) != Pages::Life()) return Deliver();
  const auto fresh = shop.Receipts.begin() + static_cast<std::ptrdiff_t>(shop.Started);
  Deliver(std::ranges::any_of(fresh, shop.Receipts.end(), &Receipt::IsAwaited) ? Patience : 0);
}

bool PixelOrders::ComeWithFrames() { return TheWorkshop().PagesLife == Pages::Life(); }

void PixelOrders::Cancel() {
  Workshop& shop = TheWorkshop();
  std::unique_lock lock(shop.Lock);
  shop.Waiting.clear();
  lock.unlock();
  shop.Await(std::numeric_limits<double>::infinity());
  shop.Ready.clear();
  shop.Receipts.clear();
  shop.Started = shop.Open = 0;
}
