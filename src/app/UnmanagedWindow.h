// On a kiosk, and on many remote and virtual screens, there is no window manager. Then nobody but the program
// gives its window the size of the screen, and the usual one back.
#pragma once

#include <SDL2/SDL_video.h>

// To be called when the window has begun or ceased to fill its screen. Leaves it alone where it is managed.
void PlaceUnmanaged(SDL_Window* window, SDL_Point usual);
