#pragma once

#include "data/rows/Resources.h"

// visit(id, count) for each numbered pair of a row, in their order.
template <class Row, class Visitor>
void ForEachPair(Row& row, Visitor&& visit) {
  visit(row.ResourceID1, row.ResourceNum1);
  if constexpr (requires { row.ResourceID3; }) {
    visit(row.ResourceID2, row.ResourceNum2);
    visit(row.ResourceID3, row.ResourceNum3);
  }
  if constexpr (requires { row.ResourceID5; }) {
    visit(row.ResourceID4, row.ResourceNum4);
    visit(row.ResourceID5, row.ResourceNum5);
  }
  if constexpr (requires { row.ResourceID6; }) visit(row.ResourceID6, row.ResourceNum6);
}

template <class Row>
ProductStacks StacksOf(const Row& row) {
  ProductStacks stacks;
  ForEachPair(row, [&](int id, int count) {
    if (id > 0 && count > 0) stacks.push_back({id, count});
  });
  return stacks;
}

// The kept list of a row, built from its pairs when there is none yet.
template <class Row>
const ProductStacks& Kept(std::optional<ProductStacks>& kept, const Row& row) {
  if (!kept) kept = StacksOf(row);
  return *kept;
}

// As many stacks as the row has pairs; pairs beyond the list keep their values.
template <class Row>
void CopyToPairs(const ProductStacks& stacks, Row& row) {
  std::size_t next = 0;
  ForEachPair(row, [&](int& id, int& count) {
    if (next == stacks.size()) return;
    id = stacks[next].ProtoID;
    count = stacks[next].Count;
    ++next;
  });
}
