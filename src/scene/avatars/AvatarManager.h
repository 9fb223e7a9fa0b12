#pragma once

#include "app/Common.h"
#include "model/base/Teams.h"
#include "platform/scene/Component.h"

class Avatar;
class ObjectPool;
struct AvatarData;

// How an avatar comes into the world: AvatarManager::CreateAvatar(id, {.Pooled = true, .Team = DefendingTeam, .HasAI =
// true}).
struct AvatarSetup {
  bool Pooled = false;                                 // it comes from the pool, and goes back there when it dies
  Common::GameState Mode = Common::GameState::Battle;  // Home prefers the clips for the village
  int Team = AttackingTeam;                            // or VillageTeam, which is the same number
  bool HasAI = false;                                  // it fights by itself
  bool ForDisp = false;                                // for a panel
  bool IsTemp = false;
  Vec3 StartPos = {};
  bool IsBoss = false;
};

// Makes the figures of avatar records, and keeps the pool of a scene. It comes by itself when it is first needed.
class AvatarManager : public Component {
 public:
  static inline Ref<AvatarManager> Instance;
  static inline Event<Avatar&> OnAvatarCreate;

  // Below the world's avatar root, where there is one. Null without the record, its row or its template.
  static Avatar* CreateAvatar(int inst_id, const AvatarSetup& setup);
  static void CacheInPool(const AvatarData& adata, int preload_amount);

 private:
  void Created() override;
  SceneObject* MakeObject(int proto_id, bool pooled);
  void AddToPool(const SceneObject* prefab, int preload_amount);

  Ref<ObjectPool> m_spawn_pool;
};
