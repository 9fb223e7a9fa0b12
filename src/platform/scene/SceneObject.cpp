#include "platform/scene/SceneObject.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/scene/Component.h"
#include "platform/scene/FrameLoop.h"

namespace {

constexpr float DegreesToRadians = std::numbers::pi_v<float> / 180;

}  // namespace

// Copies an object with all below it. References within the original tree become references within the copy.
class TreeCopy {
 public:
  static std::unique_ptr<SceneObject> Make(const SceneObject& original) {
    std::unique_ptr<SceneObject> copy = CopyObject(original);
    FollowCopies(*copy);
    ForgetCopies(original);
    return copy;
  }

 private:
  // Copies the object, its components and its descendants. References still point into the original tree.
  static std::unique_ptr<SceneObject> CopyObject(const SceneObject& original) {
    std::unique_ptr<SceneObject> copy(new SceneObject(original.m_name));
    copy->Position = original.Position;
    copy->Scale = original.Scale;
    copy->Rotation = original.Rotation;
    copy->m_shown_self = original.m_shown_self;
    copy->m_survives = original.m_survives;
    original.m_copy = copy.get();  // for FollowCopies
    copy->m_components.reserve(original.m_components.size());
    for (const auto& component : original.m_components) {
      if (component->IsDying()) continue;
      Component& added = copy->AddComponent(component->Class());
      added.m_on = component->m_on;
      component->Class().CopyFields(*component, added);
      component->m_copy = &added;
    }
    for (const auto& child : original.m_children) copy->Adopt(CopyObject(*child));
    return copy;
  }

  static void FollowCopies(SceneObject& copy) {
    for (const auto& component : copy.m_components) component->Class().FollowCopies(*component);
    for (const auto& child : copy.m_children) FollowCopies(*child);
  }

  static void ForgetCopies(const SceneObject& original) {
    original.m_copy = nullptr;
    for (const auto& component : original.m_components) component->m_copy = nullptr;
    for (const auto& child : original.m_children) ForgetCopies(*child);
  }
};

std::unique_ptr<SceneObject> SceneObject::CopyTree(const SceneObject& original) { return TreeCopy::Make(original); }

SceneObject* SceneObject::Create(std::string name, SceneObject* parent) {
  // No object can be added to the scene while the scene is being left.
  if (Engine::IsLeavingScene() && (!parent || parent->m_live)) return nullptr;
  SceneObject& created =
      (parent ? *parent : Engine::Root()).Adopt(std::unique_ptr<SceneObject>(new SceneObject(std::move(name))));
  created.GoLive();
  return &created;
}

SceneObject* SceneObject::Copy(const SceneObject* original, SceneObject* parent) {
  if (!original || Engine::IsLeavingScene()) return nullptr;
  std::unique_ptr<SceneObject> copy = CopyTree(*original);
  if (!copy->m_name.ends_with("(Clone)")) copy->m_name += "(Clone)";
  SceneObject& created = (parent ? *parent : Engine::Root()).Adopt(std::move(copy));
  created.GoLive();
  return &created;
}

SceneObject* SceneObject::Find(std::string_view name) { return Engine::Root().FindShown(name); }

// Searches this object and all below it, parents before their children. Leaves out hidden objects.
SceneObject* SceneObject::FindShown(std::string_view name) {
  if (!m_shown) return nullptr;
  if (m_name == name) return this;
  for (const auto& child : m_children) {
    if (SceneObject* found = child->FindShown(name)) return found;
  }
  return nullptr;
}

SceneObject::SceneObject(std::string name) : m_name(std::move(name)) {}
SceneObject::~SceneObject() = default;

Vec3 SceneObject::WorldPosition() const {
  const Vec2 place = WorldPlacement().Origin;
  float z = 0;
  for (const SceneObject* each = this; each; each = each->m_parent) z += each->Position.z;
  return {place.x, place.y, z};
}

// Converts the position into the coordinates of the parent.
void SceneObject::SetWorldPosition(Vec3 position) {
  const Vec2 place =
      m_parent ? m_parent->WorldPlacement().ToLocal({position.x, position.y}) : Vec2{position.x, position.y};
  Position = {place.x, place.y, position.z - (m_parent ? m_parent->WorldPosition().z : 0)};
}

