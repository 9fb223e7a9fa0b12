#include "app/Common.h"
#include "app/widgets/UIPriceItem.h"
#include "platform/model/Renderer.h"
#include "platform/ui/Camera.h"

// The functions of Common that create objects from templates, or place them.

SceneObject* Common::CreateObjectAtPos(const SceneObject* prefab, SceneObject* parent, const Vec3& pos, bool is_local) {
  SceneObject* created = CreateFrom(prefab, parent);
  if (created && is_local) created->Position = pos;
  if (created && !is_local) created->SetWorldPosition(pos);
  return created;
}

// Copies a model, such as a figure or a weapon, with its scale.
SceneObject* Common::CreateMeshObject(const SceneObject* prefab, SceneObject* parent) {
  SceneObject* model = parent ? SceneObject::Copy(prefab, parent) : nullptr;
  if (!model) return nullptr;
  for (Renderer* each : model->AllBelow<Renderer>()) {
    if (EqualsIgnoreCase(each->Object().Name(), "point")) each->SetOn(false);
  }
  return model;
}

// Creates a UIPriceItem below `root` for each stack. It shows the product and the count.
std::vector<UIPriceItem*> Common::GetItemsByProducts(const ProductStacks& products, SceneObject* root) {
  std::vector<UIPriceItem*> items;
  for (const ProductStack& stack : products) {
    SceneObject* created = CreateFrom(Templates::Find("UI/UIPriceItem"), root);
    if (!created) break;
    UIPriceItem* item = created->Get<UIPriceItem>();
    item->Create(stack);
    items.push_back(item);
  }
  return items;
}

Vec2 Common::ConvertWorldToScreen(Vec2 place) {
  return Camera::Main() ? Camera::Main()->View(ScreenHeight())(place) : place;
}
