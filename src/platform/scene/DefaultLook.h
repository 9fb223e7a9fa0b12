#pragma once

#include <string_view>
#include <vector>

#include "platform/base/Math.h"

class SceneObject;

// The default look of something that a component refers to and no template file describes.
struct DefaultPart {
  SceneObject* Object;
  Rect Area;  // what it covers, in its own measure
};
using DefaultParts = std::vector<DefaultPart>;

// A button that nobody listens to calls the operation that is named after it: for UIBtnBuy that is OnClickBuy or
// OnClickBtnBuy.
bool IsNamedAfter(std::string_view operation, std::string_view button);

// Of what stands in a list.
constexpr float WidthOfRows = 680;

// Sets the parts side by side around (0, 0), in lines no wider than that; a list has a line of its own. Gives the area
// that they cover.
Rect SetInLines(const DefaultParts& parts, float width);
