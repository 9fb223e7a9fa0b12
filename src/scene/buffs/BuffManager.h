#pragma once

#include <unordered_map>

#include "platform/scene/Component.h"

class Buff;
class FightSkill;
class GameBehaviour;
class ObjectPool;
struct BuffData;

// Creates buffs from an object pool. Each scene has its own manager, which is created on first use.
class BuffManager : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Ref<BuffManager> Instance;

  static void CacheInPool(const BuffData& row);
  // Puts a buff on the target. Returns null if the target is being destroyed, or if the row's template is missing. Logs
  // a missing template once in a scene.
  static Buff* CreateBuff(const BuffData& row, FightSkill* owner_skill, GameBehaviour& target);
  static void OnBuffRemove(Buff& buff);

 private:
  static BuffManager* Provide();
  const SceneObject* FindTemplate(const BuffData& row);

  Ref<ObjectPool> m_spawn_pool;
  std::unordered_map<const BuffData*, const SceneObject*> m_templates;
};
