#pragma once

#include <algorithm>
#include <vector>

struct ProductData;

// A product and its amount. Prices, rewards and drops are lists of these.
struct ProductStack {
  int ProtoID = 0;  // id of the product
  int Count = 0;
  int Rate = 0;            // chance of a drop, in percent; 0 means 100
  bool FirstDrop = false;  // given only for the first victory
  bool ShowNums = true;    // whether widgets show the count

  const ProductData* MyData() const;  // null if there is no such product
  bool operator==(const ProductStack&) const = default;
};

using ProductStacks = std::vector<ProductStack>;

// Records store a list of products as two arrays, one of ids and one of counts. If one array is longer, its additional
// items are ignored.
inline ProductStacks MakeStacks(const std::vector<int>& ids, const std::vector<int>& counts) {
  ProductStacks stacks;
  for (std::size_t i = 0; i < std::min(ids.size(), counts.size()); ++i) stacks.push_back({ids[i], counts[i]});
  return stacks;
}
inline void SplitStacks(const ProductStacks& stacks, std::vector<int>& ids, std::vector<int>& counts) {
  ids.clear();
  counts.clear();
  for (const ProductStack& stack : stacks) {
    ids.push_back(stack.ProtoID);
    counts.push_back(stack.Count);
  }
}
