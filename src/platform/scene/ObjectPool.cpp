#include "platform/scene/ObjectPool.h"

#include <algorithm>

COMPONENT(ObjectPool)

ObjectPool* ObjectPool::Create(std::string name, SceneObject* manager) {
  SceneObject* group = SceneObject::Create(std::move(name), manager);
  return group ? &group->Add<ObjectPool>() : nullptr;
}

void ObjectPool::Add(const SceneObject* original, int preload, int keep) {
  if (!original || Has(original->Name())) return;
  Kind& kind = m_kinds[original->Name()];
  kind.Keep = keep;
  while (preload-- > 0) {
    SceneObject* copy = SceneObject::Copy(original, &Object());
    if (!copy) return;
    copy->Show(false);
    kind.Free.push_back(copy);
  }
}

SceneObject* ObjectPool::Take(const SceneObject* original, SceneObject* parent) {
  if (!original || !parent) return nullptr;
  Add(original, 0);
  Kind& kind = m_kinds[original->Name()];
  SceneObject* copy = nullptr;
  while (!copy && !kind.Free.empty()) {
    copy = kind.Free.back().Get();
    kind.Free.pop_back();
    if (copy && copy->IsDying()) copy = nullptr;
  }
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
  kind.Used.push_back(copy);
  return copy;
}

void ObjectPool::GiveBack(SceneObject* copy) {
  for (auto& [name, kind] : m_kinds) {
    const auto place = std::ranges::find(kind.Used, copy, &Ref<SceneObject>::Get);
    if (!copy || place == kind.Used.end()) continue;
    kind.Returned.push_back(copy);
    kind.Used.erase(place);
    copy->Show(false);
    copy->SetParent(&Object());
    for (Component* each : copy->AllBelow<Component>()) each->StopRoutines();
    RequestArrange();
    return;
  }
}

// At the end of the frame, when all who heard of the return have read what they need.
void ObjectPool::Arrange() {
  for (auto& [name, kind] : m_kinds) {
    std::erase(kind.Used, nullptr);
    for (const Ref<SceneObject>& each : kind.Returned) {
      if (!each) continue;
      EndLife(*each);
      kind.Free.push_back(each);
    }
    kind.Returned.clear();
    if (static_cast<int>(kind.Free.size()) > kind.Keep && !kind.Removal.IsPending()) {
      kind.Removal = After(1, [this, &kind] { RemoveSurplus(kind); });
    }
  }
}

void ObjectPool::RemoveSurplus(Kind& kind) {
  std::erase(kind.Free, nullptr);
  while (static_cast<int>(kind.Free.size()) > kind.Keep) {
    kind.Free.front()->Destroy();
    kind.Free.erase(kind.Free.begin());
  }
}

void ObjectPool::EndLife(SceneObject& object) {
  const auto end = [](RefTarget& target) {
    if (target.m_block) ++target.m_block->Life;
  };
  end(object);
  for (Component* each : object.All<Component>()) end(*each);
  for (SceneObject* each : object.Children()) EndLife(*each);
}
