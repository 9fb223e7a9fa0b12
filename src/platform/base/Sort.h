#pragma once

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <utility>
#include <vector>

// A stable merge sort that gives the same result on every machine. Unlike std::stable_sort it allows a `before` that
// contradicts itself, such as one that decides by random numbers: the order is then arbitrary, but no item is lost.
template <class Item, class Before>
void StableSort(std::vector<Item>& list, Before before) {
  // Each pass merges pairs of neighbouring runs, which are sorted already and `run` items long.
  for (std::size_t run = 1; run < list.size(); run *= 2) {
    const auto at = [&](std::size_t index) { return list.begin() + std::ptrdiff_t(std::min(index, list.size())); };
    std::vector<Item> merged;
    merged.reserve(list.size());
    for (std::size_t i = 0; i < list.size(); i += 2 * run) {
      std::merge(at(i), at(i + run), at(i + run), at(i + 2 * run), std::back_inserter(merged), before);
    }
    list = std::move(merged);
  }
}
