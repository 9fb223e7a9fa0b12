#pragma once

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <utility>
#include <vector>

// Sorts a list so that what is equal keeps its order, the same on every machine. `before` may contradict itself, as
// comparisons do that draw lots: the list is then in some order, and still holds what it held.
template <class Item, class Before>
void StableSort(std::vector<Item>& list, Before before) {
  for (std::size_t run = 1; run < list.size(); run *= 2) {  // runs of that length are in order
    const auto at = [&](std::size_t index) { return list.begin() + std::ptrdiff_t(std::min(index, list.size())); };
    std::vector<Item> merged;
    merged.reserve(list.size());
    for (std::size_t i = 0; i < list.size(); i += 2 * run) {
      std::merge(at(i), at(i + run), at(i + run), at(i + 2 * run), std::back_inserter(merged), before);
    }
    list = std::move(merged);
  }
}
