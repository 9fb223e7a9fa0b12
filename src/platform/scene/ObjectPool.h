#pragma once

#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/scene/Component.h"

// Lends copies of templates and uses them again, because creating objects is slow. A copy may still have changes that
// its last user has made.
class ObjectPool : public Component {
 public:
  static constexpr int KeepAll = 1'000'000;

  // Creates a new object below `manager`, with a pool on it.
  static ObjectPool* Create(std::string name, SceneObject* manager);

  // Creates `preload` copies ahead of their use. If more than `max_free_copies` copies are unused later, the surplus is
  // destroyed.
  void Add(const SceneObject* original, int preload = 1, int max_free_copies = KeepAll);
  bool Has(std::string_view template_name) const { return m_kinds.contains(template_name); }

  // Lends a copy, which is shown at the parent's origin with scale 1. May return null while a scene is being left.
  SceneObject* Take(const SceneObject* original, SceneObject* parent);
  // Hides the copy. From the next frame on, Take can lend it again.
  void GiveBack(SceneObject* copy);

 private:
  using Copies = std::vector<Ref<SceneObject>>;
  struct Kind {  // the copies of one template
    int MaxFreeCopies = KeepAll;
    Copies Returned;  // copies that were given back in this frame; free from the next one on
    Copies Free;
    TimedCall Removal;  // destroys the free copies beyond MaxFreeCopies
  };

  // A copy between the calls of Take and GiveBack.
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
