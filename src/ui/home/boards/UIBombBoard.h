#pragma once

#include "app/panels/UIGameBehavier.h"
#include "platform/ui/Countdown.h"
#include "world/scenery/EggBreak.h"

class BuildingGodHall;
class GameBehaviour;
class TribeInst;
class UIPriceItem;

// Here the player breaks eggs with bombs, and wins what is inside. Small bombs cost money, and big ones cost diamonds.
// Some bombs are free.
class UIBombBoard : public UIGameBehavier {
 public:
  // Panels that open by themselves ignore the first taps. This panel counts as opened by the player.
  static constexpr bool IsAskedFor = true;
  static inline Event<UIBombBoard&, bool /*opened*/> OnUIBombBoardOpen;

  void Create(GameBehaviour* owner);  // `owner` is the village's god hall, or null if there is none

  Ref<BuildingGodHall> MyOwner;
  bool FreeSmall = false, FreeBig = false;
  Ref<Button> UIBtnSmall, UIBtnSmallGroup, UIBtnBig, UIBtnBigGroup;

 private:
  void Start() override;
  void Destroyed() override;

  void UpdateStatus();
  void ShowFreeSmallBombs(TribeInst& tribe);
  void ShowFreeBigBombs(const TribeInst& tribe);
  void ShowPrices(const TribeInst& tribe);
  void ShowTimeToFreeBomb(Countdown& countdown, const Ref<Label>& label, int bomb_id, bool is_free_later);
  void BreakEggs(const EggBreak::Order& eggs);
  void BreakGroups(int groups);

  void OnClickSmallBomb();
  void OnClickSmallBombEx();
  void OnClickBigBomb();
  void OnClickBigBombEx() { BreakGroups(1); }
  void OnClickBigBombEx100() { BreakGroups(10); }
  void OnClickBigBombEx1000() { BreakGroups(100); }

  Ref<Label> UILabelFreeTimeSmall, UILabelFreeTimeBig, UILabelFreeSmallTips, UILabelFreeBigTips;
  // The guaranteed rewards for breaking one egg or, with "Ex" in the name, ten eggs
  Ref<UIPriceItem> UIPriceItemSmallBombReward, UIPriceItemSmallBombRewardEx, UIPriceItemBigBombReward,
      UIPriceItemBigBombRewardEx;
  // The prices for breaking one egg, ten eggs ("Ex"), 100 eggs ("Ex100") or 1000 eggs ("Ex1000")
  Ref<UIPriceItem> UIPriceItemSmallBomb, UIPriceItemSmallBombEx, UIPriceItemBigBomb, UIPriceItemBigBombEx,
      UIPriceItemBigBombEx100, UIPriceItemBigBombEx1000;

  Countdown m_small_countdown, m_big_countdown;

  FIELDS(UIBombBoard, UIBtnSmall, UIBtnSmallGroup, UIBtnBig, UIBtnBigGroup, UILabelFreeTimeSmall, UILabelFreeTimeBig,
         UILabelFreeSmallTips, UILabelFreeBigTips, UIPriceItemSmallBombReward, UIPriceItemSmallBombRewardEx,
         UIPriceItemBigBombReward, UIPriceItemBigBombRewardEx, UIPriceItemSmallBomb, UIPriceItemSmallBombEx,
         UIPriceItemBigBomb, UIPriceItemBigBombEx, UIPriceItemBigBombEx100, UIPriceItemBigBombEx1000)
  OPERATIONS(UIBombBoard, OnClickSmallBomb, OnClickSmallBombEx, OnClickBigBomb, OnClickBigBombEx, OnClickBigBombEx100,
             OnClickBigBombEx1000)
};
