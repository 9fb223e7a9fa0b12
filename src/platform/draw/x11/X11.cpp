#include "platform/draw/x11/X11.h"

#include <SDL.h>
#include <SDL_syswm.h>

#ifdef SDL_VIDEO_DRIVER_X11

// This file has a folder of its own, because names in Xutil.h clash with ours, and the build joins all .cpp files of a
// folder to one.
#include <X11/Xutil.h>

#include <string_view>

// Asks the window manager to show the window, and repeats that until it does or ten seconds are over. A window manager
// that is just starting may lose the first request.
void X11::Show(SDL_Window* window) {
  constexpr int MostRequests = 50, ChecksPerRequest = 10, PauseMilliseconds = 20;
  SDL_SysWMinfo info;
  SDL_VERSION(&info.version);
  if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return;
  const auto& [display, handle] = info.info.x11;
  for (int check = 0; check < MostRequests * ChecksPerRequest; ++check) {
    if (check % ChecksPerRequest == 0) XMapRaised(display, handle);  // the request to show the window
    XWindowAttributes state{};
    const bool is_hidden = XGetWindowAttributes(display, handle, &state) && state.map_state == IsUnmapped;
    if (!is_hidden) break;
    SDL_Delay(PauseMilliseconds);
  }
  // Removes the events which report that the window is shown now. SDL would conclude from them that the window is no
  // longer maximised.
  XEvent event;
  while (XCheckTypedWindowEvent(display, handle, MapNotify, &event)) {
  }
}

bool X11::StartPlainKeys() {
  const char* driver = SDL_GetCurrentVideoDriver();
  if (!driver || std::string_view(driver) != "x11") return false;
  SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
  return true;
}

std::string X11::ReadPlainKey(const SDL_Event& event) {
  const SDL_SysWMmsg& message = *event.syswm.msg;
  if (message.subsystem != SDL_SYSWM_X11 || message.msg.x11.event.type != KeyPress) return "";
  XKeyEvent key = message.msg.x11.event.xkey;
  char letter = 0;
  const bool is_printable = XLookupString(&key, &letter, 1, nullptr, nullptr) == 1 && letter >= ' ' && letter <= '~';
  return is_printable ? std::string(1, letter) : "";
}

#else

void X11::Show(SDL_Window*) {}
bool X11::StartPlainKeys() { return false; }
std::string X11::ReadPlainKey(const SDL_Event&) { return ""; }

#endif

void X11::StopPlainKeys() { SDL_EventState(SDL_SYSWMEVENT, SDL_DISABLE); }
