#pragma once

#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"
#include "ui/common/cards/UIAvatarAttribItem.h"

// Adds up the attributes of the chief's equipment, and lists the sums. The rows appear one after the other.
class UIHeroOverview : public Component {
 public:
  void CreateAttribList();
  void ClearAttribeList() { m_cur_attrib_list.Clear(); }

 private:
  void PlaceLastRow(UIAvatarAttribItem& row) const;
  Template<UIAvatarAttribItem> PrefabUIAttribItem;
  Ref<SceneObject> AttribRoot;
  Vec3 DeltaPosition;          // the distance from one row to the next
  float ItemAnimDelay = 0.1f;  // seconds from one row to the next

  RowList<UIAvatarAttribItem> m_cur_attrib_list;

  FIELDS(UIHeroOverview, DeltaPosition, ItemAnimDelay)
  OPTIONAL_FIELDS(UIHeroOverview, PrefabUIAttribItem, AttribRoot)
};
