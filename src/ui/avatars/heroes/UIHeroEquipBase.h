#pragma once

#include "platform/ui/Lists.h"
#include "ui/avatars/heroes/UIHeroContentBase.h"

class EquipInst;
class UIHeroEquipItem;

// The chief's equipment with the details of the chosen piece: to raise it or, beside its next form, to evolve it.
class UIHeroEquipBase : public UIHeroContentBase {
 public:
  static inline Event<UIHeroEquipBase&> OnUIHeroEquipBaseOpened;
  static inline Event<UIHeroEquipBase&, UIHeroEquipItem&> OnUIHeroEquipBaseChanged;

  void Create(AvatarInst& avatar_inst);  // when it starts, it takes the chief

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
