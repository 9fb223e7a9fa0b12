#include "scene/effects/CameraShake.h"

#include "app/Common.h"
#include "platform/ui/motion/Tween.h"
#include "world/WorldManager.h"

COMPONENT(CameraShake)

namespace {

Ref<SceneObject> running_shake;

}  // namespace

SceneObject* Common::CreateCameraShake() {
  return Instance ? CreateCameraShake(Templates::Find("Effect/CameraShake"), &Instance->Object()) : nullptr;
}

SceneObject* Common::CreateCameraShake(const SceneObject* prefab, SceneObject* root) {
  if (!running_shake) running_shake = CreateFrom(prefab, root);
  return running_shake.Get();
}

void CameraShake::Created() {
  const WorldManager* world = WorldManager::Instance.Get();
  if (!world) return;
  for (const Ref<SceneObject>& each : {world->WorldBGRoot, world->AvatarRoot}) {
    if (each) m_layers.push_back({each, each->Position});
  }
}

void CameraShake::Step(float) {
  const TweenPosition* pattern = Get<TweenPosition>();
  std::erase_if(m_layers, [](const Layer& each) { return !each.Root; });
  if (!pattern || !pattern->IsPlaying() || m_layers.empty()) return Object().Destroy();
  for (const Layer& each : m_layers) each.Root->Position = each.Position + Object().Position;
}

// Hidden, as with a unit that has gone back to its pool, it could never end.
void CameraShake::Disabled() { Object().Destroy(); }

void CameraShake::Destroyed() {
  for (const Layer& each : m_layers) {
    if (each.Root) each.Root->Position = each.Position;
  }
  OnCameraShakeFinished();
}
