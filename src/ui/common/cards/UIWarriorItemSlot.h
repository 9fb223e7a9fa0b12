#pragma once

#include <string>

#include "model/base/RecordPtr.h"
#include "platform/ui/Ui.h"

class AvatarInst;
class EffectBase;
class UIGameBehavier;
struct EquipData;
struct ProductData;

// One slot of a warrior. It holds an item for the next evolution or, at higher levels, a piece of equipment.
class UIWarriorItemSlot : public Component {
 public:
  void Create(AvatarInst* avatar_inst, int slot);
  void UpdateStatus();
  void OnClickItem();

  // Uses one widget for each slot of the avatar, and hides the widgets that are left.
  static void FillSlots(const std::vector<Ref<UIWarriorItemSlot>>& slots, AvatarInst* avatar);
  // Returns the item that the next evolution needs in that slot, or null if it needs none.
  static const ProductData* ItemOf(const AvatarInst& warrior, int slot);

  Ref<Button> UIBtnClick;
  RecordPtr<AvatarInst> MyAvatarInst;
  int MySlot = 0;
  const ProductData* MyData = nullptr;
  const EquipData* MyEquipData = nullptr;
  bool AlreadyHas = false;  // the item is in the slot
  bool ValidUse = false;    // the item is in stock, but not in the slot yet; also true for a boss
  bool CanBeMade = false;   // the item is not in stock, but the tribe can make it

 private:
  void Created() override;
  void Destroyed() override;

  void ShowItem();
  void ShowEquipment();
  void ShowIcon(const std::string& atlas, const std::string& name, bool is_owned = true);
  void OnProductChanged(int product_id);
  void OnUseWarriorItemData(int avatar_inst_id, int slot, int ret);

  std::string MyDataAtlas = "Item", MyEquipDataAtlas = "Equip";
  Ref<Sprite> UISpriteIcon, UISpritePlus;
  Ref<Label> UILabelTips, UILabelLevel;
  Template<EffectBase> PrefabEffectChange;

  bool m_last_already_has = true;
  Ref<UIGameBehavier> m_item_info;

  FIELDS(UIWarriorItemSlot, MyDataAtlas, MyEquipDataAtlas)
  OPTIONAL_FIELDS(UIWarriorItemSlot, UIBtnClick, UISpriteIcon, UISpritePlus, UILabelTips, UILabelLevel,
                  PrefabEffectChange)
  OPERATIONS(UIWarriorItemSlot, OnClickItem)
};
