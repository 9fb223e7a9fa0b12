#pragma once

#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/scene/Component.h"

// Lends copies of templates and uses them again, because creating objects is slow. The hooks Created and Start run only
// once for each copy. So the caller of Take has to reset what the last user of the copy has changed, except for its
// position, rotation and scale. A plain Ref still points to the copy when it is lent again; a PooledRef is empty then.
class ObjectPool : public Component {
 public:
  static constexpr int KeepAll = 1'000'000;

  // Creates a new object below `manager`, with a pool on it.
  static ObjectPool* Create(std::string name, SceneObject* manager);

  // Creates `preload` copies ahead of their use. If more than `most_free` copies are unused after one was given back,
  // the surplus is destroyed a second later. Does nothing if `original` is null, or if the pool knows a template of
  // that name already.
  void Add(const SceneObject* original, int preload = 1, int most_free = KeepAll);
  bool Has(std::string_view template_name) const { return m_kinds.contains(template_name); }

  // Lends a free copy, or a new one if none is free. It is shown at the parent's origin with scale 1. Returns null if
  // `original` or `parent` is null, or if no copy can be created because the scene is being left.
  SceneObject* Take(const SceneObject* original, SceneObject* parent);
  // Hides the copy at once and ends its routines. It can be taken again from the next frame on. Does nothing for an
  // object that this pool has not lent, or that was given back already.
  void GiveBack(SceneObject* copy);

 private:
  using Copies = std::vector<Ref<SceneObject>>;
  struct Kind {  // the copies of one template
    int MostFree = KeepAll;
    Copies Returned;  // copies that were given back in this frame; free from the next one on
    Copies Free;
    TimedCall Removal;  // destroys the free copies beyond MostFree
  };

  // A copy that Take has lent, and that was not given back yet.
  struct Loan {
    Ref<SceneObject> Copy;  // empty if the copy was destroyed instead of given back
    Kind* Of = nullptr;
  };

  void Arrange() override;
  void Lend(SceneObject& copy, Kind& kind);
  void RemoveSurplus(Kind& kind);
  static void EmptyPooledRefs(SceneObject& object);

  std::map<std::string, Kind, std::less<>> m_kinds;
  std::unordered_map<const SceneObject*, Loan> m_loans;
  // If a lent copy is destroyed instead of given back, its entry remains in m_loans. When m_loans has this many
  // entries, Lend removes those of destroyed copies.
  std::size_t m_loans_to_check = 64;
};
