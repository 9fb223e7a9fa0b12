#pragma once

#include <string>
#include <string_view>

#include "platform/base/Math.h"

class SceneObject;

// Simulates the player's fingers, for scripts and tests. Finds visible objects by their names: "Panel/Button" is a
// Button somewhere below a Panel.
//
// The functions that touch or type return an error message, such as "UIMask lies over UIBtnClose", or "" on success.
namespace Hand {

// Taps the object at a place where nothing covers it.
std::string Click(std::string_view name);
// Taps the screen where the first visible object with this name is. Whatever lies on top there gets the tap.
std::string Touch(std::string_view name);
// Puts a finger on the object, and keeps it down until Release.
std::string Press(std::string_view name);
// Moves the finger to the object and lifts it there. If the object cannot be touched, lifts the finger where it is.
std::string Release(std::string_view name);
// Presses the object, moves the finger by these UI units and lifts it.
std::string Drag(std::string_view name, Vec2 units);
// Turns the mouse wheel over the object; up is positive.
std::string Roll(std::string_view name, float steps);
// Puts down two fingers, the first one on the object, and spreads them by this number of UI units. A negative number
// pinches them.
std::string Pinch(std::string_view name, float units);
// Replaces the text of a text field.
std::string Type(std::string_view name, std::string_view text);
void Back();  // presses the Back key

// The first visible object with this name, or null.
SceneObject* Find(std::string_view name);
// The text that the player reads on the object: that of its text field or label, or else of the first label among its
// descendants.
std::string Read(std::string_view name);
std::string Read(const SceneObject& object);
// Whether any visible object with this name shows the text.
bool Reads(std::string_view name, std::string_view text);

}  // namespace Hand
