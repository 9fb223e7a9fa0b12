#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/WarriorOpeners.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "model/base/CommonManager.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "scene/avatars/Avatar.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/avatars/warriors/UIWarriorFeedInfo.h"
#include "ui/avatars/warriors/UIWarriorUpgrade.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/common/cards/UIWarriorItemSlot.h"

// The part of UIWarriorUpgrade for a warrior's item slots and for feeding bosses.

void UIWarriorUpgrade::ListenToItems() {
  Listen(AvatarInfo::OnAvatarUseProductInSlot, &UIWarriorUpgrade::OnAvatarUseProductInSlot);
  Listen(AvatarInfo::OnAvatarInstEvolution, &UIWarriorUpgrade::OnAvatarInstEvolution);
  Listen(BuildingMessages::OnMakeNewItemData, &UIWarriorUpgrade::UpdateStatus);
  // Also raised when the panel for feeding closes, after which the boss may have more power.
  Listen(UIWarriorFeedInfo::OnUIWarriorFeedInfoOpened, &UIWarriorUpgrade::UpdateStatus);
}

// Shows the item slots for a warrior or for a boss. An avatar that is not recruited yet has no slots.
void UIWarriorUpgrade::UpdateItemSection() {
  AvatarInst* recruited = IsTempInst() ? nullptr : static_cast<AvatarInst*>(m_avatar_inst);
  AvatarInst* warrior = recruited && recruited->Type == AvatarType::Warrior ? recruited : nullptr;
  AvatarInst* boss = recruited && recruited->Type == AvatarType::Boss ? recruited : nullptr;
  SetShown(EvoItemRoot, warrior != nullptr);
  SetShown(FeedItemRoot, boss != nullptr);
  UIWarriorItemSlot::FillSlots(EvoItemList, warrior);
  UIWarriorItemSlot::FillSlots(FeedItemList, boss);
  UpdateEvoButtonStatus();
}

// Shows a button that lets the warrior evolve, a button that puts items into his slots, or a text that items are
// missing.
void UIWarriorUpgrade::UpdateEvoButtonStatus() {
  const bool is_recruited = !IsTempInst();
  const bool evolves = is_recruited && m_avatar_inst->Type == AvatarType::Warrior;
  const RoleEvolutionData* next = evolves ? m_avatar_inst->NextEvolutionData() : nullptr;
  const bool has_all_items = next && m_avatar_inst->CanEvolution(/*check_items=*/true, /*check_money=*/false);
  const bool has_item_in_stock = next && !has_all_items && m_avatar_inst->CanUseItem();
  SetText(UILabelEvoTips, Texts::Get("NotEnoughItemToEvolution"));
  SetShown(UILabelEvoTips, next && !has_all_items && !has_item_in_stock);
  SetShown(UIBtnQuickEquip, has_item_in_stock);
  SetShown(UIBtnEvolution, has_all_items);
  SetShown(UIPriceItemEvoWater, has_all_items);
  if (has_all_items && UIPriceItemEvoWater)
    UIPriceItemEvoWater->CreateCost({CommonManager::MoneyProductID, next->Money});  // an evolution costs money
}

// Puts the items that the warrior needs into his slots, as far as the tribe has them and his grade is high enough.
void UIWarriorUpgrade::OnClickQuickEquip() {
  if (!m_avatar_inst || !CanSend()) return;
  const int filled_slots = m_avatar_inst->UseProductInSlot(AvatarInst::AllSlots, 0);
  if (filled_slots == 0) return WarnOfTooLowGrade();
  AvatarMessages::SubmitUseWarriorItem(m_avatar_inst->ID, AvatarInst::AllSlots, /*remove=*/false, /*product_id=*/0);
}

// Warns about the first item that is in stock but needs a higher grade than the warrior has.
void UIWarriorUpgrade::WarnOfTooLowGrade() const {
  for (const Ref<UIWarriorItemSlot>& slot : EvoItemList) {
    if (!slot || !slot->ValidUse || m_avatar_inst->Grade >= slot->MyData->AvatarGrade) continue;
    return Warn("NeedBuildinGrade", EscapeMarkup(m_avatar_inst->Name), slot->MyData->AvatarGrade);
  }
}

