#pragma once

#include "platform/ui/Lists.h"
#include "ui/avatars/heroes/UIHeroContentBase.h"

class EquipInst;
class UIHeroEquipItem;

// The page for upgrades or evolutions of the chief's equipment. It lists all pieces, with details of the selected one.
class UIHeroEquipBase : public UIHeroContentBase {
 public:
  static inline Event<UIHeroEquipBase&> OnUIHeroEquipBaseOpened;
  static inline Event<UIHeroEquipBase&, UIHeroEquipItem&> OnUIHeroEquipBaseChanged;

  void Create(AvatarInst& avatar_inst);  // lists this avatar's equipment; Start calls it for the player's chief

  bool IsForEvolution() const { return static_cast<bool>(NextEvoEquipInfo); }
  const RowList<UIHeroEquipItem>& MyItemList() const { return m_item_list; }

  Ref<UIHeroEquipItem> CurEquipInfo;

 private:
  void Start() override;
  void OnEquipItemClick(UIHeroEquipItem& item);
  void OnEquipInstChange(EquipInst& equip);
  void ShowNextForm();

  Template<UIHeroEquipItem> PrefabUIEquipItem;
  Ref<Grid> ItemRoot;
  Ref<UIHeroEquipItem> NextEvoEquipInfo;

  RowList<UIHeroEquipItem> m_item_list;

  OPTIONAL_FIELDS(UIHeroEquipBase, PrefabUIEquipItem, ItemRoot, CurEquipInfo, NextEvoEquipInfo)
};
