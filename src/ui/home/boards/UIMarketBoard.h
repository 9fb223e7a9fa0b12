#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "data/rows/StoreRows.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Countdown.h"
#include "platform/ui/Lists.h"

class BoxInst;
class BuildingInst;
class TaskInst;
class UIPriceItem;

// A box that a market offers.
class UIMarketItem : public Component {
 public:
  void Create(BoxInst& inst);

  RecordPtr<BoxInst> MyInst;

 private:
  void Created() override;
  void UpdateStatus();
  void OnClickBoxItem();
  void OnDlgConfirm(bool confirm);
  void OnBoxInstGetRewardData(int box_inst_id, const ProductStacks& rewards);

  Ref<UIPriceItem> UIPriceItemProduct, UIPriceItemPrice;
  Ref<Sprite> UISpriteFinished;

  std::optional<ProductStack> m_price;

  FIELDS(UIMarketItem, UIPriceItemProduct, UIPriceItemPrice, UISpriteFinished)
  OPERATIONS(UIMarketItem, OnClickBoxItem)
};

// The offer of a market, which is a building or a ship in a port, and the time until it has a new one.
class UIMarketBoard : public UIGameBehavier {
 public:
  void Create(StoreTypeEnum stype, int owner_id);  // the row of the building or the task

  StoreTypeEnum MyType;

 private:
  void Created() override;
  void Start() override;

  float TotalTime() const;
  float RemainTime() const;
  void UpdateStatus();
  void ShowRemainTime(int seconds);
  void UpdateBoxiList();
  void UpdatePrices();
  void Renew(bool use_diamond);
  void OnClickRefresh() { Renew(false); }
  void OnClickRefreshDiamond() { Renew(true); }
  void OnRefreshMarketData(int building_inst_id);

  Template<UIMarketItem> PrefabItem;
  Ref<Grid> ItemRoot;
  Ref<Label> UILabelTitle, UILabelRemainTime, UILabelRemainFreeCount;
  Ref<ProgressBar> UISliderTime;
  Ref<Button> UIBtnRefresh, UIBtnRefreshDiamond;
  Ref<UIPriceItem> UIPriceItemDiamond;
  std::vector<Ref<UIPriceItem>> UIPriceItemList;  // what the tribe has of the currencies

  RecordPtr<BuildingInst> MyBuildingInst;
  RecordPtr<TaskInst> MyTaskInst;
  RowList<UIMarketItem> m_item_list;
  std::vector<int> m_prices;  // those currencies
  Countdown m_countdown;
  TimedCall m_rest;  // of the button for diamonds

  FIELDS(UIMarketBoard, PrefabItem, ItemRoot, UILabelTitle, UILabelRemainTime, UILabelRemainFreeCount, UISliderTime,
         UIBtnRefresh, UIBtnRefreshDiamond, UIPriceItemDiamond, UIPriceItemList)
  OPERATIONS(UIMarketBoard, OnClickRefresh, OnClickRefreshDiamond)
};
