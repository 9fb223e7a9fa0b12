#pragma once

#include <atomic>
#include <cstdlib>

// Counts the allocations with `new`. Only one source file of each program may include this header.
inline std::atomic<long> allocations;

[[gnu::noinline]] void* operator new(std::size_t size) {
  allocations.fetch_add(1, std::memory_order_relaxed);
  return std::malloc(size);
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { operator delete(memory); }
