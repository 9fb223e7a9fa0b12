/*
 * Lends out projectiles from a pool: CreateBullet takes an object and has its Bullet set itself up
 * for the skill, and OnBulletRemoved puts the object back.
 */
#include "scene/skills/BulletManager.h"

#include "platform/scene/ObjectPool.h"
#include "scene/skills/Bullet.h"
#include "world/WorldManager.h"

COMPONENT(BulletManager)

// The pool of the present scene. The first call creates it, together with the manager.
ObjectPool* BulletManager::MySpawnPool() {
  // A manager that is already being destroyed counts as none, so its pool is not used for new
  // projectiles.
  if (!Instance || Instance->IsDying()) {
    SceneObject* object = SceneObject::Create("BulletManager", nullptr);
    if (!object) return nullptr;
    Instance = object->Add<BulletManager>();
    Instance->m_spawn_pool = ObjectPool::Create("BulletPool", object);
  }
  return Instance->m_spawn_pool.Get();
}

void BulletManager::CacheInPool(const SceneObject* prefab) {
  if (ObjectPool* pool = MySpawnPool()) pool->Add(prefab);
}

Bullet* BulletManager::CreateBullet(const SceneObject* prefab, Vec2 position, FightSkill& skill,
                                    GameBehaviour* target) {
  // Without a WorldManager, MySpawnPool is not even called, so no manager is created here.
  ObjectPool* pool = WorldManager::Instance ? MySpawnPool() : nullptr;
  SceneObject* object = pool ? pool->Take(prefab, WorldManager::Instance->AvatarRoot.Get()) : nullptr;
  Bullet* bullet = object ? object->Get<Bullet>() : nullptr;
  if (bullet) bullet->Create(skill, position, target);
  return bullet;
}

void BulletManager::OnBulletRemoved(Bullet& bullet) {
  // Does not go through MySpawnPool, which would create a new manager while the old one is dying.
  if (Instance && !Instance->IsDying()) Instance->m_spawn_pool->GiveBack(&bullet.Object());
}
