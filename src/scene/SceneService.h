#pragma once

#include "platform/scene/Component.h"
#include "platform/scene/Engine.h"

// For components that exist once in a scene, as their static Instance, and go with it.

// To be called first in Created. False for a second one, which destroys itself.
template <class Kind>
bool RegisterSceneService(Kind& service) {
  if (Kind::Instance && !Kind::Instance->IsDying()) {
    service.Object().Destroy();
    return false;
  }
  Kind::Instance = service;
  return true;
}

// Makes it where the scene has none. Null while a scene is being left.
template <class Kind>
Kind* ProvideSceneService() {
  if (Kind::Instance && !Kind::Instance->IsDying()) return Kind::Instance.Get();
  SceneObject* object = SceneObject::Create(ClassInfo::Of<Kind>().Name, &Engine::Root());
  return object ? &object->Add<Kind>() : nullptr;
}
