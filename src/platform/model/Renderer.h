#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/draw/Picture.h"
#include "platform/ui/Drawable.h"

// Draws a picture that is no widget, such as a part of a figure. The object's position is the point around which the
// picture turns.
class Renderer : public Drawable {
 public:
  // If the template sets no picture, the model's Skin component provides the picture that is named like the object.
  Picture MainTexture;
  Color MainColor;
  Color PlusColor{0, 0, 0, 0};  // added to the colours of the picture
  bool IsGray = false;
  int RenderQueue = FirstDrawOrder;  // pictures with lower numbers are drawn first; has no effect in a panel

  // Draws this part as if it had been created together with the figure. Drawable.h explains the order of drawing.
  void DrawAsPartOf(const Component& figure) { m_figure_number = figure.CreationNumber(); }

  Rect Bounds() const override;
  Rect WorldBounds() const;  // in coordinates of the scene; without width and height if there is no picture

 protected:
  void Created() override;
  Paint Tint(const Paint& paint, const Color& color) const;

 private:
  int DrawOrder(const Panel* panel) const override;  // in a panel, a Renderer is drawn over the widgets
  long DrawNumber() const override { return m_figure_number ? m_figure_number : CreationNumber(); }
  void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const override;

  // Set by DrawAsPartOf. Unless it is 0, it replaces this part's own CreationNumber in the order of drawing.
  long m_figure_number = 0;

  FIELDS(Renderer, MainTexture, MainColor, PlusColor, IsGray, RenderQueue)
};

// Names the folders with the pictures of a model's parts, so that models with different looks can share one template.
class Skin : public Component {
 public:
  std::vector<std::string> Folders;  // folders in content/Pictures, in the order in which they are searched

  Picture Find(std::string_view name) const;  // the picture from the first folder that has one of this name

  FIELDS(Skin, Folders)
};

bool ReadValue(std::string_view text, Picture& picture);
