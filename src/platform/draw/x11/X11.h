#pragma once

#include <string>

struct SDL_Window;
union SDL_Event;

// Functions for X11 that the window library SDL lacks. On other systems they do nothing. They have a folder of their
// own because the files of a folder are compiled together, and names from the headers of X11 would clash with ours.
namespace X11 {

// Repeats the request to show the window until it is shown, for up to ten seconds. A window manager that is just
// starting may lose the first request, and then SDL would wait for ever.
void Show(SDL_Window* window);

// These functions read a password as the player types it, without the system's input method (IME), which might store
// the text. Between StartPlainKeys and StopPlainKeys, SDL also passes on the events of X11, from which ReadPlainKey
// gets the typed characters. StartPlainKeys returns false if SDL does not use X11.
bool StartPlainKeys();
void StopPlainKeys();
// Returns the printable ASCII character that was typed. Returns "" if the event is no pressed key, or the key has no
// such character.
std::string ReadPlainKey(const SDL_Event& event);

}  // namespace X11