Placement SceneObject::LocalPlacement() const {
  const Vec2 origin{Position.x, Position.y};
  if (Rotation == 0) return {origin, {Scale.x, 0}, {0, Scale.y}};
  const float sine = std::sin(Rotation * DegreesToRadians), cosine = std::cos(Rotation * DegreesToRadians);
  return {origin, {cosine * Scale.x, sine * Scale.x}, {-sine * Scale.y, cosine * Scale.y}};
}

Placement SceneObject::WorldPlacement() const {
  return m_parent ? m_parent->WorldPlacement() * LocalPlacement() : LocalPlacement();
}

void SceneObject::SetName(std::string name) { m_name = std::move(name); }

// Sets Scale and Rotation to match `world`, a placement in coordinates of the scene. Leaves Position unchanged.
void SceneObject::SetWorldAxes(const Placement& world) {
  const Placement parent = m_parent->WorldPlacement();
  const Vec2 right = parent.ToLocal(parent.Origin + world.Right), up = parent.ToLocal(parent.Origin + world.Up);
  const bool is_mirrored = right.x * up.y - right.y * up.x < 0;
  Scale = {right.Length() * (is_mirrored ? -1.0f : 1.0f), up.Length(), Scale.z};
  Rotation = std::atan2(-up.x, up.y) / DegreesToRadians;
}

// Moves the object, with all below it, to another parent, or to the top of the scene if `parent` is null.
void SceneObject::SetParent(SceneObject* parent, KeepPlace keep) {
  SceneObject& new_parent = parent ? *parent : Engine::Root();
  if (m_dying || &new_parent == m_parent || new_parent.IsBelow(this)) return;
  const Placement world = WorldPlacement();
  const Vec3 position = WorldPosition();
  new_parent.Adopt(TakeFromParent());
  if (keep == KeepPlace::InWorld) {
    SetWorldAxes(world);  // sets Scale and Rotation
    SetWorldPosition(position);
  }
  if (new_parent.m_dying) {
    Destroy();  // an object that is being destroyed keeps no new children
  } else {
    UpdateShown();
    new_parent.RunChildrenChangedHooks();
  }
}

bool SceneObject::IsBelow(const SceneObject* ancestor) const {
  const SceneObject* each = this;
  while (each && each != ancestor) each = each->m_parent;
  return each != nullptr;
}

std::vector<SceneObject*> SceneObject::Children() const {
  std::vector<SceneObject*> children;
  children.reserve(m_children.size());
  for (const auto& each : m_children) children.push_back(each.get());
  return children;
}

SceneObject* SceneObject::Child(std::string_view name) const {
  for (const auto& each : m_children) {
    if (each->m_name == name) return each.get();
  }
  return nullptr;
}

// Searches all objects below this one, at any depth. "A/B" finds an object B that is a child of an object A.
SceneObject* SceneObject::FindBelow(std::string_view path) const {
  const std::string_view first_name = path.substr(0, path.find('/'));
  for (const auto& child : m_children) {
    if (child->m_name == first_name) {
      if (path == first_name) return child.get();
      const std::string_view path_below_child = path.substr(first_name.size() + 1);
      const std::string_view second_name = path_below_child.substr(0, path_below_child.find('/'));
      SceneObject* found = child->Child(second_name);
      const bool has_third_name = path_below_child != second_name;
      if (found && has_third_name) found = child->FindBelow(path_below_child);
      if (found) return found;
    }
    if (SceneObject* found = child->FindBelow(path)) return found;
  }
  return nullptr;
}

void SceneObject::Show(bool shown) {
  if (m_shown_self == shown) return;
  m_shown_self = shown;
  UpdateShown();
  if (m_parent) m_parent->RunChildrenChangedHooks();
}

// Removes the object from its parent. If it is part of the scene, FrameLoop deletes it at the end of the frame.
void SceneObject::Destroy() {
  if (m_dying || !m_parent) return;
  if (m_live) MarkDying();
  SceneObject* parent = m_parent;
  std::unique_ptr<SceneObject> self = TakeFromParent();
  if (!m_live) return;  // `self` goes out of scope, which deletes the object
  // Keeps the link to the parent, so that the position of this object in the scene can be computed until it is deleted.
  m_parent = parent;
  FrameLoop::The().RemoveLater(std::move(self));
}

