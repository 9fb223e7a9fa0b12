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

// What stands around the figure: the items with which a warrior evolves, or the meals of a boss.

void UIWarriorUpgrade::ListenToItems() {
  Listen(AvatarInfo::OnAvatarUseProductInSlot, &UIWarriorUpgrade::OnAvatarUseProductInSlot);
  Listen(AvatarInfo::OnAvatarInstEvolution, &UIWarriorUpgrade::OnAvatarInstEvolution);
  Listen(BuildingMessages::OnMakeNewItemData, &UIWarriorUpgrade::UpdateStatus);
  Listen(UIWarriorFeedInfo::OnUIWarriorFeedInfoOpened, &UIWarriorUpgrade::UpdateStatus);  // it closes after a meal
}

void UIWarriorUpgrade::UpdateItemSection() {
  const auto recruited_as = [this](AvatarType type) -> AvatarInst* {
    return !IsTempInst() && m_avatar_inst->Type == type ? m_avatar_inst : nullptr;
  };
  SetShown(EvoItemRoot, recruited_as(AvatarType::Warrior) != nullptr);
  SetShown(FeedItemRoot, recruited_as(AvatarType::Boss) != nullptr);
  UIWarriorItemSlot::FillSlots(EvoItemList, recruited_as(AvatarType::Warrior));
  UIWarriorItemSlot::FillSlots(FeedItemList, recruited_as(AvatarType::Boss));
  UpdateEvoButtonStatus();
}

void UIWarriorUpgrade::UpdateEvoButtonStatus() {
  const bool evolves = !IsTempInst() && m_avatar_inst->Type == AvatarType::Warrior;
  const RoleEvolutionData* next = evolves ? m_avatar_inst->NextEvolutionData() : nullptr;
  const bool is_ready = next && m_avatar_inst->CanEvolution(true, false);
  const bool can_fill = next && !is_ready && m_avatar_inst->CanUseItem();
  SetText(UILabelEvoTips, Texts::Get("NotEnoughItemToEvolution"));
  SetShown(UILabelEvoTips, next && !is_ready && !can_fill);
  SetShown(UIBtnQuickEquip, can_fill);
  SetShown(UIBtnEvolution, is_ready);
  SetShown(UIPriceItemEvoWater, is_ready);
  if (is_ready && UIPriceItemEvoWater) UIPriceItemEvoWater->CreateCost({CommonManager::MoneyProductID, next->Money});
}

void UIWarriorUpgrade::OnClickQuickEquip() {
  if (!m_avatar_inst || !CanSend()) return;
  if (m_avatar_inst->UseProductInSlot(AvatarInst::AllSlots, 0) == 0) return TellGradeOfItems();
  AvatarMessages::SubmitUseWarriorItem(m_avatar_inst->ID, AvatarInst::AllSlots, false, 0);
}

// There are items for him, and he is too young for them.
void UIWarriorUpgrade::TellGradeOfItems() const {
  for (const Ref<UIWarriorItemSlot>& slot : EvoItemList) {
    if (!slot || !slot->ValidUse || m_avatar_inst->Grade >= slot->MyData->AvatarGrade) continue;
    return Warn("NeedBuildinGrade", EscapeMarkup(m_avatar_inst->Name), slot->MyData->AvatarGrade);
  }
}

void UIWarriorUpgrade::OnAvatarUseProductInSlot(AvatarInst& avatar, int slot, int) {
  constexpr float LineHeight = 30;
  if (!IsShown(&avatar)) return;
  UpdateStatus();
  const ProductData* item = ProductStack{avatar.GetProductCountByIndex(slot)}.MyData();
  if (!item || !FlyingEvoTargetRoot) return;
  const float bonuses[] = {item->HP, item->AttPhysx, item->AttMagic, item->DefPhysx, item->DefMagic};
  Vec3 place;
  for (std::size_t i = 0; i < std::size(bonuses); ++i) {
    if (!(bonuses[i] > 0)) continue;
    Common::CreateFloatUpText(FlyingEvoTargetRoot.Get(), place, Texts::Get(Cards::FightingAttribs[i].Name()),
                              std::ceil(bonuses[i]));
    place.y += LineHeight;
  }
}

void UIWarriorUpgrade::OnClickAvatarEvolution() {
  constexpr int EvoWaterProductID = 52;  // another name of money
  if (!m_avatar_inst || !m_avatar_inst->NextEvolutionData()) return;
  if (!m_avatar_inst->CanEvolution(false, true)) return Warn("NotEnoughProduct", Cards::ProductName(EvoWaterProductID));
  if (!m_avatar_inst->CanEvolution(true, true)) return Warn("NotEnoughItemToEvolution");
  AvatarMessages::SubmitAvatarInstStartEvolution(m_avatar_inst->ID, PayWith::Goods);
}

void UIWarriorUpgrade::OnAvatarInstEvolution(AvatarInst& avatar) {
  constexpr float SecondsOfCheer = 3;
  if (!IsShown(&avatar)) return;
  ShowFlyingItemsEffect();
  if (AvatarRoot) AvatarRoot->UpdateMesh();
  Celebrate();
  Avatar* figure = AvatarRoot ? AvatarRoot->MyAvatar() : nullptr;
  if (figure) figure->PlayAndTalk(true, Texts::Get("WarriorEvoFinishWords"), SecondsOfCheer, nullptr);
}

// To be called while the slots still show what was used up.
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
