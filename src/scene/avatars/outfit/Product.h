#pragma once

#include "platform/scene/Component.h"

// What the workers in the village hold while they make a product, and while they carry it. No objects are created from
// this template: only its fields are read.
class Product : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  Template<SceneObject> EffectProduced;
  Template<SceneObject> PrefabWorkTool, PrefabCarryItem;  // templates with an Equip component

  static const Product* Find(int product_id);  // null if the product has no template

  FIELDS(Product, EffectProduced, PrefabWorkTool, PrefabCarryItem)
};
