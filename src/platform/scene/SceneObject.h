#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/base/Math.h"
#include "platform/base/Placement.h"
#include "platform/scene/Ref.h"

class ClassInfo;
class Component;

// What stays the same when an object gets another parent: its position, scale and rotation relative to the parent, or
// those in the scene.
enum class KeepPlace { Local, InWorld };

// A node of the scene, with a position, children and components. Its parent owns it. To store a reference to it, use a
// Ref. Include Component.h to use the member templates.
class SceneObject final : public RefTarget {
 public:
  // Creates an empty object below `parent`, or below Engine::Root() if `parent` is null. May return null while a scene
  // is being left.
  static SceneObject* Create(std::string name, SceneObject* parent);
  // Copies the object with its components and descendants. Members of components are only copied if XML templates can
  // set them. Returns null while a scene is being left.
  static SceneObject* Copy(const SceneObject* original, SceneObject* parent);
  // The first object with this name among those that are shown; null if there is none.
  static SceneObject* Find(std::string_view name);

  ~SceneObject() override;

  // Relative to the parent. The rotation is in degrees about z, counter-clockwise.
  Vec3 Position;
  Vec3 Scale{1, 1, 1};
  float Rotation = 0;

  Vec3 WorldPosition() const;  // in the coordinates of Engine::Root
  void SetWorldPosition(Vec3 position);
  Placement LocalPlacement() const;
  Placement WorldPlacement() const;

  const std::string& Name() const { return m_name; }
  void SetName(std::string name);

  SceneObject* Parent() const { return m_parent; }
  void SetParent(SceneObject* parent, KeepPlace keep = KeepPlace::Local);
  bool IsBelow(const SceneObject* ancestor) const;  // also true if `ancestor` is this object

  // All children in the order in which they were added, including hidden ones. The result is a copy, so the caller may
  // add and destroy children while looping over it.
  std::vector<SceneObject*> Children() const;
  std::size_t ChildCount() const { return m_children.size(); }
  SceneObject* Child(std::size_t index) const { return m_children[index].get(); }
  SceneObject* Child(std::string_view name) const;
  // The first object with this name at any depth below this one, including hidden ones. A path "Parent/Child" may also
  // begin at any depth.
  SceneObject* FindBelow(std::string_view path) const;

  void Show(bool shown);
  bool IsShownSelf() const { return m_shown_self; }  // false if the object itself is hidden; ignores its ancestors
  bool IsShown() const { return m_shown; }           // false if the object or an ancestor is hidden

  // These find components by their class or a base class. They return null or an empty list if there is none.
  template <class T>
  T* Get() const;  // the first component of type T on this object
  // The first component of type T on this object or below it. Leaves out children for which IsShownSelf is false.
  template <class T>
  T* GetBelow() const;
  template <class T>
  T* GetAbove() const;  // on this object or its nearest ancestor that has one
  template <class T>
  std::vector<T*> All() const;  // all components of type T on this object
  template <class T>
  std::vector<T*> AllBelow() const;  // all components of type T on this object and its descendants, even hidden ones

  template <class T>
  T& Add();
  template <class T>
  T& GetOrAdd() {
    T* found = Get<T>();
    return found ? *found : Add<T>();
  }

  // Deletes the object at the end of the frame. From now on it is not drawn or touched, and no search finds it.
  void Destroy();
  // Deletes the object at once. Must not be called by one of its own components.
  void DestroyNow();
  void DestroyChildren();

  // Keeps the object, with all below it, when the scene changes.
  void SurviveSceneChange() { m_survives = true; }

  // Calls the function named `operation` on all components of this object that list it in OPERATIONS.
  void Send(std::string_view operation, SceneObject* sender = nullptr);

 private:
  friend class Component;
  friend class FrameLoop;
  friend class ObjectPool;
  friend class Stage;
  friend class TemplateFile;
  friend class TreeCopy;

  // The children of an object. Removing one only leaves a gap at first, so that removing many children is fast.
  class ChildList {
   public:
    void Add(std::unique_ptr<SceneObject> child);
    std::unique_ptr<SceneObject> Take(const SceneObject& child);
    auto begin() const { return Closed().begin(); }
    auto end() const { return Closed().end(); }
    std::size_t size() const { return m_list.size() - m_gaps; }
    const std::unique_ptr<SceneObject>& operator[](std::size_t index) const { return Closed()[index]; }

   private:
    const std::vector<std::unique_ptr<SceneObject>>& Closed() const {
      if (m_gaps > 0) CloseGaps();
      return m_list;
    }
    void CloseGaps() const;

    mutable std::vector<std::unique_ptr<SceneObject>> m_list;
    mutable std::size_t m_gaps = 0;
  };

  explicit SceneObject(std::string name);
  Component& AddComponent(const ClassInfo& info);
  static std::unique_ptr<SceneObject> CopyTree(const SceneObject& original);
  SceneObject& Adopt(std::unique_ptr<SceneObject> child);  // runs no hooks
  std::unique_ptr<SceneObject> TakeFromParent();
  void GoLive();
  SceneObject* FindShown(std::string_view name);
  void SetWorldAxes(const Placement& world);
  void UpdateShown();
  void UpdateShownInTree(std::vector<Component*>& changed);
  void RunChildrenChangedHooks();
  void MarkDying();
  template <class Visitor>
  void ForEachInTree(const Visitor& visit) {  // parents first
    visit(*this);
    for (const auto& child : m_children) child->ForEachInTree(visit);
  }
  template <class Visitor>
  void ForEachComponentBelow(const Visitor& visit) {
    ForEachInTree([&visit](SceneObject& each) {
      for (const auto& component : each.m_components) visit(*component);
    });
  }

  std::string m_name;
  SceneObject* m_parent = nullptr;
  std::size_t m_index = 0;  // the index of this object in the parent's ChildList
  ChildList m_children;
  std::vector<std::unique_ptr<Component>> m_components;
  bool m_shown_self = true;
  bool m_shown = false;
  bool m_live = false;  // true for objects in the scene, false for those of templates
  bool m_survives = false;
};
