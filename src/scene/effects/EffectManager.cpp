/*
 * Creates effects from templates and marks each one ByManager, so that the listener set up in
 * Created destroys it once EffectBase reports its removal. Effects without this mark are left
 * alone here.
 */
#include "scene/effects/EffectManager.h"

#include "platform/scene/ObjectPool.h"
#include "scene/SceneService.h"
#include "scene/effects/EffectBase.h"

COMPONENT(EffectManager)

void EffectManager::Created() {
  if (!RegisterSceneService(*this)) return;
  m_pool = ObjectPool::Create("EffectPool", &Object());
  Listen(EffectBase::OnEffectRemoved, [](EffectBase& effect) {
    if (effect.DestryType == EffectBase::EffectDestroyType::ByManager) effect.Object().Destroy();
  });
}

EffectBase* EffectManager::CreateEffect(Kind effect, SceneObject* parent) {
  // The manager comes last, so a bad template does not cause its creation. It is needed even
  // though this method is static, because its listener later destroys the effect.
  if (!effect.Original || !effect.Original->Get<EffectBase>() || !ProvideSceneService<EffectManager>()) return nullptr;
  SceneObject* object = CreateFrom(effect.Original, parent);
  EffectBase* created = object ? object->Get<EffectBase>() : nullptr;
  if (created) created->DestryType = EffectBase::EffectDestroyType::ByManager;
  return created;
}

EffectBase* EffectManager::CreateEffect(Kind effect, SceneObject* parent, const Vec3& pos, bool is_loc) {
  EffectBase* created = CreateEffect(effect, parent);
  if (created && is_loc) created->Object().Position = pos;
  if (created && !is_loc) created->Object().SetWorldPosition(pos);
  return created;
}

void EffectManager::CacheInPool(Kind effect) {
  constexpr int Copies = 1;
  EffectManager* manager = effect.Original ? ProvideSceneService<EffectManager>() : nullptr;
  // m_pool stays null if the manager could not register itself in Created.
  if (manager && manager->m_pool) manager->m_pool->Add(effect.Original, Copies, Copies);
}
