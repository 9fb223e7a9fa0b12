#include "scene/avatars/AvatarManager.h"

#include "app/network/CommonNetwork.h"
#include "data/LocalDataManager.h"
#include "model/avatars/AvatarInst.h"
#include "platform/scene/ObjectPool.h"
#include "scene/SceneService.h"
#include "scene/avatars/Avatar.h"

COMPONENT(AvatarManager)

namespace {

const SceneObject* FindAvatarTemplate(const AvatarData& row) {
  const SceneObject* prefab = CommonNetwork::LoadResource(ResourceType::Avatar, row.PrefabName);
  return prefab && prefab->Get<Avatar>() ? prefab : nullptr;
}

// Returns the template that the AvatarDB row with this id names, or null. Logs a missing row or template.
const SceneObject* FindAvatarTemplateOrLog(int proto_id) {
  const AvatarData* row = DataBank().AvatarDB.Find(proto_id);
  if (!row) {
    Log::Write(LogLevel::Warning,
               FormatText("AvatarDB NOT Contains : {0}, TotalCount = {1}", proto_id, DataBank().AvatarDB.size()));
    return nullptr;
  }
  if (row->PrefabName.empty()) return nullptr;  // a row that names no template is no error
  const SceneObject* prefab = FindAvatarTemplate(*row);
  if (!prefab) Log::Write(LogLevel::Error, "Error: Not Found Avatar Prefab! " + row->PrefabName);
  return prefab;
}

}  // namespace

void AvatarManager::Created() {
  if (!RegisterSceneService(*this)) return;
  m_spawn_pool = ObjectPool::Create("AvatarPool", &Object());
  Listen(Avatar::OnAvatarDeath, [this](Avatar& avatar) {
    if (avatar.AddToManager && m_spawn_pool && m_spawn_pool->IsActive()) m_spawn_pool->GiveBack(&avatar.Object());
  });
}

// Creates a figure in the scene for the AvatarInst record with this id.
Avatar* AvatarManager::CreateAvatar(int inst_id, const AvatarSetup& setup) {
  const AvatarInst* inst = AvatarInfo::GetInst(inst_id);
  if (!inst) return nullptr;
  AvatarManager* manager = ProvideSceneService<AvatarManager>();
  SceneObject* object = manager ? manager->MakeObject(inst->ProtoID, setup.Pooled) : nullptr;
  if (!object) return nullptr;
  Avatar& avatar = *object->Get<Avatar>();
  avatar.AddToManager = setup.Pooled;  // whether the object returns to the pool when the avatar is removed
  avatar.IsTempLife = setup.IsTemp;    // not counted among the units of its team
  avatar.IsBoss = setup.IsBoss;
  avatar.Create(inst_id, setup.Mode, setup.ForDisp);  // ForDisp: only shown on a panel
  avatar.ResetState(setup.Team, setup.HasAI, setup.StartPos);
  OnAvatarCreate(avatar);
  return &avatar;
}

// Creates an avatar's object from its template, or takes it from the pool if `pooled` is set. Returns null if no
// template is found.
SceneObject* AvatarManager::MakeObject(int proto_id, bool pooled) {
  const SceneObject* prefab = FindAvatarTemplateOrLog(proto_id);
  if (!prefab) return nullptr;
  SceneObject* parent = Avatar::AvatarRoot();
  if (!parent) parent = &Object();  // the scene has no AvatarRoot
  if (!pooled || !m_spawn_pool) return CreateFrom(prefab, parent);
  AddToPool(prefab, /*preload_amount=*/1);  // does nothing if the pool knows the template already
  return m_spawn_pool->Take(prefab, parent);
}

void AvatarManager::CacheInPool(const AvatarData& adata, int preload_amount) {
  if (AvatarManager* manager = ProvideSceneService<AvatarManager>()) {
    manager->AddToPool(FindAvatarTemplate(adata), preload_amount);
  }
}

void AvatarManager::AddToPool(const SceneObject* prefab, int preload_amount) {
  constexpr int DefaultKept = 10;
  if (!m_spawn_pool) return;
  const int kept = preload_amount >= 1 ? 2 * preload_amount : DefaultKept;  // unused copies that stay in memory
  m_spawn_pool->Add(prefab, std::max(preload_amount, 1), kept);
}
