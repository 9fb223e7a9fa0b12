#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/draw/Picture.h"
#include "platform/ui/Drawable.h"

// Draws a picture that is no widget: a part of a model, an effect. The picture's joint stands on the object.
class Renderer : public Drawable {
 public:
  Picture MainTexture;  // none: the nearest Skin may have one of the object's name
  Color MainColor;
  Color PlusColor{0, 0, 0, 0};  // what is added to the picture's colours
  bool IsGray = false;
  int RenderQueue = FirstDrawOrder;  // its number in the order of all that is drawn, outside panels

  // It counts as old as the figure. So the parts of one are drawn in the order of their tree, whenever each has come.
  void DrawAsPartOf(const Component& figure) { m_figure_number = figure.CreationNumber(); }

  Rect Bounds() const override;
  // The same in the space of the scene; a place without extent where there is no picture.
  Rect WorldBounds() const;

 protected:
  void Created() override;
  Paint Tint(const Paint& paint, const Color& color) const;

 private:
  int DrawOrder(const Panel* panel) const override;  // in a panel: just over its widgets
  long DrawNumber() const override { return m_figure_number ? m_figure_number : CreationNumber(); }
  void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const override;

  long m_figure_number = 0;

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
