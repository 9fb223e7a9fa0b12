#pragma once

#include <string_view>

#include "platform/scene/Component.h"

class EffectBase;
class ObjectPool;

// Creates effects, and destroys them when they are over. The manager itself is created on first use.
//
//   EffectManager::CreateEffect(PrefabEffectHit, &Object());
//   EffectManager::CreateEffect("Effect/Sparkle", &Object(), {0, 40, 0});
class EffectManager : public Component {
 public:
  static inline Ref<EffectManager> Instance;

  // Says which effect is meant: callers pass a Template field, the path of a template, or the template itself.
  struct Kind {
    Kind(const SceneObject* original) : Original(original) {}
    Kind(const TemplateBase& field) : Original(field.Original()) {}
    Kind(const char* path) : Original(Templates::Find(path)) {}
    const SceneObject* Original;
  };

  // CreateEffect returns null if the template or the parent is missing. `pos` is relative to the parent if is_loc is
  // true, otherwise it is a world position.
  static EffectBase* CreateEffect(Kind effect, SceneObject* parent);
  static EffectBase* CreateEffect(Kind effect, SceneObject* parent, const Vec3& pos, bool is_loc = true);
  // Loads the template ahead of its first use.
  static void CacheInPool(Kind effect);

 private:
  void Created() override;

  Ref<ObjectPool> m_pool;
};
