#pragma once

#include "model/base/PayWith.h"
#include "model/base/RecordPtr.h"
#include "ui/common/cards/UIHeroItemBase.h"

class AvatarInst;
struct HorseData;

// Shows a horse and the skill that it gives to its rider. The player can buy the horse, or let the chief ride it.
class UIHeroHorseItem : public UIHeroItemBase {
 public:
  Event<UIHeroHorseItem&> OnUIHeroHorseItemClick;

  void Create(AvatarInst& avatar_inst, const HorseData& horse_data);

  void UpdateStatus() override;
  int UpdateNums() override { return ShowNums(CanBuy()); }
  void UpdateSelection(bool on_select);

  void OnClickIcon() override;
  void OnClickBuy();
  void OnPurchaseBuildConfirm() { DoBuyHorse(PayWith::GoodsAndDiamonds); }
  void OnClickChange();

  bool IsBought() const;
  bool IsMounted() const;
  bool CanBuy() const;

  const HorseData* MyData = nullptr;
  RecordPtr<AvatarInst> MyAvatarInst;
  Ref<Button> UIBtnBuy, UIBtnChange;

 private:
  void Created() override;
  void ShowSkill();
  void DoBuyHorse(PayWith pay_with);

  Ref<Label> UILabelSkillName, UILabelSkillInfo;
  Ref<Sprite> UISpriteSkillIcon, UISpriteCurrent;

  const ProductData* m_horse_product_data = nullptr;  // the product row that contains the horse's price

  OPTIONAL_FIELDS(UIHeroHorseItem, UIBtnBuy, UIBtnChange, UILabelSkillName, UILabelSkillInfo, UISpriteSkillIcon,
                  UISpriteCurrent)
  OPERATIONS(UIHeroHorseItem, OnClickBuy, OnClickChange)
};
