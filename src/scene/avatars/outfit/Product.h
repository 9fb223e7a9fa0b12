#pragma once

#include "platform/scene/Component.h"

// What is seen of a product in the village. Only its template is read.
class Product : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  Template<SceneObject> EffectProduced;
  Template<SceneObject> PrefabWorkTool, PrefabCarryItem;  // each an Equip

  static const Product* Find(int product_id);  // null for a product without a template

  FIELDS(Product, EffectProduced, PrefabWorkTool, PrefabCarryItem)
};
