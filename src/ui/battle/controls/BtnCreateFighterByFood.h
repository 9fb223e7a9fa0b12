#pragma once

#include <vector>

#include "model/avatars/AvatarInst.h"
#include "ui/battle/controls/BtnCreateIcon.h"

class BattleManager;

// The card of a warrior or a boss in a battle. A tap sends him into the field. Warriors cost some of the hero's food.
class BtnCreateFighterByFood : public BtnCreateIcon {
 public:
  // Raised in every frame while the card is in its slot, for the flame (HuoYan) below usable cards.
  Event<BtnCreateFighterByFood&, bool /*enabled*/> OnBtnEnabledForHuoYan;

  RecordPtr<AvatarInst> MyInst;
  int MyPosition = 0;  // slot of the card; -1 for a boss

  void Create(AvatarInst* inst, int slot);
  void SlideIn(const Vec3& from, const Vec3& to);
  void UpdateReady();
  bool IsBoss() const;
  bool DoAction() override;

 private:
  void Step(float seconds) override;
  void ShowTips() override;
  bool ShowsReadyEffect() const override;
  bool SendOut(BattleManager& battle);
  void FinishAction();

  int m_cost = 0;
  SoundClip m_click_audio;
  bool m_pos_move_done = true;
  bool m_is_used_up = false;  // the card cannot be used again, and is about to disappear

  Ref<TweenPosition> TweenPositionCreate;
  std::vector<Ref<Tween>> UITweenerUseList;
  Ref<Label> UILabelCost;
  Ref<Sprite> UISpriteCatalog;
  std::vector<Ref<Sprite>> StarList, UISpriteNumList;

  FIELDS(BtnCreateFighterByFood, UILabelCost)
  OPTIONAL_FIELDS(BtnCreateFighterByFood, TweenPositionCreate, UITweenerUseList, UISpriteCatalog, StarList,
                  UISpriteNumList)
};
