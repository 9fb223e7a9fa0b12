#pragma once

#include <string>
#include <string_view>

#include "platform/base/Math.h"

class SceneObject;

// Simulates the player's fingers, for scripts and tests. Finds visible objects by their names, and touches them where
// nothing covers them. The function Touch is an exception: it taps the screen at the position of the object, even if
// something else covers the object there.
//
// "Panel/Button" is a Button somewhere below a Panel. The suffix "(Clone)" of a name may be left out. If several
// objects match, a touch goes to the first that can be touched.
//
// The functions that touch or type return an error message, such as "UIMask lies over UIBtnClose", or "" on success.
namespace Hand {

// Taps the object at a place where nothing covers it. Returns an error message if that is not possible, or "" on
// success.
std::string Click(std::string_view name);
// Taps the screen at the position of the first visible object with this name, even if something else covers it. Returns
// an error message, or "" on success.
std::string Touch(std::string_view name);
// Puts a finger on the object, and keeps it down until Release. Returns an error message, or "" on success.
std::string Press(std::string_view name);
// Moves the finger to the object and lifts it. If the object cannot be touched, the finger is lifted where it is.
// Returns an error message if no finger is down, otherwise "".
std::string Release(std::string_view name);
// Presses the object, moves the finger by these UI units and lifts it. Returns an error message, or "" on success.
std::string Drag(std::string_view name, Vec2 units);
// Turns the mouse wheel over the object; up is positive. Returns an error message, or "" on success.
std::string Roll(std::string_view name, float steps);
// Puts one finger on the object and another to the right of the first. Spreads them by this number of UI units, or
// pinches them if it is negative. Returns an error message, or "" on success.
std::string Pinch(std::string_view name, float units);
// Replaces the text of a text field. Returns an error message, or "" on success.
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
