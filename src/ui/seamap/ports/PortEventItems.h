#pragma once

#include "data/ProductStack.h"
#include "model/base/PayWith.h"
#include "model/base/RecordPtr.h"
#include "net/protocol/PendingRequest.h"
#include "platform/ui/Ui.h"

class BoxInst;
class TaskInst;
class UIPriceItem;

// One thing that a port's event offers or asks for (a BoxInst), such as a ship to send out or cargo to deliver.
class UIPortEventItemBase : public Component {
 public:
  static constexpr int KeepPicture = 0;
  // `picture` is the number of the box's new picture, or KeepPicture to leave the picture as it is.
  void Create(TaskInst& task, BoxInst& box, int picture);
  BoxInst* MyInst() const;  // null if the box no longer exists, for example because the port's event is over
  void OfferTrade(std::string_view title_key, std::string_view tips_key);  // asks the player before buying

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
  void ShowGoods(BoxInst& box);
  bool HidesCount(const BoxInst& box, int product_id) const;
  void OnClickStart();
  void OnClickGo();
  void OnClickHelpMe();
  void Go(PayWith pay_with);

  bool ShowCurrent = false;  // shows beside the goods how many the tribe has
  // ProductList shows the goods in the box. RewardList shows what they cost, or what a merchant pays for them.
  std::vector<Ref<UIPriceItem>> RewardList, ProductList;

  int m_box_id = 0;
  // The latest request to start or continue a port's event. All objects of this class share it: while it is pending,
  // none of them sends another one.
  static inline PendingRequest s_pending_step;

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
