#pragma once

#include <cstddef>
#include <stdexcept>
#include <type_traits>
#include <typeinfo>
#include <utility>

class RefTarget;

// Tells all references to an object whether the object still exists.
struct RefBlock {
  RefTarget* Target = nullptr;  // null once the object is gone
  unsigned Life = 0;            // increases each time the object goes back to its ObjectPool
  int Holders = 0;              // the number of references
};

// Base of all that a Ref may point to: scene objects and components.
class RefTarget {
 public:
  RefTarget() = default;
  RefTarget(const RefTarget&) = delete;
  RefTarget& operator=(const RefTarget&) = delete;
  virtual ~RefTarget();

  // True once this object, or one that contains it, is being destroyed.
  bool IsDying() const { return m_dying; }

 protected:
  bool m_dying = false;

 private:
  friend class RefBase;
  friend class TreeCopy;
  friend class ObjectPool;
  RefBlock& Block();

  RefBlock* m_block = nullptr;
  mutable RefTarget* m_copy = nullptr;  // the copy of this object; only set while the object is being copied
};

class EmptyReferenceError : public std::runtime_error {
 public:
  explicit EmptyReferenceError(const std::type_info& type);
};

class RefBase {
 public:
  RefBase() = default;
  RefBase(const RefBase& other) : m_block(other.m_block) { Hold(); }
  RefBase(RefBase&& other) noexcept : m_block(std::exchange(other.m_block, nullptr)) {}
  RefBase& operator=(RefBase other) noexcept {
    std::swap(m_block, other.m_block);
    return *this;
  }
  ~RefBase() {
    if (m_block) Release();
  }

 protected:
  explicit RefBase(RefTarget* target) : m_block(target ? &target->Block() : nullptr) { Hold(); }
  RefTarget* Target() const { return m_block ? m_block->Target : nullptr; }
  unsigned Life() const { return m_block ? m_block->Life : 0; }
  RefTarget* CopyOfTarget() const { return Target() ? Target()->m_copy : nullptr; }

 private:
  void Hold() {
    if (m_block) ++m_block->Holders;
  }
  void Release();  // not inline: classes with dozens of references would contain its code dozens of times
  RefBlock* m_block = nullptr;
};

// A weak reference to a scene object or component. It becomes empty when its target is deleted. Then * and -> throw.
template <class T>
class Ref : public RefBase {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) : RefBase(target), m_target(target) {}
  Ref(T& target) : Ref(&target) {}
  template <class Derived>
  requires(std::is_convertible_v<Derived*, T*> && !std::is_same_v<Derived, T>) Ref(const Ref<Derived>& other)
      : Ref(static_cast<T*>(other.Get())) {}

  T* Get() const { return Target() ? m_target : nullptr; }
  explicit operator bool() const { return Target() != nullptr; }
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (!Target()) throw EmptyReferenceError(typeid(T));
    return *m_target;
  }
  friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }

  // Called for each reference in a copied object tree. If the reference points into the original tree, this makes it
  // point to the same object or component in the copy.
  void FollowCopy() {
    if (RefTarget* copy = CopyOfTarget()) *this = Ref(static_cast<T*>(copy));
  }

 private:
  T* m_target = nullptr;
};

// A weak reference to an object that an ObjectPool lends. If the pool lends the object again, the old reference is
// empty.
template <class T>
class PooledRef : private Ref<T> {
 public:
  PooledRef() = default;
  PooledRef(std::nullptr_t) {}
  PooledRef(T* target) : Ref<T>(target), m_life(this->Life()) {}

  T* Get() const { return this->Life() == m_life ? Ref<T>::Get() : nullptr; }
  explicit operator bool() const { return Get() != nullptr; }
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (T* target = Get()) return *target;
    throw EmptyReferenceError(typeid(T));
  }
  friend bool operator==(const PooledRef& a, const PooledRef& b) { return a.Get() == b.Get(); }

 private:
  unsigned m_life = 0;
};
