#pragma once

#include <unordered_map>

#include "platform/scene/Component.h"

class Buff;
class FightSkill;
class GameBehaviour;
class ObjectPool;
struct BuffData;

// The pool of a scene's buffs. It comes by itself when it is first needed.
class BuffManager : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Ref<BuffManager> Instance;

  static void CacheInPool(const BuffData& row);
  // On the target. Null, and one error line in a scene, for a row without a template.
  static Buff* CreateBuff(const BuffData& row, FightSkill* owner_skill, GameBehaviour& target);
  static void OnBuffRemove(Buff& buff);

 private:
  static BuffManager* Provide();
  const SceneObject* FindTemplate(const BuffData& row);

  Ref<ObjectPool> m_spawn_pool;
  std::unordered_map<const BuffData*, const SceneObject*> m_templates;
};
