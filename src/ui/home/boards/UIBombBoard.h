#pragma once

#include "app/panels/UIGameBehavier.h"
#include "platform/ui/Countdown.h"

class BuildingGodHall;
class GameBehaviour;
class TribeInst;
class UIPriceItem;

// Offers to break eggs: with a small bomb for money, with a big one for diamonds, and now and then for free.
class UIBombBoard : public UIGameBehavier {
 public:
  static constexpr bool IsAskedFor = true;  // also when it comes back after the eggs
  static inline Event<UIBombBoard&, bool /*opened*/> OnUIBombBoardOpen;

  void Create(GameBehaviour* owner);  // without a god hall, the server alone looks at the price

  Ref<BuildingGodHall> MyOwner;
  bool FreeSmall = false, FreeBig = false;
  Ref<Button> UIBtnSmall, UIBtnSmallGroup, UIBtnBig, UIBtnBigGroup;

 private:
  void Start() override;
  void Destroyed() override;

  void UpdateStatus();
  struct Blow {
    int BombID = 0;
    bool UseBomb = false;  // takes a bomb from the stock instead of its price
    bool OnGroup = false;  // breaks a group of eggs, not one
    int Count = 1;         // of eggs or groups
  };
  void ShowFreeBombs(TribeInst& tribe);
  void ShowPrices(const TribeInst& tribe);
  void CountDown(Countdown& countdown, const Ref<Label>& label, int bomb_id, bool is_coming);
  void BreakEggs(const Blow& blow);
  void BreakGroups(int count);

  void OnClickSmallBomb();
  void OnClickSmallBombEx();
  void OnClickBigBomb();
  void OnClickBigBombEx() { BreakGroups(1); }
  void OnClickBigBombEx100() { BreakGroups(10); }
  void OnClickBigBombEx1000() { BreakGroups(100); }

  Ref<Label> UILabelFreeTimeSmall, UILabelFreeTimeBig, UILabelFreeSmallTips, UILabelFreeBigTips;
  // "Ex" is a group of ten eggs.
  Ref<UIPriceItem> UIPriceItemSmallBombReward, UIPriceItemSmallBombRewardEx, UIPriceItemBigBombReward,
      UIPriceItemBigBombRewardEx;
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
