#include "platform/scene/ObjectPool.h"

#include <algorithm>

COMPONENT(ObjectPool)

namespace {

// Removes and returns the last copy in the list that was not destroyed.
SceneObject* TakeLastCopy(std::vector<Ref<SceneObject>>& free_copies) {
  while (!free_copies.empty()) {
    SceneObject* copy = free_copies.back().Get();
    free_copies.pop_back();
    if (copy && !copy->IsDying()) return copy;
  }
  return nullptr;
}

}  // namespace

ObjectPool* ObjectPool::Create(std::string name, SceneObject* manager) {
  SceneObject* group = SceneObject::Create(std::move(name), manager);
  return group ? &group->Add<ObjectPool>() : nullptr;
}

// Registers a template, and creates hidden copies of it ahead of their use.
void ObjectPool::Add(const SceneObject* original, int preload, int max_free_copies) {
  if (!original || Has(original->Name())) return;
  Kind& kind = m_kinds[original->Name()];
  kind.MaxFreeCopies = max_free_copies;
  for (int i = 0; i < preload; ++i) {
    SceneObject* copy = SceneObject::Copy(original, &Object());
    if (!copy) return;
    copy->Show(false);
    kind.Free.push_back(copy);
  }
}

// Returns a free copy of the template `original`, or a new copy if none is free.
SceneObject* ObjectPool::Take(const SceneObject* original, SceneObject* parent) {
  if (!original || !parent) return nullptr;
  Add(original, 0);  // registers the template if this is its first use
  Kind& kind = m_kinds[original->Name()];
  SceneObject* copy = TakeLastCopy(kind.Free);
  if (copy) {
    copy->SetParent(parent);
  } else {
    copy = SceneObject::Copy(original, parent);
  }
  if (!copy) return nullptr;
  copy->Position = {};
  copy->Rotation = 0;
  copy->Scale = {1, 1, 1};
  copy->Show(true);
  Lend(*copy, kind);
  return copy;
}

// Remembers that the copy is lent. Now and then, forgets the copies that were destroyed instead of given back.
void ObjectPool::Lend(SceneObject& copy, Kind& kind) {
  m_loans[&copy] = {copy, &kind};
  if (m_loans.size() < m_loans_to_check) return;
  std::erase_if(m_loans, [](const auto& each) { return !each.second.Copy; });
  m_loans_to_check = std::max(m_loans_to_check, 2 * m_loans.size());
}

// Hides the copy. At the end of the frame, Arrange makes it available again.
void ObjectPool::GiveBack(SceneObject* copy) {
  const auto loan = m_loans.extract(copy);
  if (!loan || !loan.mapped().Copy) return;
  loan.mapped().Of->Returned.push_back(copy);
  copy->Show(false);
  copy->SetParent(&Object());
  copy->ForEachComponentBelow([](Component& each) { each.StopRoutines(); });
  RequestArrange();
}

// Runs at the end of the frame, and makes the copies that were given back available again.
void ObjectPool::Arrange() {
  for (auto& [name, kind] : m_kinds) {
    for (const Ref<SceneObject>& copy : kind.Returned) {
      if (!copy) continue;
      EmptyPooledRefs(*copy);  // PooledRefs to the copy are empty from now on
      kind.Free.push_back(copy);
    }
    kind.Returned.clear();
    const bool has_surplus = static_cast<int>(kind.Free.size()) > kind.MaxFreeCopies;
    if (has_surplus && !kind.Removal.IsPending()) {
      constexpr float DelayInSeconds = 1;  // copies that are taken again meanwhile are kept
      kind.Removal = After(DelayInSeconds, [this, &kind] { RemoveSurplus(kind); });
    }
  }
}

void ObjectPool::RemoveSurplus(Kind& kind) {
  std::erase(kind.Free, nullptr);
  while (static_cast<int>(kind.Free.size()) > kind.MaxFreeCopies) {
    kind.Free.front()->Destroy();
    kind.Free.erase(kind.Free.begin());
  }
}

// Empties all PooledRefs to the object, its descendants and their components.
void ObjectPool::EmptyPooledRefs(SceneObject& object) {
  const auto end = [](RefTarget& target) {
    if (target.m_block) ++target.m_block->Life;
  };
  object.ForEachInTree(end);
  object.ForEachComponentBelow(end);
}
