#pragma once

#include <algorithm>
#include <iterator>
#include <vector>

#include "platform/scene/Component.h"
#include "platform/ui/layout/Grid.h"

// Where rows are made: an object or a component, which the template may have left out. A Grid there sets them in place.
struct RowRoot {
  RowRoot(SceneObject* object) : Object(object) {}
  RowRoot(const Ref<SceneObject>& object) : Object(object) {}
  template <class Kind>
  RowRoot(const Ref<Kind>& component) : Object(component ? &component->Object() : nullptr) {}

  void Arrange() const {
    if (Grid* grid = Object ? Object->Get<Grid>() : nullptr) grid->Reposition();
  }

  Ref<SceneObject> Object;
};

// The rows that a panel has made from a template, one for each of its items.
//
//   m_rows.Rebuild(PrefabRow, ItemRoot, tribe.MailInstList(), [](UIMailItem& row, MailInst* mail) { row.Create(*mail);
//   }); for (const Ref<UIMailItem>& row : m_rows) ...
template <class Row>
class RowList {
 public:
  template <class Items, class Fill>
  void Rebuild(const Template<Row>& prefab, const RowRoot& root, const Items& items, const Fill& fill) {
    Clear();
    for (const auto& item : items) {
      if (Row* row = Add(prefab, root)) fill(*row, item);
    }
    root.Arrange();
  }

  // The first row at once, the others so many seconds apart. The items are kept meanwhile: give ids or RecordPtrs.
  template <class Item, class Fill>
  void RebuildOneByOne(Component& owner, float seconds, const Template<Row>& prefab, const RowRoot& root,
                       std::vector<Item> items, Fill fill) {
    Clear();
    if (items.empty()) return OnComplete();
    auto add_next = [this, prefab, root, items = std::move(items), fill, next = std::size_t{0}]() mutable {
      if (Row* row = Add(prefab, root)) fill(*row, items[next]);
      root.Arrange();
      if (++next < items.size()) return;
      m_pending.Cancel();
      OnComplete();
    };
    auto shared = std::make_shared<decltype(add_next)>(std::move(add_next));
    m_pending = owner.Every(seconds, [shared] { (*shared)(); });
    (*shared)();
  }
  bool IsComplete() const { return !m_pending.IsPending(); }
  Event<> OnComplete;  // of RebuildOneByOne

  // One more at the end, for the caller to fill and to arrange. Null without template or root.
  Row* Add(const Template<Row>& prefab, const RowRoot& root) {
    Row* row = prefab.Create(root.Object.Get());
    if (row) m_rows.push_back(row);
    return row;
  }
  void Remove(Row& row) {
    std::erase(m_rows, Ref<Row>(row));
    row.Object().Destroy();
  }
  // Also drops the rows that are still to come.
  void Clear() {
    m_pending.Cancel();
    for (const Ref<Row>& row : std::exchange(m_rows, {})) {
      if (row) row->Object().Destroy();
    }
  }

  // The first row that passes the test; null without one.
  template <class Test>
  Row* Find(const Test& test) const {
    const auto found = std::ranges::find_if(m_rows, [&test](const Ref<Row>& row) { return row && test(*row); });
    return found == m_rows.end() ? nullptr : found->Get();
  }

  auto begin() const { return m_rows.begin(); }
  auto end() const { return m_rows.end(); }
  std::size_t size() const { return m_rows.size(); }
  bool empty() const { return m_rows.empty(); }
  const Ref<Row>& operator[](std::size_t index) const { return m_rows[index]; }

 private:
  std::vector<Ref<Row>> m_rows;
  TimedCall m_pending;
};

// For places that stand on a template: fills and shows one for each item, and hides the rest. Items without a place are
// left out.
template <class Place, class Items, class Fill>
void FillWidgets(const std::vector<Ref<Place>>& places, const Items& items, const Fill& fill) {
  auto item = std::begin(items);
  for (const Ref<Place>& place : places) {
    if (!place) continue;
    const bool is_used = item != std::end(items);
    place->Object().Show(is_used);
    if (is_used) fill(*place, *item++);
  }
}
