#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "model/social/ShareInst.h"
#include "ui/common/UIPromotionBtn.h"

// A tab that opens one list of UIShareBoard. Its badge counts the open calls for help in this list.
class UIBtnShareTab : public UIPromotionBtn {
 public:
  using UIPromotionBtn::Create;
  void Create(const PromotionData* pdata, SceneObject* content_root, ShareType stype);
  void OnClickIcon() override;
  void UpdateSelection(bool selected) override;

 private:
  void Subscribe() override;
  int Count() override;

  ShareType MyType = ShareType::PortCarrier;

  FIELDS(UIBtnShareTab, MyType)
};

// Shows calls for help and achievements of other tribes. Each tab opens a list of its own (UIShareList).
class UIShareBoard : public UIGameBehavier {
 private:
  void Start() override;
  void OnUIPromotionBtnClick(UIPromotionBtn& btn, SceneObject* content);

  Ref<Grid> SwitchBtnRoot;
  Ref<SceneObject> ContextRoot;

  Ref<SceneObject> m_cur_content;
  std::vector<Ref<UIPromotionBtn>> m_btn_list;

  FIELDS(UIShareBoard, SwitchBtnRoot, ContextRoot)
};
