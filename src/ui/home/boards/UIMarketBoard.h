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

// One offer of a market: goods that can be bought once.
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

// The offers of a market, and the time until new ones are due. The player can also renew them earlier, a few times a
// day for free and then for diamonds.
class UIMarketBoard : public UIGameBehavier {
 public:
  // owner_id is the row ID of the market, which is a building or a port.
  void Create(StoreTypeEnum stype, int owner_id);

  StoreTypeEnum MyType;

 private:
  void Created() override;
  void Start() override;

  float TotalTime() const;   // the whole waiting time for new offers, in seconds
  float RemainTime() const;  // seconds until new offers are due
  void UpdateStatus();
  void ShowRemainTime(int seconds);
  void UpdateBoxiList();
  std::vector<int> CurrenciesToShow(const std::vector<BoxInst*>& offers) const;
  void UpdatePrices();
  void Renew(bool use_diamond);
  void DisableDiamondButtonBriefly();
  void OnClickRefresh() { Renew(false); }
  void OnClickRefreshDiamond() { Renew(true); }
  void OnRefreshMarketData(int building_inst_id);

  Template<UIMarketItem> PrefabItem;
  Ref<Grid> ItemRoot;
  Ref<Label> UILabelTitle, UILabelRemainTime, UILabelRemainFreeCount;
  Ref<ProgressBar> UISliderTime;
  Ref<Button> UIBtnRefresh, UIBtnRefreshDiamond;
  Ref<UIPriceItem> UIPriceItemDiamond;
  std::vector<Ref<UIPriceItem>> UIPriceItemList;  // show the tribe's stock of each currency in m_currencies

  RecordPtr<BuildingInst> MyBuildingInst;
  RecordPtr<TaskInst> MyTaskInst;
  RowList<UIMarketItem> m_item_list;
  std::vector<int> m_currencies;  // product IDs
  Countdown m_countdown;
  TimedCall m_enable_diamond_button;

  FIELDS(UIMarketBoard, PrefabItem, ItemRoot, UILabelTitle, UILabelRemainTime, UILabelRemainFreeCount, UISliderTime,
         UIBtnRefresh, UIBtnRefreshDiamond, UIPriceItemDiamond, UIPriceItemList)
  OPERATIONS(UIMarketBoard, OnClickRefresh, OnClickRefreshDiamond)
};
