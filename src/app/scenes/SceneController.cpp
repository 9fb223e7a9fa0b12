/*
 * Makes each new scene the current one, then creates the shared services under the engine's root,
 * unless an earlier scene has done so.
 */
#include "app/scenes/SceneController.h"

#include "app/BGMusic.h"
#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/scenes/Advertisements.h"
#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"

namespace {

// Creates the service from its template, unless an earlier scene has done so.
template <class Service>
void CreateOnce(std::string_view path) {
  if (Service::Instance) return;
  Template<Service> original;
  original.SetPath(path);
  original.Create(&Engine::Root());
}

}  // namespace

void SceneController::Created() {
  Current = this;
  CreateOnce<Common>("Root/Common");
  CreateOnce<CommonNetwork>("Root/CommonNetwork");
  CreateOnce<BGMusic>("Root/BGMusic");
  CreateOnce<Advertisements>("Root/Advertisements");
}

Vec3 SceneController::PlaceOfWarnings() const {
  constexpr float AboveTheEdge = 22;
  // Counts from the middle of the screen: with a height of 640 units, y is 22 - 320 = -298, just
  // above the lower edge.
  return {0, AboveTheEdge - Screen::Units().y / 2, 0};
}
