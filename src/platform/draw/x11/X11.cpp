#include "platform/draw/x11/X11.h"

#include <SDL.h>
#include <SDL_syswm.h>

#ifdef SDL_VIDEO_DRIVER_X11

#include <X11/Xlib.h>

void X11::Show(SDL_Window* window) {
  constexpr int MostRequests = 50, LooksBetween = 10, Pause = 20;  // milliseconds
  SDL_SysWMinfo info;
  SDL_VERSION(&info.version);
  if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return;
  const auto& [display, handle] = info.info.x11;
  for (int i = 0; i < MostRequests * LooksBetween; ++i) {
    if (i % LooksBetween == 0) XMapRaised(display, handle);
    XWindowAttributes state{};
    if (!XGetWindowAttributes(display, handle, &state) || state.map_state != IsUnmapped) return;
    SDL_Delay(Pause);
  }
}

#else

void X11::Show(SDL_Window*) {}

#endif
