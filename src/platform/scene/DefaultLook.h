#pragma once

#include <string_view>
#include <vector>

#include "platform/base/Math.h"

class SceneObject;

// An object with a default look, which was made because the template does not describe it.
struct DefaultPart {
  SceneObject* Object;
  Rect Area;  // the area that it covers, in its own coordinates
};
using DefaultParts = std::vector<DefaultPart>;

// Whether the operation is named after the button: OnClickBuy or OnClickBtnBuy for UIBtnBuy. If nobody listens to the
// button, a click calls this operation.
bool IsNamedAfter(std::string_view operation, std::string_view button);

constexpr float WidthOfRows = 680;  // the width of lines and list entries in default looks, in UI units

// Puts the parts side by side, as many into each line as fit into this width, and centres them all at (0, 0). A part
// that is at least WidthOfRows wide gets a line of its own. Returns the area that they cover.
Rect SetInLines(const DefaultParts& parts, float width);
