#pragma once

#include "platform/scene/Component.h"
#include "platform/scene/Engine.h"

// A scene service is a component of which each scene has at most one, such as the AvatarManager. The static member
// Instance of its class refers to it. It is destroyed together with the scene.

// Makes `service` the static Instance of its class. If the scene has such a service already, destroys the new one and
// returns false. A service calls this first in its function Created.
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
