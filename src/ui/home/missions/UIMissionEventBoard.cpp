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

void UIMissionEventBoard::Start() {
  ShowMask();
  UIGameBehavier::Start();
  if (!SwitchBtnRoot) return;
  for (const PromotionData& row : DataBank().GetPromotionListByType(MyPromotionType)) {
    UIPromotionBtn* btn = CreateButton(row);
    if (!current_btn) current_btn = btn;
  }
  SwitchBtnRoot->Reposition();
  if (current_btn) current_btn->OnClickIcon();
}

UIPromotionBtn* UIMissionEventBoard::CreateButton(const PromotionData& row) {
  const SceneObject* prefab = CommonNetwork::LoadResource(ResourceType::Button, row.Icon);
  if (!prefab || !prefab->Get<UIPromotionBtn>()) return nullptr;
  SceneObject* holder = SceneObject::Create("Btn" + row.Icon, &SwitchBtnRoot->Object());  // which the button scales
  SceneObject* created = CreateFrom(prefab, holder);
  if (!created) return nullptr;
  UIPromotionBtn& btn = *created->Get<UIPromotionBtn>();
  btn.Create(&row, ContextRoot.Get());
  Listen(btn.OnUIPromotionBtnClick, &UIMissionEventBoard::OnUIPromotionBtnClick);
  return &btn;
}

void UIMissionEventBoard::OnUIPromotionBtnClick(UIPromotionBtn& btn, SceneObject* content) {
  if (current_btn) current_btn->SetSelectBtnStatus(false);
  current_btn = &btn;
  btn.SetSelectBtnStatus(true);
  if (content == m_cur_content.Get()) return;

  if (m_effect_btn) m_effect_btn->Object().Destroy();
  m_effect_btn = EffectManager::CreateEffect(PrefabEffectClick, &btn.Object());
  if (m_cur_content) m_cur_content->Destroy();
  m_cur_content = content;
  // A row that leads the way closes its board, and this one must not stay in that way.
  if (UIGameBehavier* panel = content ? content->Get<UIGameBehavier>() : nullptr) panel->ParentUIObj = this;
}
