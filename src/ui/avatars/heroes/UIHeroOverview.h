#pragma once

#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"
#include "ui/common/cards/UIAvatarAttribItem.h"

// What the chief's equipment adds up to, in rows that come one after the other.
class UIHeroOverview : public Component {
 public:
  void CreateAttribList();
  void ClearAttribeList() { m_cur_attrib_list.Clear(); }

 private:
  Template<UIAvatarAttribItem> PrefabUIAttribItem;
  Ref<SceneObject> AttribRoot;
  Vec3 DeltaPosition;  // from row to row
  float ItemAnimDelay = 0.1f;

  RowList<UIAvatarAttribItem> m_cur_attrib_list;

  FIELDS(UIHeroOverview, DeltaPosition, ItemAnimDelay)
  OPTIONAL_FIELDS(UIHeroOverview, PrefabUIAttribItem, AttribRoot)
};
