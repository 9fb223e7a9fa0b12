#pragma once

#include "ui/seamap/ports/UIPortEventInfoBase.h"

class UIPortEventItemCarrier;
struct ThroneStatus;

// The panel in which the player sends out one of several ships to search for treasure.
class UIPortEventInfoDiscover : public UIPortEventInfoBase {
 private:
  void ShowState(TaskState state) override;
  void OnEventStarted() override;
};

// The panel for a merchant's ship that comes to the port. The merchant pays for each box of cargo that the player
// delivers before the ship leaves.
class UIPortEventInfoCarrier : public UIPortEventInfoBase {
 private:
  void Created() override;
  void ShowState(TaskState state) override;
  void OnEventAchieved() override { OnClickFinishWithoutDiamond(); }
  void OnClickBoxItem(UIPortEventItemBase& item) override;
  void OnClickAchieveWithoutDiamond() override;
  void FillSlots(TaskState state);
  static void ShowPayment(UIPortEventItemCarrier& slot, const ProductStacks& payment);

  std::vector<Ref<UIPortEventItemCarrier>> BoxItemList;
  Ref<Label> UILabelSelectTips, UILabelWaitTips;
  Ref<SceneObject> EventGroup;
  Ref<SceneObject> ShipView;  // shown until the player selects a box
  Ref<Sprite> UISpriteIdle;   // the picture of a port or an island that has no event

  FIELDS(UIPortEventInfoCarrier, BoxItemList, UILabelSelectTips)
  OPTIONAL_FIELDS(UIPortEventInfoCarrier, EventGroup, UISpriteIdle, UILabelWaitTips, ShipView)
};

// The panel in which the player chooses a load of gold. A boat then carries it past treasure and pirates.
class UIPortEventInfoTransport : public UIPortEventInfoBase {
 private:
  void ShowState(TaskState state) override;
  void OnEventStarted() override { OnClickGotoBoat(); }
  void OnClickGotoBoat();
  std::vector<BoxInst*> LoadsToChooseFrom() const;
  void ShowVoyage();

  Ref<Button> UIBtnGotoBoat;
  Ref<Label> UILabelPoint, UILabelProcess;
  Ref<ProgressBar> UISliderProcess;
  Ref<SceneObject> VoyageGroup;

  FIELDS(UIPortEventInfoTransport, UIBtnGotoBoat, UILabelPoint, UILabelProcess, UISliderProcess, VoyageGroup)
  OPERATIONS(UIPortEventInfoTransport, OnClickGotoBoat)
};

// The panel for traders who come to the port, and sell their goods until they leave.
class UIPortEventInfoMarket : public UIPortEventInfoBase {
 private:
  void Created() override;
  void ShowState(TaskState state) override;
  void OnEventAchieved() override { OnClickFinishWithoutDiamond(); }
  void OnClickBoxItem(UIPortEventItemBase& item) override;
  void ShowStock();

  Ref<UIPriceItem> UIPriceTaoJin;

  OPTIONAL_FIELDS(UIPortEventInfoMarket, UIPriceTaoJin)
};

// The panel for an exploration, in which the player wins the levels of an island one by one, and then its throne.
class UIPortEventInfoExplorer : public UIPortEventInfoBase {
 private:
  void Created() override;
  void ShowState(TaskState state) override;
  void OnEventStarted() override { OnClickContinue(); }
  void OnClickFinishWithoutDiamond() override;
  void OnClickContinue();
  void ShowLevelsWon();
  void ShowThrone();
  void ShowThroneRewards(const ThroneStatus& throne);

  Ref<ProgressBar> UISliderProcess;
  Ref<Button> UIBtnContinue;
  Ref<Label> UILabelProcess, UILabelCurRewardTitle, UILabelNormalRewardTitle, UILabelThroneName, UILableThroneTime,
      UILableNextGatherTime, UILabelThroneTimeTitle;
  Ref<Sprite> UISpriteThroneIcon;
  Ref<Label> UILabelNoThrone;
  std::vector<Ref<UIPriceItem>> NormalRewardList;

  FIELDS(UIPortEventInfoExplorer, UISliderProcess, UIBtnContinue, UILabelProcess, UILabelCurRewardTitle,
         UILabelNormalRewardTitle, UILabelThroneName, UILableThroneTime, UILableNextGatherTime, UILabelThroneTimeTitle,
         UISpriteThroneIcon, NormalRewardList)
  OPTIONAL_FIELDS(UIPortEventInfoExplorer, UILabelNoThrone)
  OPERATIONS(UIPortEventInfoExplorer, OnClickContinue)
};
