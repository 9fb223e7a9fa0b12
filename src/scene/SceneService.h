#pragma once

#include "platform/scene/Component.h"
#include "platform/scene/Engine.h"

// A scene service is a component that each scene has at most once, such as the AvatarManager. The static member
// Instance of its class refers to it.

// Call this first in Created. Makes `service` the Instance of its class or, if there is one already, destroys `service`
// and returns false.
template <class Kind>
bool RegisterSceneService(Kind& service) {
  if (Kind::Instance && !Kind::Instance->IsDying()) {
    service.Object().Destroy();
    return false;
  }
  Kind::Instance = service;
  return true;
}

// Returns the only component of the class `Kind` in the scene, such as the AvatarManager. If there is none yet, creates
// it, or returns null if the scene is being closed.
template <class Kind>
Kind* ProvideSceneService() {
  if (Kind::Instance && !Kind::Instance->IsDying()) return Kind::Instance.Get();
  SceneObject* object = SceneObject::Create(ClassInfo::Of<Kind>().Name, &Engine::Root());
  return object ? &object->Add<Kind>() : nullptr;
}
