#pragma once

#include <map>

#include "platform/ui/Ui.h"

class Avatar;

// The marker of a unit or a home on the BattleLine, the small map of the battlefield.
class BattleLineSpot : public Component {
 public:
  void Create(const std::string& icon, int team);

 private:
  Ref<Sprite> UISpriteIcon;

  OPTIONAL_FIELDS(BattleLineSpot, UISpriteIcon)
};

// A small map of the battlefield: a bar with a marker for each home and each unit on the field. The markers move
// as the units do.
class BattleLine : public Component {
 public:
  float LineWidth = 500;
  float PlaceOnLine(float world_x) const;

 private:
  struct Follower {
    Ref<Avatar> Unit;
    Ref<BattleLineSpot> Spot;
  };

  void Created() override;
  void Step(float seconds) override;
  void OnUpdateBuildingPos();
  void OnAvatarSpawn(Avatar& unit);
  void OnAvatarDeath(Avatar& unit);
  const Template<BattleLineSpot>* SpotFor(const Avatar& unit) const;
  BattleLineSpot* CreateSpot(const Template<BattleLineSpot>& prefab, const std::string& icon, int team, float world_x);

  std::map<const Avatar*, Follower> m_battle_spot_list;
  // The unit whose marker was moved last. This pointer is only compared with the keys of m_battle_spot_list, and never
  // dereferenced, because the unit may not exist any more.
  const Avatar* m_last_moved = nullptr;

  Ref<SceneObject> ItemRoot;
  Template<BattleLineSpot> PrefabUIHeroSpot, PrefabUIEnermySpot, PrefabUIWarriorSpot, PrefabUIBossSpot,
      PrefabUITowerSpot;

  FIELDS(BattleLine, LineWidth, ItemRoot)
  OPTIONAL_FIELDS(BattleLine, PrefabUIHeroSpot, PrefabUIEnermySpot, PrefabUIWarriorSpot, PrefabUIBossSpot,
                  PrefabUITowerSpot)
};
