#include "ui/home/missions/UIMissionEventBoard.h"

#include "app/network/CommonNetwork.h"
#include "app/openers/MissionOpeners.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/common/UIPromotionBtn.h"

COMPONENT(UIMissionEventBoard)
COMPONENT(UIEventBoardItem)

void UIManager::ShowEventBoard() { Replace<UIMissionEventBoard>({.Template = "PrefabUIMissionEventBoard"}); }

// Creates the buttons, and opens the panel of the first one.
void UIMissionEventBoard::Start() {
  ShowMask();
  UIGameBehavier::Start();
  if (!SwitchBtnRoot) return;
  for (const PromotionData& row : DataBank().GetPromotionListByType(MyPromotionType)) {
    UIPromotionBtn* button = CreateButton(row);
    if (!m_selected_button) m_selected_button = button;
  }
  SwitchBtnRoot->Reposition();
  if (m_selected_button) m_selected_button->OnClickIcon();
}

// Creates the button for an event from the template that the row names. Returns null if that template is missing.
UIPromotionBtn* UIMissionEventBoard::CreateButton(const PromotionData& row) {
  const SceneObject* prefab = CommonNetwork::LoadResource(ResourceType::Button, row.Icon);
  if (!prefab || !prefab->Get<UIPromotionBtn>()) return nullptr;
  // Each button needs a parent of its own, because selecting a button scales its parent.
  SceneObject* holder = SceneObject::Create("Btn" + row.Icon, &SwitchBtnRoot->Object());
  SceneObject* created = CreateFrom(prefab, holder);
  if (!created) return nullptr;
  UIPromotionBtn& btn = *created->Get<UIPromotionBtn>();
  btn.Create(&row, ContextRoot.Get());
  Listen(btn.OnUIPromotionBtnClick, &UIMissionEventBoard::OnUIPromotionBtnClick);
  return &btn;
}

// Called when the button of an event has opened its panel (`content`). Marks the button as selected, and closes the
// panel of the previous event.
void UIMissionEventBoard::OnUIPromotionBtnClick(UIPromotionBtn& btn, SceneObject* content) {
  if (m_selected_button) m_selected_button->SetSelectBtnStatus(false);
  m_selected_button = &btn;
  btn.SetSelectBtnStatus(true);
  const bool is_panel_unchanged = content == m_cur_content.Get();
  if (is_panel_unchanged) return;

  if (m_effect_btn) m_effect_btn->Object().Destroy();  // the effect at the previous button
  m_effect_btn = EffectManager::CreateEffect(PrefabEffectClick, &btn.Object());
  if (m_cur_content) m_cur_content->Destroy();  // not CloseUI, which would also close this board
  m_cur_content = content;
  // Lets this board close together with the event's panel: CloseUI also closes a panel's ParentUIObj.
  UIGameBehavier* panel = content ? content->Get<UIGameBehavier>() : nullptr;
  if (panel) panel->ParentUIObj = this;
}
