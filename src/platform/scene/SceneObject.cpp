#include "platform/scene/SceneObject.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/scene/Component.h"
#include "platform/scene/FrameLoop.h"

namespace {

constexpr float DegreesToRadians = std::numbers::pi_v<float> / 180;

}  // namespace

// Copies an object with all below it, in three passes: copy everything and note in each original where its copy is;
// make the references of the copies follow these notes; clear the notes.
class TreeCopy {
 public:
  static std::unique_ptr<SceneObject> Make(const SceneObject& original) {
    std::unique_ptr<SceneObject> copy = CopyObject(original);
    FollowCopies(*copy);
    ForgetCopies(original);
    return copy;
  }

 private:
  // The first pass. References in the copies still point into the original.
  static std::unique_ptr<SceneObject> CopyObject(const SceneObject& original) {
    std::unique_ptr<SceneObject> copy(new SceneObject(original.m_name));
    copy->Position = original.Position;
    copy->Scale = original.Scale;
    copy->Rotation = original.Rotation;
    copy->m_shown_self = original.m_shown_self;
    copy->m_survives = original.m_survives;
    original.m_copy = copy.get();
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

// While a scene is being left, objects can only be created outside of the scene, for templates.
SceneObject* SceneObject::Create(std::string name, SceneObject* parent) {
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

// Searches all shown objects of the scene, parents before their children.
SceneObject* SceneObject::Find(std::string_view name) {
  const auto search = [name](const auto& search_below, SceneObject& object) -> SceneObject* {
    if (!object.m_shown) return nullptr;
    if (object.m_name == name) return &object;
    for (const auto& child : object.m_children) {
      if (SceneObject* found = search_below(search_below, *child)) return found;
    }
    return nullptr;
  };
  return search(search, Engine::Root());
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

// Moves the object, with all below it, to another parent. Does nothing if that is below the object itself.
void SceneObject::SetParent(SceneObject* parent, KeepPlace keep) {
  SceneObject& target = parent ? *parent : Engine::Root();
  if (m_dying || &target == m_parent || target.IsBelow(this)) return;
  const Placement world = WorldPlacement();
  const Vec3 position = WorldPosition();
  target.Adopt(TakeFromParent());
  if (keep == KeepPlace::InWorld) {
    // The scale and the rotation within the new parent that give the same directions in the scene as before.
    const Placement outer = target.WorldPlacement();
    const Vec2 right = outer.ToLocal(outer.Origin + world.Right), up = outer.ToLocal(outer.Origin + world.Up);
    const bool is_mirrored = right.x * up.y - right.y * up.x < 0;
    Scale = {right.Length() * (is_mirrored ? -1.0f : 1.0f), up.Length(), Scale.z};
    Rotation = std::atan2(-up.x, up.y) / DegreesToRadians;
    SetWorldPosition(position);
  }
  if (target.m_dying) {  // The new parent is being destroyed, and so are all objects below it.
    Destroy();
  } else {
    UpdateShown();
    target.RunChildrenChangedHooks();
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

// Searches all objects below this one. A path matches if its first name is found anywhere, and the next one directly
// below it.
SceneObject* SceneObject::FindBelow(std::string_view path) const {
  const std::string_view first = path.substr(0, path.find('/'));
  for (const auto& child : m_children) {
    if (child->m_name == first) {
      const bool is_whole_path = first.size() == path.size();
      if (is_whole_path) return child.get();
      const std::string_view rest = path.substr(first.size() + 1);
      SceneObject* next = child->Child(rest.substr(0, rest.find('/')));
      if (next && rest.find('/') != rest.npos) next = child->FindBelow(rest);
      if (next) return next;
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

// Marks the object as destroyed and hands it over to FrameLoop, which deletes it at the end of the frame. An object
// that is not part of the scene is deleted at once.
void SceneObject::Destroy() {
  if (m_dying || !m_parent) return;
  if (m_live) MarkDying();
  SceneObject* parent = m_parent;
  std::unique_ptr<SceneObject> self = TakeFromParent();
  if (!m_live) return;
  m_parent = parent;  // Its position in the scene can still be read until the end of the frame.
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

// Creates a component. If the object is part of the scene already, its hook Created runs at once, and Enabled if the
// object is shown.
Component& SceneObject::AddComponent(const ClassInfo& info) {
  m_components.push_back(info.Make());
  Component& added = *m_components.back();
  added.m_object = this;
  added.m_class = &info;
  if (m_live) {
    FrameLoop::The().Join(added);
    added.UpdateActive();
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

// Makes a new object, with all below it, part of the scene. All its components get Created before the first of them
// gets Enabled.
void SceneObject::GoLive() {
  if (!m_parent->m_live) return;  // part of a template, and not of the scene
  std::vector<Component*> components;
  ForEachInTree([&components](SceneObject& each) {
    each.m_live = true;
    each.m_shown = each.m_shown_self && each.m_parent->m_shown;
    for (const auto& component : each.m_components) components.push_back(component.get());
  });
  for (Component* each : components) FrameLoop::The().Join(*each);
  for (Component* each : components) each->UpdateActive();
  m_parent->RunChildrenChangedHooks();
  if (m_parent->m_dying) Destroy();  // An object that is being destroyed keeps no new children.
}

// Updates IsShown of the object and all below it, and then runs the hooks of their components.
void SceneObject::UpdateShown() {
  std::vector<Component*> changed;
  const auto update = [&changed](const auto& update_below, SceneObject& object) -> void {
    const bool shown = object.m_live && !object.m_dying && object.m_shown_self && object.m_parent->m_shown;
    if (shown == object.m_shown) return;
    object.m_shown = shown;
    for (const auto& component : object.m_components) changed.push_back(component.get());
    for (const auto& child : object.m_children) update_below(update_below, *child);
  };
  update(update, *this);
  for (Component* each : changed) each->UpdateActive();
}

// Hides the object and all below it for good, and makes their components inactive. They are deleted later.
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
  for (Component* each : components) each->UpdateActive();
}