void SceneObject::DestroyNow() {
  if (m_dying || !m_parent) return;
  MarkDying();
  FrameLoop::The().RemoveNow(TakeFromParent());
}

void SceneObject::DestroyChildren() {
  for (SceneObject* child : Children()) child->Destroy();
}

void SceneObject::Send(std::string_view operation, SceneObject* sender) {
  for (Component* each : All<Component>()) each->Call(operation, {.Sender = sender, .Text = {}});
}

// Creates a component of the class. Its hook Start runs later, before its first Step.
Component& SceneObject::AddComponent(const ClassInfo& info) {
  m_components.push_back(info.Make());
  Component& added = *m_components.back();
  added.m_object = this;
  added.m_class = &info;
  if (m_live) {
    FrameLoop::The().Join(added);  // runs Created
    added.UpdateActive();          // runs Enabled, unless the object is hidden or the component is off
  }
  return added;
}

SceneObject& SceneObject::Adopt(std::unique_ptr<SceneObject> child) {
  child->m_parent = this;
  SceneObject& adopted = *child;
  m_children.Add(std::move(child));
  return adopted;
}

void SceneObject::ChildList::Add(std::unique_ptr<SceneObject> child) {
  if (2 * m_gaps > m_list.size()) CloseGaps();
  child->m_index = m_list.size();
  m_list.push_back(std::move(child));
}

std::unique_ptr<SceneObject> SceneObject::ChildList::Take(const SceneObject& child) {
  ++m_gaps;
  return std::move(m_list[child.m_index]);
}

void SceneObject::ChildList::CloseGaps() const {
  std::erase(m_list, nullptr);
  for (std::size_t i = 0; i < m_list.size(); ++i) m_list[i]->m_index = i;
  m_gaps = 0;
}

std::unique_ptr<SceneObject> SceneObject::TakeFromParent() {
  std::unique_ptr<SceneObject> self = m_parent->m_children.Take(*this);
  std::exchange(m_parent, nullptr)->RunChildrenChangedHooks();
  return self;
}

void SceneObject::RunChildrenChangedHooks() {
  for (std::size_t i = 0; i < m_components.size(); ++i) m_components[i]->ChildrenChanged();
}

// Makes a new object, with all below it, part of the scene. First runs the Created hooks of all components that these
// objects already have, and only then their Enabled hooks.
void SceneObject::GoLive() {
  if (!m_parent->m_live) return;  // part of a template, and not of the scene
  std::vector<Component*> components;
  ForEachInTree([&components](SceneObject& each) {
    each.m_live = true;
    each.m_shown = each.m_shown_self && each.m_parent->m_shown;
    for (const auto& component : each.m_components) components.push_back(component.get());
  });
  for (Component* each : components) FrameLoop::The().Join(*each);  // runs Created
  // Activates each component that is on and whose object is shown. This runs its Enabled hook.
  for (Component* each : components) each->UpdateActive();
  m_parent->RunChildrenChangedHooks();
  if (m_parent->m_dying) Destroy();  // An object that is being destroyed keeps no new children.
}

// Updates IsShown of the object and all below it, and then IsActive of their components.
void SceneObject::UpdateShown() {
  std::vector<Component*> changed;
  UpdateShownInTree(changed);
  for (Component* each : changed) each->UpdateActive();
}

// Updates m_shown of this object and its descendants. Adds the components of all changed objects to `changed`.
void SceneObject::UpdateShownInTree(std::vector<Component*>& changed) {
  const bool is_shown = m_live && !m_dying && m_shown_self && m_parent->m_shown;
  if (is_shown == m_shown) return;  // then nothing changes for the children either
  m_shown = is_shown;
  for (const auto& component : m_components) changed.push_back(component.get());
  for (const auto& child : m_children) child->UpdateShownInTree(changed);
}

// Marks the object, all objects below it and their components as destroyed, which also hides them.
void SceneObject::MarkDying() {
  std::vector<Component*> components;
  ForEachInTree([&components](SceneObject& each) {
    each.m_dying = true;
    each.m_shown = false;
    for (const auto& component : each.m_components) {
      component->m_dying = true;
      components.push_back(component.get());
    }
  });
  // Deactivates the components. This may run any code, so the whole tree has to be marked as destroyed before.
  for (Component* each : components) each->UpdateActive();
}
