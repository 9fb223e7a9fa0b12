#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/draw/Picture.h"
#include "platform/ui/Drawable.h"

// Draws a picture that is no widget, such as a part of a figure or an effect. The picture's joint, the point around
// which it turns, is at the position of the object.
class Renderer : public Drawable {
 public:
  // The picture to draw. If the template sets none, the picture with the same name as the object is used. It is
  // searched for in the folders that a Skin component names: the Skin of the object itself or, if it has none, the Skin
  // of its nearest ancestor with one.
  Picture MainTexture;
  Color MainColor;
  Color PlusColor{0, 0, 0, 0};  // added to the colours of the picture
  bool IsGray = false;
  int RenderQueue = FirstDrawOrder;  // pictures with lower numbers are drawn first; has no effect in a panel

  // To be called for each part of a figure. Parts with the same z coordinate are then drawn in the order of the object
  // tree. Without this call, they would be drawn in the order of their creation, and a part that was added later would
  // cover the others. After the call, the creation number of the figure counts instead of the part's own, and is the
  // same for all parts.
  void DrawAsPartOf(const Component& figure) { m_figure_number = figure.CreationNumber(); }

  Rect Bounds() const override;
  Rect WorldBounds() const;  // in coordinates of the scene; without width and height if there is no picture

 protected:
  void Created() override;
  Paint Tint(const Paint& paint, const Color& color) const;

 private:
  int DrawOrder(const Panel* panel) const override;  // in a panel, the picture covers the panel's widgets
  long DrawNumber() const override { return m_figure_number ? m_figure_number : CreationNumber(); }
  void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const override;

  // Each component gets a creation number. If nothing else decides the order of drawing, components with lower numbers
  // are drawn first. A figure, such as a warrior, has a Renderer for each of its parts. After a call of DrawAsPartOf,
  // such a part uses the figure's creation number, which is stored here, instead of its own. 0 if DrawAsPartOf was not
  // called.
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
