#pragma once

#include <vector>

#include "model/avatars/AvatarInst.h"
#include "ui/battle/controls/BtnCreateIcon.h"

class BattleManager;

// The card of a warrior: a tap sends him into the field, for the hero's food. A boss comes once, for power of his own.
class BtnCreateFighterByFood : public BtnCreateIcon {
 public:
  // In each frame from its arrival in its slot on.
  Event<BtnCreateFighterByFood&, bool /*enabled*/> OnBtnEnabledForHuoYan;

  RecordPtr<AvatarInst> MyInst;
  int MyPosition = 0;  // its slot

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
  bool m_is_spent = false;  // a card that is on its way out cannot be played again

  Ref<TweenPosition> TweenPositionCreate;
  std::vector<Ref<Tween>> UITweenerUseList;
  Ref<Label> UILabelCost;
  Ref<Sprite> UISpriteCatalog;
  std::vector<Ref<Sprite>> StarList, UISpriteNumList;

  FIELDS(BtnCreateFighterByFood, UILabelCost)
  OPTIONAL_FIELDS(BtnCreateFighterByFood, TweenPositionCreate, UITweenerUseList, UISpriteCatalog, StarList,
                  UISpriteNumList)
};
