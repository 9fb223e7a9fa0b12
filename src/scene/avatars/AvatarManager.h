#pragma once

#include "app/Common.h"
#include "model/base/Teams.h"
#include "platform/scene/Component.h"

class Avatar;
class ObjectPool;
struct AvatarData;

// Options for AvatarManager::CreateAvatar(id, {.Team = DefendingTeam, .HasAI = true}).
struct AvatarSetup {
  bool Pooled = false;                                 // taken from an object pool, and returned there after its life
  Common::GameState Mode = Common::GameState::Battle;  // with Home, the avatar plays its village animations
  int Team = AttackingTeam;                            // also stands for VillageTeam, which has the same value
  bool HasAI = false;                                  // whether the avatar fights by itself
  bool ForDisp = false;                                // a figure that only a panel shows
  bool IsTemp = false;                                 // not counted among the units of its team
  Vec3 StartPos = {};
  bool IsBoss = false;
};

// Creates avatars, the figures of AvatarInst records. Each scene has its own manager, which is created on first use.
class AvatarManager : public Component {
 public:
  static inline Ref<AvatarManager> Instance;
  static inline Event<Avatar&> OnAvatarCreate;

  // Creates the avatar of the AvatarInst record with this id. Returns null if the record or its template is missing.
  static Avatar* CreateAvatar(int inst_id, const AvatarSetup& setup);
  static void CacheInPool(const AvatarData& adata, int preload_amount);

 private:
  void Created() override;
  SceneObject* MakeObject(int proto_id, bool pooled);
  void AddToPool(const SceneObject* prefab, int preload_amount);

  Ref<ObjectPool> m_spawn_pool;
};
