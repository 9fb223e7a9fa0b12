#pragma once

#include <string>
#include <string_view>

#include "platform/base/Math.h"

class SceneObject;

// Touches objects by name as a player's finger would, through the same picking. For scripts and tests.
//
// A name is that of a shown object, or a path "Panel/Button" that also names an object above it; "(Clone)" may be left
// out. Of several such objects it is the first that can be touched. The answers say what stood in the way, such as
// "UIMask lies over UIBtnClose"; an empty one means that all went well.
namespace Hand {

std::string Click(std::string_view name);
// Taps the screen where the object stands, whatever lies there.
std::string Touch(std::string_view name);
std::string Press(std::string_view name);
// Moves the finger there and lifts it; where the object is gone, it is lifted where it is.
std::string Release(std::string_view name);
// Presses, moves by so many UI units and releases.
std::string Drag(std::string_view name, Vec2 units);
// Turns the mouse wheel over it; up is positive.
std::string Roll(std::string_view name, float steps);
// Sets two fingers down on it and spreads them by so many UI units, or brings them together.
std::string Pinch(std::string_view name, float units);
// Replaces what stands in a text field.
std::string Type(std::string_view name, std::string_view text);
void Back();

// The first shown object of that name; null without one.
SceneObject* Find(std::string_view name);
// What a player reads there: the text of the field or label on the object, or else of the first label below it.
std::string Read(std::string_view name);
std::string Read(const SceneObject& object);
// Whether that is read on any of the shown objects of that name.
bool Reads(std::string_view name, std::string_view text);

}  // namespace Hand
