#pragma once

#include <string_view>
#include <vector>

#include "platform/base/Math.h"

class SceneObject;

// Part of a default look: an object that code creates because it is missing in the XML template.
struct DefaultPart {
  SceneObject* Object;
  Rect Area;  // the area that the object covers, in its own coordinates
};
using DefaultParts = std::vector<DefaultPart>;

// Whether the function `operation` is named after the button, like OnClickBuy after UIBtnBuy.
bool IsNamedAfter(std::string_view operation, std::string_view button);

// The default width of a line of objects, in UI units.
constexpr float WidthOfRows = 680;

// Arranges the parts in lines of this width, with their middle at (0, 0). Returns the area that they cover.
Rect SetInLines(const DefaultParts& parts, float width);
