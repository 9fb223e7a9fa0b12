#pragma once

#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/scene/Component.h"

// Copies of templates that are used again and again. Created and start hooks run once for each copy, so whoever takes
// one sets all that a life changes. Plain references stay good from life to life; a PooledRef ends with the life.
class ObjectPool : public Component {
 public:
  static constexpr int KeepAll = 1'000'000;

  // The pool is an object below its manager.
  static ObjectPool* Create(std::string name, SceneObject* manager);

  // Makes copies ahead of use. More than `keep` unused ones do not stay for longer than a second. Only the first call
  // for a template counts; null is ignored.
  void Add(const SceneObject* original, int preload = 1, int keep = KeepAll);
  bool Has(std::string_view template_name) const { return m_kinds.contains(template_name); }

  // The copy that came back last, or a new one, shown at the parent's origin with scale 1. Null without original or
  // parent.
  SceneObject* Take(const SceneObject* original, SceneObject* parent);
  // Hides the copy at once and ends its routines; it can be taken from the next frame on. Nothing happens to an object
  // that was not taken from here, or is back already.
  void GiveBack(SceneObject* copy);

 private:
  using Copies = std::vector<Ref<SceneObject>>;
  struct Kind {
    int Keep = KeepAll;
    Copies Returned, Free;
    TimedCall Removal;
  };

  struct Loan {
    Ref<SceneObject> Copy;  // empty when it was destroyed instead of given back
    Kind* Of = nullptr;
  };

  void Arrange() override;
  void Lend(SceneObject& copy, Kind& kind);
  void RemoveSurplus(Kind& kind);
  static void EndLife(SceneObject& object);

  std::map<std::string, Kind, std::less<>> m_kinds;
  std::unordered_map<const SceneObject*, Loan> m_loans;
  std::size_t m_loans_to_check = 64;  // with so many, the empty ones are dropped
};
