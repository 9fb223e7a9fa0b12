#include "app/Common.h"
#include "battle/BattleManager.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"

// Icons of gained goods that fly to their counter on the screen.

namespace {

// Lets an icon fly from a world position to `target`, a counter on the screen.
EffectBase* CreateFlyingEffect(const char* path, float duration, const Vec3& start_pos, const SceneObject* target) {
  if (!target || !Common::Instance) return nullptr;
  SceneObject* layer =
      BattleManager::Instance ? BattleManager::Instance->DynamicRoot.Get() : Common::Instance->UILayer();
  EffectBase* icon = EffectManager::CreateEffect(path, layer);
  if (icon) icon->Fly(start_pos, target->WorldPosition(), duration);
  return icon;
}

}  // namespace

EffectBase* Common::CreateFlyingEffectWoods(float duration, const Vec3& start_pos, const SceneObject* target_ui_obj) {
  return CreateFlyingEffect("Effect/FlyingWoods", duration, start_pos, target_ui_obj);
}
EffectBase* Common::CreateFlyingEffectMoney(float duration, const Vec3& start_pos, const SceneObject* target_ui_obj) {
  return CreateFlyingEffect("Effect/FlyingMoney", duration, start_pos, target_ui_obj);
}
EffectBase* Common::CreateFlyingEffectDiamond(float duration, const Vec3& start_pos, const SceneObject* target_ui_obj) {
  return CreateFlyingEffect("Effect/FlyingDiamond", duration, start_pos, target_ui_obj);
}
EffectBase* Common::CreateFlyingEffectExp(float duration, const Vec3& start_pos, const SceneObject* target_ui_obj) {
  return CreateFlyingEffect("Effect/FlyingExp", duration, start_pos, target_ui_obj);
}
