#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "model/tasks/BoxInst.h"
#include "ui/common/UIPromotionBtn.h"

class UIPriceItem;

// Shows a friend's request for help. The friend wants somebody to fill a merchant's box with goods, or to win a battle
// for him.
class UIHelpMeItem : public Component {
 public:
  void Create(BoxInst& box_inst);
  void UpdateStatus();

  RecordPtr<BoxInst> MyInst;

 private:
  void Created() override;
  void OnClickDoTrade();

  Ref<Button> UIBtnDoTrade, UIBtnGoBattle;
  Ref<Label> UILabelName;
  Ref<Sprite> UISpriteIcon, UISpriteFinished;
  std::vector<Ref<UIPriceItem>> ProductList, RewardList;

  FIELDS(UIHelpMeItem, UIBtnDoTrade, UIBtnGoBattle, UILabelName, UISpriteIcon, UISpriteFinished, ProductList,
         RewardList)
  OPERATIONS(UIHelpMeItem, OnClickDoTrade)
};

// The panel for one request for help. It is always empty, because nothing fills it. Players help each other through
// UIShareBoard instead.
class UIHelpMeBoard : public UIGameBehavier {
 public:
  static inline Event<UIHelpMeBoard&, BoxType> OnBoxTypeChanged;

  Ref<UIHelpMeItem> MyBoxItem;

 private:
  void Start() override;

  FIELDS(UIHelpMeBoard, MyBoxItem)
};

// A tab of UIHelpMeBoard.
class UIBtnHelpMeType : public UIPromotionBtn {
 public:
  void RefleshRedDot(int list_count);  // shows the number as a badge

 private:
  void Subscribe() override;
  int Count() override { return m_list_count; }

  BoxType MyType = BoxType::PortCarrier;

  int m_list_count = 0;

  FIELDS(UIBtnHelpMeType, MyType)
};
