#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "model/social/ShareInst.h"
#include "ui/common/UIPromotionBtn.h"

// The tab for one kind of share. Its badge counts the shares that still wait for help. A tap opens their list.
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

// Shows the calls for help of other tribes, and what other tribes have achieved. The list of the selected tab is a
// panel of its own (UIShareList), and becomes a child of this one.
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
