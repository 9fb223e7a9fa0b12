#pragma once

#include <string>
#include <vector>

#include "app/widgets/UIPriceItem.h"

// A dialog with a question or an important message. The code that opens it must listen to OnDlgConfirm: a dialog to
// which nobody listens closes itself in the next frame.
class ConfirmDlg : public Component {
 public:
  static inline Event<ConfirmDlg&> OnDlgConfirmOpened;
  Event<bool /*confirmed*/> OnDlgConfirm;

  // Fills a dialog that has one button.
  void Create(const std::string& title, const std::string& tips, const std::string& btn_text,
              const ProductStacks& costs = {});
  // Fills a dialog that has two buttons, or one if btn_no_text is empty.
  void Create(const std::string& title, const std::string& tips, const std::string& icon_name,
              const std::string& btn_text, const std::string& btn_no_text, const ProductStacks& costs = {});
  // Fills a dialog for a trade. It has two buttons, and shows both what the player pays and what he gets.
  void Create(const std::string& title, const std::string& tips, const std::string& btn_text,
              const std::string& btn_no_text, const ProductStacks& costs, const ProductStacks& rewards);

  void OnClickYes() { Answer(true); }
  void OnClickNo() { Answer(false); }
  void OnClickClose();

 private:
  void Created() override;
  void Start() override { OnDlgConfirmOpened(*this); }
  void Step(float seconds) override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;
  void Answer(bool confirmed);
  void ShowNoButton(const std::string& text);
  void LayOut(const std::vector<UIPriceItem*>& items, SceneObject* root) const;

  bool IsVertical = false;  // true: the goods are shown one below the other; false: side by side
  Ref<Button> UIBtnClose, UIBtnYes, UIBtnNo;
  Ref<Label> LableTips, LableTitle, LableBtn, LableBtnNo;
  Ref<Sprite> UISpriteIcon;
  Template<UIPriceItem> PrefabPriceItem, PrefabRewardItem;
  Ref<SceneObject> PriceRoot, RewardRoot;
  Ref<SceneObject> QuestionMark;  // fills the dialog when it shows neither a text nor a price

  FIELDS(ConfirmDlg, IsVertical, UIBtnClose, UIBtnYes, LableTips, LableTitle, LableBtn, PrefabPriceItem,
         PrefabRewardItem)
  OPTIONAL_FIELDS(ConfirmDlg, UIBtnNo, LableBtnNo, UISpriteIcon, PriceRoot, RewardRoot, QuestionMark)
  OPERATIONS(ConfirmDlg, OnClickYes, OnClickNo, OnClickClose)
};
