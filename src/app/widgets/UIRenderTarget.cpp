/*
 * Turns the camera on at the start, keeps it at the target's place in each step, and hides it when
 * destroyed.
 */
#include "app/widgets/UIRenderTarget.h"

#include "platform/ui/Camera.h"

COMPONENT(UIRenderTarget)

void UIRenderTarget::Start() {
  if (!RenderCamera) return;
  RenderCamera->Object().Show(true);
  RenderCamera->Size = 192;  // half the height of the visible part of the scene
  RenderCamera->Into = UITextureAvatar;
}

void UIRenderTarget::Step(float) {
  if (MyTarget && RenderCamera) {
    const Vec3 place = MyTarget->Object().Position;
    // The target's z is ignored.
    RenderCamera->Object().Position = {place.x, place.y, 0};
  }
}

void UIRenderTarget::Destroyed() { SetShown(RenderCamera, false); }
