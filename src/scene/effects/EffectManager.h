#pragma once

#include <string_view>

#include "platform/scene/Component.h"

class EffectBase;
class ObjectPool;

// Makes effects, and takes them away when they are over. It comes by itself when it is first needed.
//
//   EffectManager::CreateEffect(PrefabEffectHit, &Object());
//   EffectManager::CreateEffect("Effect/Sparkle", &Object(), {0, 40, 0}, true);
class EffectManager : public Component {
 public:
  static inline Ref<EffectManager> Instance;

  // A template: as a field, by its path, or itself.
  struct Kind {
    Kind(const SceneObject* original) : Original(original) {}
    Kind(const TemplateBase& field) : Original(field.Original()) {}
    Kind(const char* path) : Original(Templates::Find(path)) {}
    const SceneObject* Original;
  };

  // Null without template or parent.
  static EffectBase* CreateEffect(Kind effect, SceneObject* parent);
  static EffectBase* CreateEffect(Kind effect, SceneObject* parent, const Vec3& pos, bool is_loc);
  // Has the template read, and copies made, before the first is needed.
  static void CacheInPool(Kind effect, int preload_amount);

 private:
  void Created() override;

  Ref<ObjectPool> m_pool;
};
