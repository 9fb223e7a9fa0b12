#pragma once

#include "data/ProductStack.h"
#include "model/base/RecordPtr.h"
#include "net/protocol/PendingRequest.h"
#include "platform/ui/Ui.h"

class BoxInst;
class TaskInst;
class UIPriceItem;

// One box of a port's event: a ship to send, cargo to deliver or a ware to buy. It shows its goods and their price.
class UIPortEventItemBase : public Component {
 public:
  // An index above 0 becomes the box's own.
  void Create(TaskInst& task, BoxInst& box, int index);
  BoxInst* MyInst() const;  // null once the event has other boxes
  void OfferTrade(std::string_view title_key, std::string_view tips_key);

  Ref<Button> UIBtnIcon;

 protected:
  void Created() override;
  virtual void ShowBox(BoxInst&) {}
  void UpdateStatus();

  Ref<Label> UILabelTime;
  Ref<Button> UIBtnGo, UIBtnHelpMe;
  Ref<Sprite> UISpriteIcon, UISpriteFinished;
  Ref<UIPriceItem> UIPriceItemStart;

  RecordPtr<TaskInst> MyTaskInst;

 private:
  bool HidesCount(const BoxInst& box, int product_id) const;
  void OnClickStart();
  void OnClickGo();
  void OnClickHelpMe();
  void Go(bool use_res);

  bool ShowCurrent = false;                               // beside the goods, how many the tribe has
  std::vector<Ref<UIPriceItem>> RewardList, ProductList;  // the price and the goods

  int m_box_id = 0;
  static inline PendingRequest s_pending_step;  // one box at a time, as each answer changes what the next may do

  FIELDS(UIPortEventItemBase, ShowCurrent)
  OPTIONAL_FIELDS(UIPortEventItemBase, UIBtnIcon, UILabelTime, UIBtnGo, UIBtnHelpMe, UISpriteIcon, UISpriteFinished,
                  UIPriceItemStart, RewardList, ProductList)
  OPERATIONS(UIPortEventItemBase, OnClickStart, OnClickGo, OnClickHelpMe)
};

class UIPortEventItemCarrier : public UIPortEventItemBase {
 public:
  void SetSelected(bool selected) { SetShown(UISpriteSelected, selected); }

 private:
  void Created() override;
  void ShowBox(BoxInst& box) override;

  Ref<Label> UILabelHelpCount, UILabelTips;
  Ref<Sprite> UISpriteHelpMe, UISpriteSelected;

  OPTIONAL_FIELDS(UIPortEventItemCarrier, UILabelHelpCount, UILabelTips, UISpriteHelpMe, UISpriteSelected)
};

class UIPortEventItemDiscover : public UIPortEventItemBase {
 private:
  void ShowBox(BoxInst& box) override;
};

class UIPortEventItemMarket : public UIPortEventItemBase {
 private:
  void ShowBox(BoxInst& box) override;
  void OnClickGoBox();

  Ref<Label> UILabelNotYet;

  OPTIONAL_FIELDS(UIPortEventItemMarket, UILabelNotYet)
  OPERATIONS(UIPortEventItemMarket, OnClickGoBox)
};

class UIPortEventItemTransport : public UIPortEventItemBase {
 private:
  void ShowBox(BoxInst& box) override;

  std::vector<Ref<Sprite>> StarList;

  OPTIONAL_FIELDS(UIPortEventItemTransport, StarList)
};
