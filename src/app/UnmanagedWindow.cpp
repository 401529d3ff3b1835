#include "app/UnmanagedWindow.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>

void PlaceUnmanaged(SDL_Window* window, SDL_Point usual) {
  SDL_SysWMinfo system = {};
  SDL_VERSION(&system.version);
  if (!SDL_GetWindowWMInfo(window, &system) || system.subsystem != SDL_SYSWM_X11) return;
  Display* display = system.info.x11.display;
  XWindowAttributes desktop;
  XGetWindowAttributes(display, DefaultRootWindow(display), &desktop);
  const bool isManaged = desktop.all_event_masks & SubstructureRedirectMask;
  if (isManaged) return;

  SDL_Rect area;
  SDL_GetDisplayBounds(SDL_GetWindowDisplayIndex(window), &area);
  if (!(SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN)) {
    area = {area.x + (area.w - usual.x) / 2, area.y + (area.h - usual.y) / 2, usual.x, usual.y};
  }
  XMoveResizeWindow(display, system.info.x11.window, area.x, area.y, area.w, area.h);
}
