#include "model/missions/PlayerInst.h"

#include "data/rows/CommonData.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

ActivityInst* PlayerInst::MyActivityInst() const { return LookUpOwner<ActivityInst>(ActivityInstID); }
BaseInst* PlayerInst::SecondParent() const { return MyActivityInst(); }

std::string PlayerInst::PlayerName() const {
  if (const TribeInst* tribe = MyTribeInst()) m_player_name = tribe->Name;
  return m_player_name;
}

float PlayerInst::GetRespawnTime() const {
  return (static_cast<float>(RespawnCount) * 0.5f + 1) *
         static_cast<float>(CommonManager::MyCommonData().WorldBossSpawnTime);
}

float PlayerInst::RemainSpawnTime() const { return CommonManager::TimeLeft(GetRespawnTime(), LastDeathTime()); }

int PlayerInst::GetRespawnDiamonds() const {
  const CommonData& common = CommonManager::MyCommonData();
  return CeilToInt(GetRespawnTime() * static_cast<float>(common.WorldBossSpawnDiamonds) /
                   static_cast<float>(common.WorldBossSpawnTime));
}

// Applies a player's action in the battle against a boss. Returns false if his hero is dead and the action does not
// revive him.
bool PlayerInst::DoPlayerAction(PlayerAction act_type, int act_value) {
  if (!IsLive) {
    if (act_type != PlayerAction::Respawn) return false;  // a dead hero can do nothing else
    const bool may_pay_diamonds = act_value == 1;
    return Respawn(may_pay_diamonds ? IfTooEarly::PayDiamonds : IfTooEarly::Fail);
  }
  switch (act_type) {
    case PlayerAction::BuildingDestroy:
      Score = AddSaturating(Score, 1);
      break;
    case PlayerAction::AttackBoss:
      Score = AddSaturating(Score, /*damage=*/act_value);
      break;
    case PlayerAction::Death:
      IsLive = false;
      LastDeathTimeOA = CommonManager::CurDateTimeOA();
      break;
    default:
      break;
  }
  UpdateToDB();
  return true;
}

// Brings the tribe's hero back to life after the waiting time, or at once for diamonds.
bool PlayerInst::Respawn(IfTooEarly if_too_early) {
  constexpr float FreeSeconds = 3;  // the last seconds of the wait cost nothing
  if (IsLive) return false;
  const bool is_too_early = RemainSpawnTime() >= FreeSeconds;
  if (is_too_early) {
    const bool is_paid = if_too_early == IfTooEarly::PayDiamonds && PayRespawn();
    if (!is_paid) return false;
  }
  IsLive = true;
  ++RespawnCount;
  UpdateToDB();
  return true;
}

bool PlayerInst::PayRespawn() {
  TribeInst* tribe = MyTribeInst();
  return tribe && tribe->UseDiamond(GetRespawnDiamonds(), DiamondEventType::WorldBossSpawn);
}

void PlayerInst::AddPlayCount() {
  ++PlayCount;
  UpdateToDB();
}

PlayerInst* PlayerInfo::GeneratePlayerInst(ActivityInst& activity_inst, int tribe_inst_id) {
  PlayerInst* player = CreateNew(activity_inst.ProtoID, tribe_inst_id);
  player->ActivityInstID = activity_inst.ID;
  player->CreateTimeOA = CommonManager::CurDateTimeOA();
  player->UpdateToDB();
  UpdateInst(*player);
  return player;
}
