/*
 * Hands out buffs from a pool and takes them back. CacheInPool and CreateBuff get the manager from
 * Provide and pass the pool the template that FindTemplate returns for the row. OnBuffRemove gives
 * the buff's object back.
 */
#include "scene/buffs/BuffManager.h"

#include "app/network/CommonNetwork.h"
#include "platform/base/Log.h"
#include "platform/scene/ObjectPool.h"
#include "scene/GameBehaviour.h"
#include "scene/buffs/Buff.h"

COMPONENT(BuffManager)

BuffManager* BuffManager::Provide() {
  if (Instance && !Instance->IsDying()) return Instance.Get();
  SceneObject* object = SceneObject::Create("BuffManager", nullptr);
  if (!object) return nullptr;
  Instance = object->Add<BuffManager>();
  Instance->m_spawn_pool = ObjectPool::Create("BuffPool", object);
  return Instance.Get();
}

const SceneObject* BuffManager::FindTemplate(const BuffData& row) {
  // Adds a null entry for a new row. A failed load leaves it null, so later calls neither load nor
  // log again. The key is the row's address, so rows must not move.
  const auto [entry, is_new] = m_templates.try_emplace(&row);
  if (!is_new) return entry->second;
  const SceneObject* prefab = CommonNetwork::LoadResource(ResourceType::Buff, row.PrefabName);
  if (prefab && prefab->Get<Buff>()) return entry->second = prefab;
  Log::Write(LogLevel::Error, row.PrefabName + " Not Found!");
  return nullptr;
}

void BuffManager::CacheInPool(const BuffData& row) {
  if (BuffManager* manager = Provide()) manager->m_spawn_pool->Add(manager->FindTemplate(row));
}

Buff* BuffManager::CreateBuff(const BuffData& row, FightSkill* owner_skill, GameBehaviour& target) {
  BuffManager* manager = target.IsDying() ? nullptr : Provide();
  SceneObject* object = manager ? manager->m_spawn_pool->Take(manager->FindTemplate(row), &target.Object()) : nullptr;
  if (!object) return nullptr;
  Buff* buff = object->Get<Buff>();
  buff->Create(row, owner_skill, target);
  return buff;
}

void BuffManager::OnBuffRemove(Buff& buff) {
  // Does not call Provide, because a removal must not create a new manager when the old one is
  // dying.
  if (Instance && !Instance->IsDying()) Instance->m_spawn_pool->GiveBack(&buff.Object());
}
