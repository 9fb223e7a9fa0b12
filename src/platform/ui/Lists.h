#pragma once

#include <algorithm>
#include <iterator>
#include <vector>

#include "platform/scene/Component.h"
#include "platform/ui/layout/Grid.h"

// The parent object of the rows in a list. Callers can pass the object itself or one of its components.
struct RowRoot {
  RowRoot(SceneObject* object) : Object(object) {}
  RowRoot(const Ref<SceneObject>& object) : Object(object) {}
  template <class Kind>
  RowRoot(const Ref<Kind>& component) : Object(component ? &component->Object() : nullptr) {}

  // Puts the rows in their places, if the object has a Grid.
  void Arrange() const {
    if (Grid* grid = Object ? Object->Get<Grid>() : nullptr) grid->Reposition();
  }

  Ref<SceneObject> Object;
};

// The rows of a list, created from a template, one for each item:
//
//   m_rows.Rebuild(PrefabCombatItem, ItemRoot, combats,
//                  [](UICombatTips& row, CombatInst* combat) { row.Create(*combat); });
//   for (const Ref<UICombatTips>& row : m_rows) ...
template <class Row>
class RowList {
 public:
  // Destroys the rows and creates new ones. Calls fill(row, item) for each.
  template <class Items, class Fill>
  void Rebuild(const Template<Row>& prefab, const RowRoot& root, const Items& items, const Fill& fill) {
    Clear();
    for (const auto& item : items) {
      if (Row* row = Add(prefab, root)) fill(*row, item);
    }
    root.Arrange();
  }

  // Like Rebuild, but waits `seconds` before each row except the first. Items may disappear meanwhile, so pass ids or
  // RecordPtrs.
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
    // A shared pointer, because the call below and the calls by Every must count the rows together.
    auto shared = std::make_shared<decltype(add_next)>(std::move(add_next));
    m_pending = owner.Every(seconds, [shared] { (*shared)(); });
    (*shared)();
  }
  bool IsComplete() const { return !m_pending.IsPending(); }  // false while RebuildOneByOne has rows left to create
  Event<> OnComplete;                                         // RebuildOneByOne has created all rows

  // Adds a row at the end. The caller fills it and calls root.Arrange(). Returns null if there is no template or root.
  Row* Add(const Template<Row>& prefab, const RowRoot& root) {
    Row* row = prefab.Create(root.Object.Get());
    if (row) m_rows.push_back(row);
    return row;
  }
  void Remove(Row& row) {
    std::erase(m_rows, Ref<Row>(row));
    row.Object().Destroy();
  }
  // Destroys all rows, and ends RebuildOneByOne.
  void Clear() {
    m_pending.Cancel();
    for (const Ref<Row>& row : std::exchange(m_rows, {})) {
      if (row) row->Object().Destroy();
    }
  }

  // The first row for which test(row) is true; null if there is none.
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

// Shows one item in each widget with fill(widget, item), and hides the widgets that are left over.
template <class Widget, class Items, class Fill>
void FillWidgets(const std::vector<Ref<Widget>>& widgets, const Items& items, const Fill& fill) {
  auto item = std::begin(items);
  for (const Ref<Widget>& widget : widgets) {
    if (!widget) continue;
    const bool is_used = item != std::end(items);
    widget->Object().Show(is_used);
    if (is_used) fill(*widget, *item++);
  }
}
