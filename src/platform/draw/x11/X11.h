#pragma once

#include <string>

struct SDL_Window;
union SDL_Event;

// Functions for X11 that the window library SDL lacks. On other systems they do nothing.
namespace X11 {

// Shows the window, even if the window manager is just starting.
void Show(SDL_Window* window);

// These functions read a password without the system's input method (IME), which might store the text. StartPlainKeys
// returns false if SDL does not use X11.
bool StartPlainKeys();
void StopPlainKeys();
// Returns the printable ASCII character that was typed, or "" if there is none.
std::string ReadPlainKey(const SDL_Event& event);

}  // namespace X11
