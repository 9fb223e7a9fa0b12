#include "ui/common/cards/UIWarriorItemSlot.h"

#include "app/network/CommonNetwork.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIGameBehavier.h"
#include "app/widgets/Looks.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/EquipRows.h"
#include "data/rows/ProductData.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/messages/ReplyEvents.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/common/cards/CardRules.h"

COMPONENT(UIWarriorItemSlot)

namespace {

// Returns the product ID of the item in that slot, or 0. Despite its name, GetProductCountByIndex returns no count.
int IdOfPresentItem(const AvatarInst& warrior, int slot) { return warrior.GetProductCountByIndex(slot); }

}  // namespace

void UIWarriorItemSlot::Created() {
  Listen(AvatarMessages::OnUseWarriorItemData, &UIWarriorItemSlot::OnUseWarriorItemData);
  Listen(BuildingMessages::OnMakeNewItemData, &UIWarriorItemSlot::OnProductChanged);
  Listen(ReplyEvents::OnUpDateEquipInstData, &UIWarriorItemSlot::UpdateStatus);
  Listen(TribeInfo::OnTribeProductsUse, [this](TribeInst&, int product_id) { OnProductChanged(product_id); });
  Listen(AvatarInfo::OnAvatarUseProductInSlot, &UIWarriorItemSlot::UpdateStatus);
}

void UIWarriorItemSlot::Destroyed() {
  if (m_item_info) m_item_info->CloseUI();
}

void UIWarriorItemSlot::FillSlots(const std::vector<Ref<UIWarriorItemSlot>>& slots, AvatarInst* avatar) {
  for (int i = 0; i < std::ssize(slots); ++i) {
    const bool is_used = avatar && (i < AvatarInst::SlotCount || avatar->Level >= Cards::EquipmentLevel);
    SetShown(slots[i], is_used);
    if (slots[i]) slots[i]->Create(is_used ? avatar : nullptr, i);
  }
}

const ProductData* UIWarriorItemSlot::ItemOf(const AvatarInst& warrior, int slot) {
  const RoleEvolutionData* next = warrior.Type == AvatarType::Warrior ? warrior.NextEvolutionData() : nullptr;
  return next && slot >= 0 && slot < std::ssize(next->NeedResources()) ? next->NeedResources()[slot].MyData() : nullptr;
}

void UIWarriorItemSlot::Create(AvatarInst* avatar_inst, int slot) {
  // For another avatar, pretends that the slot was already filled, so that the effect for new items does not play.
  if (avatar_inst != MyAvatarInst) m_last_already_has = true;
  MyAvatarInst = avatar_inst;
  MySlot = slot;
  UpdateStatus();
}

// Shows the item that the warrior needs in this slot for his next evolution. Once his level has reached
// Cards::EquipmentLevel, shows his equipment instead.
void UIWarriorItemSlot::UpdateStatus() {
  // MyData and AlreadyHas always describe the item that the avatar needs to evolve, even if the slot shows equipment.
  MyData = MyAvatarInst ? ItemOf(*MyAvatarInst, MySlot) : nullptr;
  MyEquipData = nullptr;  // ShowEquipment sets it again
  AlreadyHas = MyData && IdOfPresentItem(*MyAvatarInst, MySlot) == MyData->ID;
  ValidUse = CanBeMade = false;  // ShowItem sets them again; they stay false for equipment
  if (!MyAvatarInst) return;
  if (MyAvatarInst->Level >= Cards::EquipmentLevel) {
    ShowEquipment();
  } else {
    ShowItem();
  }
  const bool was_item_added = AlreadyHas && !m_last_already_has;
  if (was_item_added) EffectManager::CreateEffect(PrefabEffectChange, &Object());
  m_last_already_has = AlreadyHas;
}

// Shows the item that the next evolution needs, and whether the tribe has it in stock or can make it.
void UIWarriorItemSlot::ShowItem() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  const bool is_wanted = MyData && !AlreadyHas;  // the item is not in the slot yet
  // A boss gets food instead of items. His slots show the plus sign, and a tap on it tells the player to choose food.
  ValidUse = MyAvatarInst->Type == AvatarType::Boss || (is_wanted && AccountInfo::MyStock(MyData->ID) > 0);
  CanBeMade = !ValidUse && is_wanted && tribe && tribe->CheckProductCanMake(MyData->ID);
  ShowIcon(MyDataAtlas, MyData ? MyData->Icon : "", /*is_owned=*/AlreadyHas);  // a dark silhouette if not owned
  SetShown(UISpritePlus, ValidUse || CanBeMade);
  SetShown(UILabelTips, is_wanted && !ValidUse && !CanBeMade);  // the text "missing"
  SetShown(UILabelLevel, false);                                // only equipment has a grade
}

// Shows the piece of equipment in the slot, with its grade.
void UIWarriorItemSlot::ShowEquipment() {
  const EquipInst* piece = Cards::PieceInSlot(*MyAvatarInst, MySlot);
  MyEquipData = piece ? piece->MyData() : nullptr;
  ShowIcon(MyEquipDataAtlas, MyEquipData ? MyEquipData->Icon : "");
  SetShown(UISpritePlus, false);
  SetShown(UILabelTips, false);
  SetShown(UILabelLevel, piece != nullptr);
  if (piece) SetText(UILabelLevel, "LV.{0}", piece->Grade);
}

void UIWarriorItemSlot::ShowIcon(const std::string& atlas, const std::string& name, bool is_owned) {
  if (!UISpriteIcon) return;
  UISpriteIcon->Object().Show(!name.empty());
  UISpriteIcon->SetAtlas(atlas);
  UISpriteIcon->SetSprite(name);
  ShowAsOwned(UISpriteIcon, is_owned);
}

// Opens the panel about the item or the piece of equipment. If there is neither, shows a hint.
void UIWarriorItemSlot::OnClickItem() {
  if (MyEquipData) {
    UIManager::ShowUIWarriorEquipInfo(*MyAvatarInst, MySlot);
  } else if (MyData) {
    m_item_info = UIManager::ShowUIWarriorItemInfo(*MyAvatarInst, MySlot);
  } else if (MyAvatarInst && MyAvatarInst->Type == AvatarType::Boss) {
    CommonNetwork::BeginWarning(Texts::Get("SelectFoodToFeed"), Palette::White);
  } else if (MyAvatarInst) {
    Warn("SlotNeedsNoItem");  // "The next evolution does not use this slot"
  }
}

void UIWarriorItemSlot::OnProductChanged(int product_id) {
  if (MyData && MyData->ID == product_id) UpdateStatus();
}

// An item was put into a slot of a warrior.
void UIWarriorItemSlot::OnUseWarriorItemData(int avatar_inst_id, int slot, int ret) {
  if (ret <= 0 || !MyAvatarInst || MyAvatarInst->ID != avatar_inst_id) return;
  if (slot != AvatarInst::AllSlots && slot != MySlot) return;
  UpdateStatus();
  UIManager::TryShowPopBattlePoint();
}
