#include "scene/effects/CameraShake.h"

#include <algorithm>
#include <cmath>

#include "app/Common.h"
#include "platform/draw/Screen.h"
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
  m_scenery = world->WorldBGRoot;
  for (const Ref<SceneObject>& each : {world->WorldBGRoot, world->AvatarRoot}) {
    if (each) m_layers.push_back({each, each->Position});
  }
}

void CameraShake::Step(float) {
  const TweenPosition* pattern = Get<TweenPosition>();
  std::erase_if(m_layers, [](const Layer& each) { return !each.Root; });
  if (!pattern || !pattern->IsPlaying() || m_layers.empty()) return Object().Destroy();
  Move(Object().Position);
}

// Moves the layers away from their places. The scenery is enlarged meanwhile, so that its edges stay off the screen.
void CameraShake::Move(Vec3 offset) {
  for (const Layer& each : m_layers) {
    if (each.Root) each.Root->Position = each.Position + offset;
  }
  if (!m_scenery) return;
  const Vec2 screen = Screen::Units();
  const float scale = 1 + 2 * std::max(std::abs(offset.x) / screen.x, std::abs(offset.y) / screen.y);
  m_scenery->Scale = {scale, scale, 1};
}

// The shake may be a child of a unit. When that unit returns to its pool and is hidden, Step is not called any more, so
// the shake would never end.
void CameraShake::Disabled() { Object().Destroy(); }

void CameraShake::Destroyed() {
  Move({});
  OnCameraShakeFinished();
}
