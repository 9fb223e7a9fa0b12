#pragma once

#include <algorithm>
#include <vector>

struct ProductData;

// So many of one product: an entry of every cost, reward, drop and price.
struct ProductStack {
  int ProtoID = 0;  // the product
  int Count = 0;
  int Rate = 0;            // chance of a drop, in percent
  bool FirstDrop = false;  // given with the first victory only
  bool ShowNums = true;    // widgets show the count

  const ProductData* MyData() const;  // null when no row describes the product
  bool operator==(const ProductStack&) const = default;
};

using ProductStacks = std::vector<ProductStack>;

// Records keep lists of stacks as two arrays. What only one of them has is left out.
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
