#include "ui/battle/prepare/UIPopSelectAvatar.h"

#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/battle/prepare/UIBattleGroup.h"
#include "ui/common/cards/UIAvatarItem.h"

COMPONENT(UIPopSelectAvatar)

// Shows two buttons over a card: one adds its warrior to the formation, the other shows his details.
void UIPopSelectAvatar::Create(UIBattleGroup& owner_ui, UIAvatarItem& card) {
  m_owner_ui = owner_ui;
  m_avatar_item = card;
  Object().Position = card.Object().Position;
  card.Object().Position = {};
  card.Object().SetParent(&Object());
  card.ChangeSelection(true);
  m_highlight = EffectManager::CreateEffect(PrefabEffectHighlight, &card.Object());
  OnUIPopSelectAvatarOpened(*this, /*opened=*/true);
}

// Puts the card of the tapped warrior back into the list from which Create has taken it, and removes this object with
// its two buttons, UIBtnAdd and UIBtnInfo.
void UIPopSelectAvatar::Close() {
  if (m_highlight) m_highlight->RemoveEffect();
  if (m_avatar_item) {
    m_avatar_item->ChangeSelection(false);
    m_avatar_item->Object().SetParent(Object().Parent());
    m_avatar_item->Object().Position = Object().Position;
  }
  OnUIPopSelectAvatarOpened(*this, /*opened=*/false);
  Object().Destroy();
}

void UIPopSelectAvatar::OnClickInfo() {
  if (m_owner_ui && m_avatar_item) m_owner_ui->DoShowInfo(*m_avatar_item);
}

void UIPopSelectAvatar::OnClickAdd() {
  if (m_owner_ui && m_avatar_item) m_owner_ui->DoSelectItem(*m_avatar_item);
}
