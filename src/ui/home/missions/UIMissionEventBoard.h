#pragma once

#include "app/panels/UIGameBehavier.h"
#include "data/rows/ActivityRows.h"

class EffectBase;
class UIPromotionBtn;

// The panel for events, which are listed in the table of promotions. A column has a button for each event. Beside the
// column is the panel of the selected event.
class UIMissionEventBoard : public UIGameBehavier {
 private:
  void Start() override;

  UIPromotionBtn* CreateButton(const PromotionData& row);
  void OnUIPromotionBtnClick(UIPromotionBtn& btn, SceneObject* content);

  PromotionType MyPromotionType = PromotionType::Activities;
  Template<SceneObject> PrefabEffectClick;
  Ref<SceneObject> ContextRoot;
  Ref<Grid> SwitchBtnRoot;

  Ref<UIPromotionBtn> m_selected_button;
  Ref<SceneObject> m_cur_content;
  Ref<EffectBase> m_effect_btn;

  FIELDS(UIMissionEventBoard, MyPromotionType, ContextRoot, SwitchBtnRoot)
  OPTIONAL_FIELDS(UIMissionEventBoard, PrefabEffectClick)
};

// A button that shows only the icon of an event.
class UIEventBoardItem : public Component {
 public:
  void Create(const PromotionData& row) {
    if (UIBtnClick) UIBtnClick->SetNormalSprite(row.Icon);
  }

 private:
  Ref<Button> UIBtnClick;
  FIELDS(UIEventBoardItem, UIBtnClick)
};
