#pragma once

#include <optional>
#include <utility>

#include "data/ProductStack.h"
#include "platform/base/Fields.h"

// Many rows list products in numbered pairs of fields, such as ResourceID1 and ResourceNum1. The templates
// WithResources3, 5 and 6 add that many pairs.

// An empty base class: WithResources3<PlainRow>, for example, is a row without the fields of ObjectData.
struct PlainRow {};

template <class Base>
struct WithResources3 : Base {
  int ResourceID1 = 0, ResourceNum1 = 0;
  int ResourceID2 = 0, ResourceNum2 = 0;
  int ResourceID3 = 0, ResourceNum3 = 0;

  // Replaces m_resources, the list of the row's products. With nullopt, the list is built again from ResourceID1,
  // ResourceNum1 and so on when it is needed next.
  void KeepResources(std::optional<ProductStacks> stacks) { m_resources = std::move(stacks); }

  FIELDS(WithResources3, ResourceID1, ResourceNum1, ResourceID2, ResourceNum2, ResourceID3, ResourceNum3)

 protected:
  // The products in the fields above as a list, which is built when it is first needed (CachedStacks). If the fields
  // change later, the list stays as it is.
  mutable std::optional<ProductStacks> m_resources;
};

template <class Base>
struct WithResources5 : WithResources3<Base> {
  int ResourceID4 = 0, ResourceNum4 = 0;
  int ResourceID5 = 0, ResourceNum5 = 0;

  FIELDS(WithResources5, ResourceID4, ResourceNum4, ResourceID5, ResourceNum5)
};

template <class Base>
struct WithResources6 : WithResources5<Base> {
  int ResourceID6 = 0, ResourceNum6 = 0;

  FIELDS(WithResources6, ResourceID6, ResourceNum6)
};

// Calls visit(id, count) for each pair of ResourceID and ResourceNum in a row. Rows have 1, 3, 5 or 6 pairs.
void ForEachPair(auto& row, auto&& visit) {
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

// The row's pairs of product and count, without empty ones.
template <class Row>
ProductStacks StacksOf(const Row& row) {
  ProductStacks stacks;
  ForEachPair(row, [&](int id, int count) {
    if (id > 0 && count > 0) stacks.push_back({id, count});
  });
  return stacks;
}

// Returns a row's products (ResourceID1, ResourceNum1 and so on) as a list. Builds the list only if `cached` is empty.
template <class Row>
const ProductStacks& CachedStacks(std::optional<ProductStacks>& cached, const Row& row) {
  if (!cached) cached = StacksOf(row);
  return *cached;
}

// Writes products into a row's fields ResourceID1, ResourceNum1 and so on. Unneeded fields keep their values.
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
