#pragma once

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <utility>
#include <vector>

// Replaces std::stable_sort where `before` may contradict itself, for example because it decides by random numbers.
template <class Item, class Before>
void StableSort(std::vector<Item>& list, Before before) {
  // Merges pairs of sorted runs until a single run contains the whole list.
  for (std::size_t run_length = 1; run_length < list.size(); run_length *= 2) {
    const auto position = [&](std::size_t i) { return list.begin() + std::ptrdiff_t(std::min(i, list.size())); };
    std::vector<Item> merged;
    merged.reserve(list.size());
    for (std::size_t i = 0; i < list.size(); i += 2 * run_length) {
      const auto begin = position(i), middle = position(i + run_length), end = position(i + 2 * run_length);
      std::merge(begin, middle, middle, end, std::back_inserter(merged), before);
    }
    list = std::move(merged);
  }
}
