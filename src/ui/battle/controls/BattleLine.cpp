#include "ui/battle/controls/BattleLine.h"

#include "battle/BattleManager.h"
#include "scene/avatars/Avatar.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(BattleLineSpot)
COMPONENT(BattleLine)

void BattleLineSpot::Create(const std::string& icon, int team) {
  SetSprite(UISpriteIcon, icon);
  if (UISpriteIcon && team == DefendingTeam) UISpriteIcon->SetFlip(SpriteFlip::Horizontal);
}

void BattleLine::Created() {
  Listen(WorldManager::OnUpdateBuildingPos, &BattleLine::OnUpdateBuildingPos);
  Listen(Avatar::OnAvatarSpawn, &BattleLine::OnAvatarSpawn);
  Listen(Avatar::OnAvatarDeath, &BattleLine::OnAvatarDeath);
}

float BattleLine::PlaceOnLine(float world_x) const {
  const WorldManager& world = *WorldManager::Instance;
  return LineWidth * std::clamp(Fraction(world_x - world.MarginLeft(), world.MovementLength()), 0.0f, 1.0f);
}

// Moves the markers to where their units are now. To save time, each frame moves only the next 200 markers. Nobody
// notices the delay on such a small map.
void BattleLine::Step(float) {
  constexpr std::size_t MostInAFrame = 200;
  const std::size_t count = std::min(m_battle_spot_list.size(), MostInAFrame);
  auto next = m_battle_spot_list.upper_bound(m_last_moved);
  for (std::size_t i = 0; i < count; ++i, ++next) {
    if (next == m_battle_spot_list.end()) next = m_battle_spot_list.begin();
    m_last_moved = next->first;
    const auto& [unit, marker] = next->second;
    if (unit && marker) marker->Object().Position.x = PlaceOnLine(unit->CurPos().x);
  }
}

BattleLineSpot* BattleLine::CreateSpot(const Template<BattleLineSpot>& prefab, const std::string& icon, int team,
                                       float world_x) {
  BattleLineSpot* spot = prefab.Create(ItemRoot.Get());
  if (!spot) return nullptr;
  spot->Create(icon, team);
  spot->Object().Position.x = PlaceOnLine(world_x);
  return spot;
}

// The buildings have been placed for a new battle: removes all old markers and creates those of the homes.
void BattleLine::OnUpdateBuildingPos() {
  m_battle_spot_list.clear();
  if (ItemRoot) ItemRoot->DestroyChildren();
  for (const Ref<Building>& home : WorldManager::Instance->HomeList) {
    if (!home) continue;
    // With the teams swapped, CreateSpot mirrors the attackers' home instead of the defenders' home.
    const int swapped_team = home->Team == AttackingTeam ? DefendingTeam : AttackingTeam;
    CreateSpot(PrefabUITowerSpot, home->MyData()->Icon, swapped_team, home->CurPos().x);
  }
}

// Returns the template of the marker for a unit, or null if the map does not show the unit.
const Template<BattleLineSpot>* BattleLine::SpotFor(const Avatar& unit) const {
  if (unit.OnlyForDisp || !BattleManager::Instance) return nullptr;
  if (unit.IsHero()) return BattleManager::Instance->ShowHero ? &PrefabUIHeroSpot : nullptr;
  const bool is_own = BattleManager::IsPlayersTeam(unit.Team);
  if (unit.MyAvatarType() == AvatarType::Boss) return is_own ? &PrefabUIHeroSpot : &PrefabUIBossSpot;
  if (unit.MyAvatarType() != AvatarType::Warrior) return nullptr;
  return is_own ? &PrefabUIWarriorSpot : &PrefabUIEnermySpot;
}

void BattleLine::OnAvatarSpawn(Avatar& unit) {
  // If a dead hero returns to life before he was taken off the field, his old marker is still there.
  OnAvatarDeath(unit);  // removes the old marker, if there is one
  if (const Template<BattleLineSpot>* prefab = SpotFor(unit)) {
    m_battle_spot_list[&unit] = {unit, CreateSpot(*prefab, unit.MyData()->Icon, unit.Team, unit.CurPos().x)};
  }
}

void BattleLine::OnAvatarDeath(Avatar& unit) {
  const auto entry = m_battle_spot_list.extract(&unit);
  if (entry && entry.mapped().Spot) entry.mapped().Spot->Object().Destroy();
}
