#pragma once

#include <string>

struct SDL_Window;
union SDL_Event;

// What the window library does not do for us on X11. Elsewhere these do nothing. X11's own names would get in the way
// of ours, and so they have a folder for themselves.
namespace X11 {

// Asks for the window to be shown until it is. A window manager that is just starting may lose the first request, and
// the library would wait for its answer for ever.
void Show(SDL_Window* window);

// Lets keys tell what they write by themselves, past any input method; false where that cannot be heard.
bool StartPlainKeys();
void StopPlainKeys();
std::string ReadPlainKey(const SDL_Event& event);  // a letter of ASCII, or ""

}  // namespace X11
