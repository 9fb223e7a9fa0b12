#pragma once

#include "model/base/PayWith.h"
#include "model/base/RecordPtr.h"
#include "ui/common/cards/UIHeroItemBase.h"

class AvatarInst;
struct HorseData;

// A horse with the skill that it gives. It is bought and mounted here at once, and the server is told.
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

  const ProductData* m_horse_product_data = nullptr;  // its price

  OPTIONAL_FIELDS(UIHeroHorseItem, UIBtnBuy, UIBtnChange, UILabelSkillName, UILabelSkillInfo, UISpriteSkillIcon,
                  UISpriteCurrent)
  OPERATIONS(UIHeroHorseItem, OnClickBuy, OnClickChange)
};
