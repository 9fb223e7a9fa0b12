/*
 * Declares a panel that is tied to one pedestal and announces its opening and closing through a
 * static event.
 */
#pragma once

#include "app/panels/UIGameBehavier.h"
#include "platform/ui/Lists.h"

class AvatarInst;
class BuildingBoss;
class GameBehaviour;
class UIAvatarItem;

// Here the player chooses a boss to stand on a pedestal.
class UIBossList : public UIGameBehavier {
 public:
  static inline Event<UIBossList&, bool /*opened*/> OnUIBossListOpened;

  void Create(GameBehaviour* owner);
  const RowList<UIAvatarItem>& MyItemList() const { return m_item_list; }

  // Null if Create got an owner that is not a BuildingBoss.
  Ref<BuildingBoss> OwnerBuildingBoss;

 private:
  void Start() override;
  void Destroyed() override;
  std::vector<AvatarInst*> BossesForPedestal() const;
  void UpdateStatus();
  void OnClickSelectItem(int avatar_inst_id);

  // The boss now on the pedestal; hidden while there is none.
  Ref<UIAvatarItem> MyAvatarItem;
  Template<UIAvatarItem> PrefabUISelectItem;
  Ref<Grid> ItemRoot;

  RowList<UIAvatarItem> m_item_list;

  FIELDS(UIBossList, MyAvatarItem, PrefabUISelectItem, ItemRoot)
};
