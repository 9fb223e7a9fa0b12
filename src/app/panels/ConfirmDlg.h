#pragma once

#include <string>
#include <vector>

#include "app/widgets/UIPriceItem.h"

// Asks the player a question, or tells something that has to be read. Whoever opens it listens to the answer.
class ConfirmDlg : public Component {
 public:
  static inline Event<ConfirmDlg&> OnDlgConfirmOpened;
  Event<bool /*confirmed*/> OnDlgConfirm;

  // With one button.
  void Create(const std::string& title, const std::string& tips, const std::string& btn_text,
              const ProductStacks& costs = {});
  // With two: without a text for "no" it is still one.
  void Create(const std::string& title, const std::string& tips, const std::string& icon_name,
              const std::string& btn_text, const std::string& btn_no_text, const ProductStacks& costs = {});
  // For a trade: shows what the player gets, too.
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
  void LayOut(const std::vector<UIPriceItem*>& chips, SceneObject* root) const;

  bool IsVertical = false;  // chips stand below each other
  Ref<Button> UIBtnClose, UIBtnYes, UIBtnNo;
  Ref<Label> LableTips, LableTitle, LableBtn, LableBtnNo;
  Ref<Sprite> UISpriteIcon;
  Template<UIPriceItem> PrefabPriceItem, PrefabRewardItem;
  Ref<SceneObject> PriceRoot, RewardRoot;
  Ref<SceneObject> QuestionMark;  // where the title says it all

  FIELDS(ConfirmDlg, IsVertical, UIBtnClose, UIBtnYes, LableTips, LableTitle, LableBtn, PrefabPriceItem,
         PrefabRewardItem)
  OPTIONAL_FIELDS(ConfirmDlg, UIBtnNo, LableBtnNo, UISpriteIcon, PriceRoot, RewardRoot, QuestionMark)
  OPERATIONS(ConfirmDlg, OnClickYes, OnClickNo, OnClickClose)
};
