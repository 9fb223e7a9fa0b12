#pragma once

#include "platform/scene/Component.h"

// Part of a product's template: names what the workers in the village hold while they make or carry the product.
class Product : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  Template<SceneObject> EffectProduced;
  Template<SceneObject> PrefabWorkTool, PrefabCarryItem;  // templates with an Equip component

  static const Product* Find(int product_id);  // null if the product has no template

  FIELDS(Product, EffectProduced, PrefabWorkTool, PrefabCarryItem)
};
