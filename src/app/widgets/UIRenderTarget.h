#pragma once

#include "platform/ui/Ui.h"

class Camera;

// Shows a figure of the scene in a panel. A second camera follows the figure and draws it into a picture.
class UIRenderTarget : public Component {
 public:
  void Create(Component& target) { MyTarget = target; }

 private:
  void Start() override;
  void Step(float seconds) override;
  void Destroyed() override;

  Ref<FreePicture> UITextureAvatar;
  Ref<Camera> RenderCamera;
  Ref<Component> MyTarget;
  OPTIONAL_FIELDS(UIRenderTarget, UITextureAvatar, RenderCamera)
};
