#pragma once

#include <string_view>
#include <vector>

#include "platform/base/Math.h"

class SceneObject;

// An object that code creates and arranges, because the template does not describe it.
struct DefaultPart {
  SceneObject* Object;
  Rect Area;  // the area that the object covers, in its own coordinates
};
using DefaultParts = std::vector<DefaultPart>;

// Whether the function `operation` is named after the button, like OnClickBuy after UIBtnBuy.
bool IsNamedAfter(std::string_view operation, std::string_view button);

// The usual width of a line of objects that code arranges because no template does. In UI units.
constexpr float WidthOfRows = 680;

// Arranges the parts in lines of this width, with their middle at (0, 0). Returns the area that they cover.
Rect SetInLines(const DefaultParts& parts, float width);
