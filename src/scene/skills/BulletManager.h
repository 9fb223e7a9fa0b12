#pragma once

#include "platform/scene/Component.h"

class Bullet;
class FightSkill;
class GameBehaviour;
class ObjectPool;

// The pool of a scene's projectiles. It comes by itself when it is first needed.
class BulletManager : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Ref<BulletManager> Instance;

  static void CacheInPool(const SceneObject* prefab);
  // At that place of the strip, and on its way. Null without a strip.
  static Bullet* CreateBullet(const SceneObject* prefab, Vec2 position, FightSkill& skill, GameBehaviour* target);
  static void OnBulletRemoved(Bullet& bullet);

 private:
  static ObjectPool* MySpawnPool();

  Ref<ObjectPool> m_spawn_pool;
};
