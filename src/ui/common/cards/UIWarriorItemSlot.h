#pragma once

#include <string>

#include "model/base/RecordPtr.h"
#include "platform/ui/Ui.h"

class AvatarInst;
class EffectBase;
class UIGameBehavier;
struct EquipData;
struct ProductData;

// One slot of a warrior: for an item that his next evolution asks for, and after the last for a piece of equipment.
class UIWarriorItemSlot : public Component {
 public:
  void Create(AvatarInst* avatar_inst, int slot);
  void UpdateStatus();
  void OnClickItem();

  // Binds and shows as many of the slots as the avatar has, and hides the others.
  static void FillSlots(const std::vector<Ref<UIWarriorItemSlot>>& slots, AvatarInst* avatar);
  // What the next evolution wants in that slot; null for nothing.
  static const ProductData* ItemOf(const AvatarInst& warrior, int slot);

  Ref<Button> UIBtnClick;
  RecordPtr<AvatarInst> MyAvatarInst;
  int MySlot = 0;
  const ProductData* MyData = nullptr;
  const EquipData* MyEquipData = nullptr;
  bool AlreadyHas = false;  // the item sits in the slot
  bool ValidUse = false;    // it can be put in now
  bool CanBeMade = false;   // it is not there yet

 private:
  void Created() override;
  void Destroyed() override;

  void ShowItem();
  void ShowEquipment();
  void ShowIcon(const std::string& atlas, const std::string& name, bool is_owned);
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
