#pragma once

#include "platform/ui/Lists.h"
#include "ui/avatars/heroes/UIHeroContentBase.h"

class EquipInst;
class UIHeroEquipItem;

// Lists the chief's equipment, with details of the selected piece. One template is for upgrades. The other is for
// evolutions, and shows the next form of the piece beside it.
class UIHeroEquipBase : public UIHeroContentBase {
 public:
  static inline Event<UIHeroEquipBase&> OnUIHeroEquipBaseOpened;
  static inline Event<UIHeroEquipBase&, UIHeroEquipItem&> OnUIHeroEquipBaseChanged;

  void Create(AvatarInst& avatar_inst);  // called at the start with the player's chief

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
