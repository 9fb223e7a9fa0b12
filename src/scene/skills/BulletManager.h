#pragma once

#include "platform/scene/Component.h"

class Bullet;
class FightSkill;
class GameBehaviour;
class ObjectPool;

// Creates projectiles from an object pool. Each scene has its own manager, which is created on first use.
class BulletManager : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Ref<BulletManager> Instance;

  static void CacheInPool(const SceneObject* prefab);
  // Shoots a projectile from `position`. Returns null in scenes without a WorldManager.
  static Bullet* CreateBullet(const SceneObject* prefab, Vec2 position, FightSkill& skill, GameBehaviour* target);
  static void OnBulletRemoved(Bullet& bullet);

 private:
  static ObjectPool* MySpawnPool();

  Ref<ObjectPool> m_spawn_pool;
};
