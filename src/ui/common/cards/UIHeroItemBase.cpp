/*
 * Fills the price lists, icon and badge of an item in the user interface, and plays its upgrade
 * effects. Created prepares the widgets and has UpdateStatus run again after replies. The other
 * functions work on request and mostly tolerate widgets that are not set.
 */
#include "ui/common/cards/UIHeroItemBase.h"

#include "app/Common.h"
#include "app/widgets/UINums.h"
#include "app/widgets/UIPriceItem.h"
#include "platform/ui/Lists.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIAvatarAttribItem.h"

COMPONENT(UIHeroItemBase)

namespace {

void ShowCosts(const std::vector<Ref<UIPriceItem>>& chips, const ProductStacks& products, CostText text) {
  FillWidgets(chips, products, [&](UIPriceItem& chip, const ProductStack& cost) { chip.CreateCost(cost, text); });
}

}  // namespace

void UIHeroItemBase::Created() {
  if (UIBtnBG) m_org_bg_name = UIBtnBG->NormalSprite();
  // If both widgets are set, this name replaces the one taken from UIBtnBG.
  if (UISpriteBG) m_org_bg_name = UISpriteBG->SpriteName();
  // Keeps the animation still until CelebrateUpgrade restarts it.
  if (TweenScaleGrade) TweenScaleGrade->Stop();
  Cards::RefreshAfterReplies(*this, [this] { UpdateStatus(); });
}

void UIHeroItemBase::CreateUpgradePriceList(const ProductStacks& products, CostText text) {
  ShowCosts(UpgradePriceList, products, text);
}

void UIHeroItemBase::CreateEvoPriceList(const ProductStacks& products) {
  ShowCosts(EvoPriceList, products, CostText::WithStock);
}

void UIHeroItemBase::ShowIcon(const std::string& name) {
  // If there is a button, UISpriteIcon is left unchanged.
  if (UIBtnIcon) return UIBtnIcon->SetNormalSprite(name);
  SetSprite(UISpriteIcon, name);
}

// Returns 1 if can_be_improved is true, otherwise 0, even if there is no badge to update.
int UIHeroItemBase::ShowNums(bool can_be_improved) {
  if (UINumsIcon) UINumsIcon->UpdateNums(can_be_improved);
  return can_be_improved;
}

void UIHeroItemBase::OnClickIcon() { Common::PlaySound(AudioClipClick); }

void UIHeroItemBase::PlayEffect(const std::string& icon_name) {
  // The atlas name comes from UISpriteIcon, so an item that has only UIBtnIcon gets no effect.
  if (!UISpriteIcon || !Object().IsShown()) return;
  EffectBase* effect = EffectManager::CreateEffect(PrefabEffectIcon, &UISpriteIcon->Object());
  if (effect) effect->Create(UISpriteIcon->AtlasName() + "/" + icon_name);
}

// On a hidden item PlayEffect returns early, but the sound is still played.
void UIHeroItemBase::CelebrateUpgrade(const std::string& icon_name) {
  if (TweenScaleGrade) TweenScaleGrade->Restart();
  PlayEffect(icon_name);
  Common::PlaySound(AudioClipUpgrade);
}