// Called when the player has put items into an avatar's slots.
void UIWarriorUpgrade::OnAvatarUseProductInSlot(AvatarInst& avatar, int slot, int) {
  if (!ShowsAvatar(&avatar)) return;
  UpdateStatus();
  // Despite its name, GetProductCountByIndex returns the ID of the item in the slot.
  const int item_id = avatar.GetProductCountByIndex(slot);
  const ProductData* item = ProductStack{item_id}.MyData();
  if (item && FlyingEvoTargetRoot) FloatUpBonuses(*item);
}

// Shows a text such as "HP +20" for each attribute that the item raises, one above the other.
void UIWarriorUpgrade::FloatUpBonuses(const ProductData& item) {
  constexpr float LineHeight = 30;
  const float bonuses[] = {item.HP, item.AttPhysx, item.AttMagic, item.DefPhysx, item.DefMagic};
  Vec3 place;
  for (std::size_t i = 0; i < std::size(bonuses); ++i) {
    const bool is_raised = bonuses[i] > 0;
    if (!is_raised) continue;
    const AttribType attrib = Cards::FightingAttribs[i];  // has the attributes in the same order as `bonuses`
    Common::CreateFloatUpText(FlyingEvoTargetRoot.Get(), place, Texts::Get(attrib.Name()), std::ceil(bonuses[i]));
    place.y += LineHeight;
  }
}

// Starts the evolution, or warns that money or items are missing.
void UIWarriorUpgrade::OnClickAvatarEvolution() {
  constexpr int CoinsProductID = 52;
  if (!m_avatar_inst || !m_avatar_inst->NextEvolutionData()) return;
  const bool has_money = m_avatar_inst->CanEvolution(/*check_items=*/false, /*check_money=*/true);
  if (!has_money) return Warn("NotEnoughProduct", Cards::ProductName(CoinsProductID));
  const bool has_money_and_items = m_avatar_inst->CanEvolution(/*check_items=*/true, /*check_money=*/true);
  if (!has_money_and_items) return Warn("NotEnoughItemToEvolution");
  AvatarMessages::SubmitAvatarInstStartEvolution(m_avatar_inst->ID, PayWith::Goods);
}

// Called when an avatar has evolved. If this panel shows it, the items that the evolution has used fly to its figure.
// The figure cheers and says a few words.
void UIWarriorUpgrade::OnAvatarInstEvolution(AvatarInst& avatar) {
  constexpr float SecondsOfCheer = 3;
  if (!ShowsAvatar(&avatar)) return;
  ShowFlyingItemsEffect();
  if (AvatarRoot) AvatarRoot->UpdateMesh();
  UpdateWithEffect();
  Avatar* figure = AvatarRoot ? AvatarRoot->MyAvatar() : nullptr;
  if (figure)
    figure->PlayAndTalk(/*cheer=*/true, Texts::Get("WarriorEvoFinishWords"), SecondsOfCheer, /*last_place=*/nullptr);
}

// Lets the used items fly from their slots to the warrior. Call this before UpdateStatus, which replaces the items in
// the slots.
void UIWarriorUpgrade::ShowFlyingItemsEffect() {
  if (!FlyingEvoTargetRoot) return;
  for (const Ref<UIWarriorItemSlot>& slot : EvoItemList) {
    EffectBase* item = slot->MyData ? EffectManager::CreateEffect(PrefabEffectFlyingItem, EvoItemRoot.Get()) : nullptr;
    if (!item) continue;
    item->Create(slot->MyData->Icon);
    item->Fly(slot->Object().WorldPosition(), FlyingEvoTargetRoot->WorldPosition(), item->Duration);
  }
}

void UIWarriorUpgrade::OnClickAvatarFeed() {
  if (!m_avatar_inst || m_avatar_inst->Type != AvatarType::Boss) return Warn("PowerFull");
  m_feed_info = UIManager::ShowUIWarriorFeedInfo(*m_avatar_inst);
}
