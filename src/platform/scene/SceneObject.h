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

enum class KeepPlace { Local, InWorld };

// A node of the scene: a place, children and components. Its parent owns it; everybody else holds a Ref. The member
// templates need Component.h.
class SceneObject final : public RefTarget {
 public:
  // A new, empty object; null while a scene is being left. Without a parent it stands at the top of the scene.
  static SceneObject* Create(std::string name, SceneObject* parent);
  // A copy of the whole tree with its components, at the original's place, named after it with "(Clone)". References
  // inside the tree point into the copy. Null without an original or while a scene is being left.
  static SceneObject* Copy(const SceneObject* original, SceneObject* parent);
  // The first shown object of that name.
  static SceneObject* Find(std::string_view name);

  ~SceneObject() override;

  // Relative to the parent. The rotation is in degrees about z, counter-clockwise.
  Vec3 Position;
  Vec3 Scale{1, 1, 1};
  float Rotation = 0;

  Vec3 WorldPosition() const;
  void SetWorldPosition(Vec3 position);
  Placement LocalPlacement() const;
  Placement WorldPlacement() const;

  const std::string& Name() const { return m_name; }
  void SetName(std::string name);

  SceneObject* Parent() const { return m_parent; }
  void SetParent(SceneObject* parent, KeepPlace keep = KeepPlace::Local);
  bool IsBelow(const SceneObject* ancestor) const;  // or the ancestor itself

  // In drawing order, hidden ones too. The list is the caller's: destroying and adding children leaves it as it is.
  std::vector<SceneObject*> Children() const;
  std::size_t ChildCount() const { return m_children.size(); }
  SceneObject* Child(std::size_t index) const { return m_children[index].get(); }
  SceneObject* Child(std::string_view name) const;
  // The first of that name at any depth, or of a path "Parent/Child" that begins at any depth; hidden ones too.
  SceneObject* FindBelow(std::string_view path) const;

  void Show(bool shown);
  bool IsShownSelf() const { return m_shown_self; }
  bool IsShown() const { return m_shown; }  // with all its ancestors

  // Components, by their class or a base class; null when there is none.
  template <class T>
  T* Get() const;  // on this object
  template <class T>
  T* GetBelow() const;  // the first on this object or below it, shown ones only
  template <class T>
  T* GetAbove() const;  // on this object or its nearest ancestor
  template <class T>
  std::vector<T*> All() const;  // on this object
  template <class T>
  std::vector<T*> AllBelow() const;  // on this object and below it, hidden ones too
  template <class T>
  T& Add();
  template <class T>
  T& GetOrAdd() {
    T* found = Get<T>();
    return found ? *found : Add<T>();
  }

  // Takes effect at the end of the frame. From now on the object is in no list, drawing, touch or search.
  void Destroy();
  // Takes effect before it returns. Not for an object whose own code is running.
  void DestroyNow();
  void DestroyChildren();

  // Lives on, with all below it, when the scene changes.
  void SurviveSceneChange() { m_survives = true; }

  // Calls the operation on every component of this object that has it.
  void Send(std::string_view operation, SceneObject* sender = nullptr);

 private:
  friend class Component;
  friend class FrameLoop;
  friend class ObjectPool;
  friend class Stage;
  friend class TemplateFile;
  friend class TreeCopy;

  // A child that leaves makes a gap, and all gaps are closed when the list is next read: among thousands of siblings
  // leaving costs no more than among few.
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
  SceneObject& Adopt(std::unique_ptr<SceneObject> child);  // without telling anybody
  std::unique_ptr<SceneObject> TakeFromParent();
  void GoLive();  // the whole tree joins the scene: created hooks, then enabled hooks
  void UpdateShown();
  void TellChildrenChanged();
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
  std::size_t m_place = 0;  // in the parent's list
  ChildList m_children;
  std::vector<std::unique_ptr<Component>> m_components;
  bool m_shown_self = true;
  bool m_shown = false;
  bool m_live = false;  // in the scene; the objects of a template are not
  bool m_survives = false;
};
