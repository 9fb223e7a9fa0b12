/*
 * Draws one horse and carries out the player's taps on it. Create stores the rider, the horse and
 * its product row, and UpdateStatus then redraws everything from them and from the player's tribe.
 * Buying and riding follow the same path: the model is changed first, and the message to the
 * server is submitted only if that change succeeds. Created ties UpdateStatus to the horse events
 * of tribes and avatars, so the state is worked out afresh when one fires.
 */
#include "ui/avatars/heroes/UIHeroHorseItem.h"

#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UINums.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/EquipRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/SkillRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "scene/effects/EffectBase.h"
#include "ui/common/cards/UIAvatarAttribItem.h"

COMPONENT(UIHeroHorseItem)

void UIHeroHorseItem::Created() {
  UIHeroItemBase::Created();
  // The handlers do not look at which horse an event concerns. A change of horse affects two rows,
  // the one left and the one now ridden, so each row redraws itself.
  Listen(TribeInst::OnTribeInstAddHorse, &UIHeroHorseItem::UpdateStatus);
  Listen(AvatarInfo::OnAvatarInstChangeHorse, &UIHeroHorseItem::UpdateStatus);
}

// Keeps only the address of horse_data, so the row must outlive this widget. UpdateStatus comes
// last because it reads all three fields.
void UIHeroHorseItem::Create(AvatarInst& avatar_inst, const HorseData& horse_data) {
  MyAvatarInst = &avatar_inst;
  MyData = &horse_data;
  m_horse_product_data = DataBank().GetProductData(horse_data.ID);
  UpdateStatus();
}

bool UIHeroHorseItem::IsMounted() const { return MyData && MyAvatarInst->HorseInstID == MyData->ID; }

bool UIHeroHorseItem::IsBought() const {
  const TribeInst* tribe = AccountInfo::MyTribe();
  return MyData && tribe && tribe->ExistsHorse(MyData->ID);
}

bool UIHeroHorseItem::CanBuy() const {
  const TribeInst* tribe = AccountInfo::MyTribe();
  return tribe && m_horse_product_data && !IsBought() && tribe->ValidStorage(m_horse_product_data->StorageInstList());
}

// Shows the horse in one of three states: ridden by the chief (grey), owned (in full colour), or for sale (a dark
// silhouette with a price).
void UIHeroHorseItem::UpdateStatus() {
  // The listeners from Created can call this before Create has set a horse.
  if (!MyData) return;
  SetText(UILabelName, MyData->Name);
  SetText(UILabelInfo, MyData->Info);
  ShowIcon(MyData->Icon);
  ShowSkill();

  // IsMounted asks the avatar, IsBought the player's tribe. A horse that is ridden but not owned
  // is therefore not for sale, and shows neither button.
  const bool is_for_sale = !IsMounted() && !IsBought();
  Color tint = Palette::White;
  if (IsMounted()) tint = Palette::Grey;
  if (is_for_sale) tint = Palette::Night;
  SetColor(UISpriteIcon, tint);
  if (UISpriteIcon) UISpriteIcon->SetSilhouette(is_for_sale);
  if (UIBtnIcon) UIBtnIcon->SetColor(tint);
  SetShown(UIBtnBuy, is_for_sale);
  SetShown(UIBtnChange, IsBought() && !IsMounted());
  SetShown(UISpriteCurrent, IsMounted());
  // StorageInstList contains the goods that the horse costs. With an empty list, no price is shown.
  CreateUpgradePriceList(
      is_for_sale && m_horse_product_data ? m_horse_product_data->StorageInstList() : ProductStacks(),
      CostText::WithStock);
  UpdateNums();
}

// Describes the skill that the horse gives to its rider, if any.
void UIHeroHorseItem::ShowSkill() {
  // A SkillID of 0 or below means no skill. An ID without a row in the tables hides the skill in
  // the same way.
  const SkillData* skill = MyData->SkillID > 0 ? DataBank().GetSkillData(MyData->SkillID) : nullptr;
  SetShown(UILabelSkillName, skill != nullptr);
  SetShown(UILabelSkillInfo, skill != nullptr);
  SetShown(UISpriteSkillIcon, skill != nullptr);
  if (!skill) return;
  SetText(UILabelSkillName, skill->Name);
  SetText(UILabelSkillInfo, skill->GetInfo(MyAvatarInst->GetSkillGrade(skill->ID)));
  SetSprite(UISpriteSkillIcon, skill->Icon);
}

void UIHeroHorseItem::UpdateSelection(bool on_select) {
  IsSelected = on_select;
  if (UISpriteSelect) UISpriteSelect->SetOn(on_select);
}

void UIHeroHorseItem::OnClickIcon() {
  UIHeroItemBase::OnClickIcon();
  OnUIHeroHorseItemClick(*this);
}

void UIHeroHorseItem::OnClickBuy() {
  if (!m_horse_product_data || IsBought()) return;
  if (!CanBuy()) return Warn("NotEnoughProduct", Texts::Get("Star"));
  DoBuyHorse(PayWith::Goods);
}

// Buys the horse, and informs the server.
void UIHeroHorseItem::DoBuyHorse(PayWith pay_with) {
  TribeInst* tribe = AccountInfo::MyTribe();
  // BuyHorse must stay last in this chain: if CanSend fails, the tribe is left unchanged.
  if (!tribe || !MyData || !CanSend() || !tribe->BuyHorse(MyData->ID, pay_with)) return;
  AvatarMessages::SubmitBuyHorseByTH(tribe->ID, MyData->ID, pay_with).OnConfirmed([] {
    CommonNetwork::BeginWarning(Texts::Get("BuyNewHorse"), Palette::White);
  });
}

void UIHeroHorseItem::OnClickChange() {
  if (!MyData || !CanSend() || !MyAvatarInst->ChangeHorse(MyData->ID)) return;
  // The callback captures nothing, so it does not need this widget to exist when the confirmation
  // arrives.
  AvatarMessages::SubmitSetCurHorse(MyAvatarInst->ID, MyData->ID).OnConfirmed([] {
    CommonNetwork::BeginWarning(Texts::Get("ChangeHorseFinish"), Palette::White);
  });
}
