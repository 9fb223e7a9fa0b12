#pragma once

#include "ui/seamap/ports/UIPortEventInfoBase.h"

class UIPortEventItemCarrier;

// One of several ships is sent to search for treasure.
class UIPortEventInfoDiscover : public UIPortEventInfoBase {
 private:
  void ShowState(TaskState state) override;
  void OnEventStarted() override;
};

// A merchant's ship comes in, and pays for each box of cargo before it leaves.
class UIPortEventInfoCarrier : public UIPortEventInfoBase {
 private:
  void Created() override;
  void ShowState(TaskState state) override;
  void OnEventAchieved() override { OnClickFinishWithoutDiamond(); }
  void OnClickBoxItem(UIPortEventItemBase& item) override;
  void OnClickAchieveWithoutDiamond() override;
  void FillSlots(std::size_t every);
  static void ShowPayment(UIPortEventItemCarrier& slot, const ProductStacks& payment);

  std::vector<Ref<UIPortEventItemCarrier>> BoxItemList;
  Ref<Label> UILabelSelectTips, UILabelWaitTips;
  Ref<SceneObject> EventGroup;
  Ref<SceneObject> ShipView;  // until a box is chosen
  Ref<Sprite> UISpriteIdle;   // in its place, where no ship calls

  FIELDS(UIPortEventInfoCarrier, BoxItemList, UILabelSelectTips)
  OPTIONAL_FIELDS(UIPortEventInfoCarrier, EventGroup, UISpriteIdle, UILabelWaitTips, ShipView)
};

// A load of gold is chosen, and brought through the pirates.
class UIPortEventInfoTransport : public UIPortEventInfoBase {
 private:
  void ShowState(TaskState state) override;
  void OnEventStarted() override { OnClickGotoBoat(); }
  void OnClickGotoBoat();

  Ref<Button> UIBtnGotoBoat;
  Ref<Label> UILabelPoint, UILabelProcess;
  Ref<ProgressBar> UISliderProcess;
  Ref<SceneObject> VoyageGroup;

  FIELDS(UIPortEventInfoTransport, UIBtnGotoBoat, UILabelPoint, UILabelProcess, UISliderProcess, VoyageGroup)
  OPERATIONS(UIPortEventInfoTransport, OnClickGotoBoat)
};

// Traders come in, and sell their wares before they leave.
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

// The levels of an island are fought in a round, for its throne.
class UIPortEventInfoExplorer : public UIPortEventInfoBase {
 private:
  void Created() override;
  void ShowState(TaskState state) override;
  void OnEventStarted() override { OnClickContinue(); }
  void OnClickFinishWithoutDiamond() override;
  void OnClickContinue();
  void ShowThrone();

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
