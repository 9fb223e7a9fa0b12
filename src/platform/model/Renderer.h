#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/Math.h"
#include "platform/draw/Picture.h"
#include "platform/scene/Component.h"

class Canvas;

// Draws a picture that is no widget: a part of a model, an effect. The picture's joint stands on the object.
class Renderer : public Component {
 public:
  Picture MainTexture;  // none: the nearest Skin may have one of the object's name
  Color MainColor;
  Color PlusColor{0, 0, 0, 0};  // what is added to the picture's colours
  bool IsGray = false;
  int RenderQueue = 3000;  // a greater number is drawn later
  std::string Shader;      // for those who ask for it; it changes nothing

  // The rectangle around the picture, in the space of the scene; without extent where there is no picture.
  virtual Rect Bounds() const;
  virtual void Draw(Canvas& canvas) const;

 private:
  void Created() override;

  FIELDS(Renderer, MainTexture, MainColor, PlusColor, IsGray, RenderQueue)
};

// Where the pictures of a model come from, so that several models can share one skeleton and have parts of their own.
class Skin : public Component {
 public:
  std::vector<std::string> Folders;

  Picture Find(std::string_view name) const;  // from the first folder that has it; else none

  FIELDS(Skin, Folders)
};

bool ReadValue(std::string_view text, Picture& picture);
