#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "model/social/ShareInst.h"
#include "ui/common/UIPromotionBtn.h"

// The tab of one kind of share. It counts those that run, and opens their list.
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

// What other tribes ask the world for. The list of the chosen tab is a panel of its own, which lies on the board.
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
