#pragma once

#include "platform/ui/Ui.h"

class EffectBase;
class UIAvatarItem;
class UIBattleGroup;

// Two buttons over a card of the formation panel: one adds the warrior to the formation, the other shows his details.
class UIPopSelectAvatar : public Component {
 public:
  static inline Event<UIPopSelectAvatar&, bool /*opened*/> OnUIPopSelectAvatarOpened;

  void Create(UIBattleGroup& owner_ui, UIAvatarItem& card);
  void Close();
  UIAvatarItem* MyAvatarItem() const { return m_avatar_item.Get(); }

  Ref<Button> UIBtnInfo, UIBtnAdd;

 private:
  void OnClickInfo();
  void OnClickAdd();

  Template<EffectBase> PrefabEffectHighlight;

  Ref<UIBattleGroup> m_owner_ui;
  Ref<UIAvatarItem> m_avatar_item;
  Ref<EffectBase> m_highlight;

  FIELDS(UIPopSelectAvatar, UIBtnInfo, UIBtnAdd)
  OPTIONAL_FIELDS(UIPopSelectAvatar, PrefabEffectHighlight)
  OPERATIONS(UIPopSelectAvatar, OnClickInfo, OnClickAdd)
};
