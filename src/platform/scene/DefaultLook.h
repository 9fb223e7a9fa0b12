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

// Whether an operation, which is a function that a button can call, is named after the button: OnClickBuy or
// OnClickBtnBuy for UIBtnBuy. If nobody listens to the button, a click calls this operation.
bool IsNamedAfter(std::string_view operation, std::string_view button);

// Where no template arranges the parts of an object, code usually puts as many of them side by side as fit into this
// width, in UI units.
constexpr float WidthOfRows = 680;

// Puts the parts side by side, as many into each line as fit into `width`, and centres the whole group at (0, 0). A
// part whose width is WidthOfRows or more gets a line of its own, even if others would fit beside it. Returns the area
// that all parts cover.
Rect SetInLines(const DefaultParts& parts, float width);
