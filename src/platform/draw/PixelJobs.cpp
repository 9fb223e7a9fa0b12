#include "platform/draw/PixelJobs.h"

#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <exception>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "platform/base/Log.h"
#include "platform/draw/painters/SoftwarePainter.h"

namespace {

struct Order {
  TexturePages::Spot Where;
  PixelJobs::Receipt* Receipt;
  std::function<Pixels()> Make;
  unsigned Delivery;  // that it is meant for
  Pixels Made;

  void Fulfil() try {
    const Pixels pixels = Make();
    if (!pixels) return;
    Made = TexturePages::WithRim(pixels);
    SoftwarePainter::ClaimRows(*Where.Inside.Source, Where.Y, Made.Height());
  } catch (const std::exception& error) {
    Log::Write(LogLevel::Error, std::string("A picture cannot be made: ") + error.what());
  }
};

// The makers stay, and they free what was delivered: to start a thread or to give memory back, the frame thread would
// have to wait for every other that asks the system for memory.
class Workshop {
 public:
  // These belong to the frame thread.
  std::deque<PixelJobs::Receipt> Receipts;
  std::vector<Order> Placed;  // since the last delivery
  unsigned Delivery = 0;
  unsigned PagesLife = 0;  // in the last frame

  void Start() {
    if (Placed.empty()) return;
    if (!std::exchange(m_has_makers, true)) Hire();
    std::unique_lock lock(m_lock);
    std::ranges::stable_partition(Placed, [](const Order& each) { return each.Receipt->IsAwaited; });
    for (Order& each : Placed) {
      ++m_unmade;
      m_awaited += each.Receipt->IsAwaited;
      m_waiting.push_back(std::move(each));
    }
    lock.unlock();
    Placed.clear();
    m_work.notify_all();
  }

  void AwaitAll() {
    std::unique_lock lock(m_lock);
    m_done.wait(lock, [this] { return m_unmade == 0; });
  }
  void AwaitBriefly(std::chrono::milliseconds patience) {
    std::unique_lock lock(m_lock);
    m_done.wait_for(lock, patience, [this] { return m_awaited == 0; });
  }

  void WriteReady() {
    std::unique_lock lock(m_lock);
    std::vector<Order> ready = std::exchange(m_ready, {});
    lock.unlock();
    for (const Order& each : ready) {
      Texture& page = *each.Where.Inside.Source;
      if (each.Made) page.Write(each.Where.X, each.Where.Y, each.Made);
      if (each.Delivery != Delivery && each.Receipt->IsAwaited) page.Renew();  // it has been shown clear
      each.Receipt->IsDelivered = true;
    }
    ++Delivery;
    if (ready.empty()) return;
    lock.lock();
    for (Order& each : ready) m_used.push_back(std::move(each.Made));
    lock.unlock();
    m_work.notify_one();
  }

  void DropAll() {
    Placed.clear();
    std::unique_lock lock(m_lock);
    m_unmade -= std::exchange(m_waiting, {}).size();
    m_done.wait(lock, [this] { return m_unmade == 0; });
    m_awaited = 0;
    m_ready.clear();
    Receipts.clear();
  }

 private:
  void Hire() {
#ifdef __GLIBC__
    // Or the heap of each thread would keep what its largest picture has needed: more than all pictures together.
    for (int limit : {M_MMAP_THRESHOLD, M_TRIM_THRESHOLD}) mallopt(limit, 4 << 20);
#endif
    for (int i = 0; i < 4; ++i) std::thread([this] { MakeForEver(); }).detach();
  }

  void MakeForEver() {
    std::unique_lock lock(m_lock);
    while (true) {
      m_work.wait(lock, [this] { return !m_waiting.empty() || !m_used.empty(); });
      if (m_waiting.empty()) {
        std::vector<Pixels> used = std::exchange(m_used, {});
        lock.unlock();
        used.clear();
        lock.lock();
        continue;
      }
      Order order = std::move(m_waiting.front());
      m_waiting.pop_front();
      lock.unlock();
      order.Fulfil();
      lock.lock();
      --m_unmade;
      m_awaited -= order.Receipt->IsAwaited;
      m_ready.push_back(std::move(order));
      if (m_awaited > 0 && m_unmade > 0) continue;
      lock.unlock();  // or the frame thread would wake only to wait for the lock
      m_done.notify_one();
      lock.lock();
    }
  }

  bool m_has_makers = false;
  std::mutex m_lock;
  std::condition_variable m_work, m_done;
  std::deque<Order> m_waiting;
  std::vector<Order> m_ready;
  std::vector<Pixels> m_used;
  std::size_t m_unmade = 0, m_awaited = 0;  // waiting or being made; those of them that a frame would wait for
};

Workshop& TheWorkshop() {
  static auto* workshop = new Workshop;
  return *workshop;
}

}  // namespace

PixelJobs::Receipt& PixelJobs::Place(int width, int height, std::function<Pixels()> make) {
  Workshop& shop = TheWorkshop();
  const TexturePages::Spot spot = TexturePages::Reserve(width, height);
  Receipt& receipt = shop.Receipts.emplace_back(Receipt{spot.Inside});
  shop.Placed.push_back({spot, &receipt, std::move(make), shop.Delivery});
  return receipt;
}

void PixelJobs::Deliver() {
  Workshop& shop = TheWorkshop();
  shop.Start();
  shop.AwaitAll();
  shop.WriteReady();
}

// Only the frame that has ordered a picture waits for it: what is late for a panel comes a little after it. Where all
// pictures are new, the frame waits for them.
void PixelJobs::DeliverForFrame() {
  constexpr std::chrono::milliseconds Patience(8);
  Workshop& shop = TheWorkshop();
  if (std::exchange(shop.PagesLife, TexturePages::Life()) != TexturePages::Life()) return Deliver();
  const bool waits = std::ranges::any_of(shop.Placed, [](const Order& each) { return each.Receipt->IsAwaited; });
  shop.Start();
  if (waits) shop.AwaitBriefly(Patience);
  shop.WriteReady();
}

bool PixelJobs::ComeWithFrames() { return TheWorkshop().PagesLife == TexturePages::Life(); }

void PixelJobs::Cancel() { TheWorkshop().DropAll(); }
