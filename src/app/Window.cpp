#include "app/Window.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <map>

#include "app/UnmanagedWindow.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "render/ModelShot.h"
#include "render/OpenGL.h"
#include "render/Picture.h"

namespace {

std::runtime_error SdlError(std::string_view what) {
  return std::runtime_error(fmt::format("{}: {}", what, SDL_GetError()));
}

// The names that the game gives to keys. Letters are what the keyboard shows; on keyboards without latin
// letters, what stands there on an English one, also where that key has a comma. Digits count by their place,
// because some layouts hide them behind shift.
std::string KeyName(const SDL_Keysym& key) {
  static const std::map<SDL_Keycode, std::string_view> kNames = {
      {SDLK_RETURN, "Enter"},        {SDLK_LSHIFT, "LeftShift"},   {SDLK_RSHIFT, "RightShift"},
      {SDLK_LCTRL, "LeftControl"},   {SDLK_RCTRL, "RightControl"}, {SDLK_LALT, "LeftAlt"},
      {SDLK_RALT, "RightAlt"},       {SDLK_LGUI, "LeftCommand"},   {SDLK_RGUI, "RightCommand"},
      {SDLK_PAGEUP, "PageUp"},       {SDLK_PAGEDOWN, "PageDown"},  {SDLK_CAPSLOCK, "CapsLock"},
      {SDLK_KP_ENTER, "KeypadEnter"}};
  if (key.scancode >= SDL_SCANCODE_1 && key.scancode <= SDL_SCANCODE_0) {
    return std::to_string((key.scancode - SDL_SCANCODE_1 + 1) % 10);
  }
  if (key.scancode >= SDL_SCANCODE_A && key.scancode <= SDL_SCANCODE_Z) {
    const int place = key.scancode - SDL_SCANCODE_A;
    const bool isForeignLetter = key.sym > 0x7F && !(key.sym & SDLK_SCANCODE_MASK);
    if (isForeignLetter || SDL_GetScancodeFromKey(SDLK_a + place) == SDL_SCANCODE_UNKNOWN)
      return std::string(1, static_cast<char>('A' + place));
  }
  if (const auto named = kNames.find(key.sym); named != kNames.end()) return std::string(named->second);
  std::string name = SDL_GetKeyName(key.sym);  // "F5", "Keypad 7", "Escape", "A"
  std::erase(name, ' ');
  return name;
}

std::set<std::string, std::less<>> NamedKeys() {
  std::set<std::string, std::less<>> names;
  for (int code = 0; code < SDL_NUM_SCANCODES; ++code) {
    SDL_Keysym key{};
    key.scancode = static_cast<SDL_Scancode>(code);
    key.sym = SDL_GetKeyFromScancode(key.scancode);
    if (const std::string name = KeyName(key); name.size() > 1) names.insert(name);
  }
  return names;
}

constexpr int kButtons[] = {0, 0, 2, 1};  // SDL counts left, middle, right from 1

}  // namespace

struct Window::Machine : Referable {
  Program& program;
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  std::unique_ptr<OpenGL> graphics;
  const SDL_Point usual;  // its size, until the player changes it
  bool isSynchronised = true, isAiming = false;
  SDL_Cursor* aim = nullptr;                                            // the system's
  std::map<std::tuple<const Texture*, int, int>, ModelShot> unpainted;  // by their places

  Machine(Program& owner, const Setup& setup) : program(owner), usual{setup.width, setup.height} {
    SDL_SetHint(SDL_HINT_APP_NAME, setup.title.c_str());  // for the desktop's own lists
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_VIDEO_MINIMIZE_ON_FOCUS_LOSS, "0");
    if (setup.isHidden) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw SdlError("no screen was found");
    // Where none answers, SDL paints what nobody sees.
    if (!setup.isHidden && !std::getenv("SDL_VIDEODRIVER") &&
        SDL_GetCurrentVideoDriver() == std::string_view("offscreen")) {
      SDL_QuitSubSystem(SDL_INIT_VIDEO);
      throw std::runtime_error("your desktop does not let this user open a window, or there is none");
    }
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    unsigned flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    if (setup.isFullScreen) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
    window = SDL_CreateWindow(setup.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, usual.x,
                              usual.y, flags);
    if (window) PlaceUnmanaged(window, usual);
    if (window) context = SDL_GL_CreateContext(window);
    if (window && !context) {
      // The Raspberry Pi has no more, and it is enough.
      SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 1);
      context = SDL_GL_CreateContext(window);
    }
    if (!context) {
      const std::runtime_error error(fmt::format(
          "no window with OpenGL 3.1 could be opened: {}. If the graphics card is too old for it, write "
          "LIBGL_ALWAYS_SOFTWARE=1 before the command: then the processor paints",
          SDL_GetError()));
      Close();
      throw error;
    }
    try {
      graphics = std::make_unique<OpenGL>();
    } catch (...) {
      Close();
      throw;
    }
    if (!setup.isHidden) SDL_SetWindowMinimumSize(window, 800, 450);
    SDL_GL_SetSwapInterval(1);
    aim = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_CROSSHAIR);
  }

  ~Machine() {
    SDL_GL_MakeCurrent(window, context);
    graphics.reset();
    Close();
  }

  void Close() {
    if (aim) SDL_FreeCursor(aim);
    if (context) SDL_GL_DeleteContext(context);
    if (window) SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
  }

  Vec2 PixelSize() const {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    // A window that is put away may have no pixels at all.
    return {static_cast<float>(std::max(width, 1)), static_cast<float>(std::max(height, 1))};
  }

  void ReadInput() {
    Input& input = Input::Current();
    const bool isFullScreen = (SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP) != 0;
    if (const bool wanted = Picture::Current().isFullScreen; wanted != isFullScreen) {
      SDL_SetWindowFullscreen(window, wanted ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
      PlaceUnmanaged(window, usual);
    }
    if (const bool wanted = Picture::Current().isSynchronised; wanted != isSynchronised) {
      isSynchronised = wanted;
      SDL_GL_SetSwapInterval(wanted ? 1 : 0);
    }
    if (const bool wanted = std::exchange(Picture::Current().isAiming, false) && aim; wanted != isAiming) {
      isAiming = wanted;
      SDL_SetCursor(wanted ? aim : SDL_GetDefaultCursor());
    }
    // Nobody sees a window that is put away: ten frames a second are enough, unless something happens to it.
    constexpr unsigned kPutAway = SDL_WINDOW_MINIMIZED, kInUse = SDL_WINDOW_INPUT_FOCUS;
    if ((SDL_GetWindowFlags(window) & (kPutAway | kInUse)) == kPutAway) SDL_WaitEventTimeout(nullptr, 100);
    TakeEvents(input);
    input.screenSize = PixelSize();
  }

  // Mouse buttons, and keys that may bring the keyboard to another place of the interface. Held ones only do
  // so from a text field.
  static bool TurnsToAnother(const SDL_Event& event, bool isTyping) {
    if (event.type == SDL_MOUSEBUTTONDOWN || event.type == SDL_MOUSEBUTTONUP) return true;
    if (event.type != SDL_KEYDOWN || (event.key.repeat != 0 && !isTyping)) return false;
    const SDL_Keycode key = event.key.keysym.sym;
    return key == SDLK_TAB || key == SDLK_RETURN || key == SDLK_KP_ENTER || key == SDLK_ESCAPE;
  }

  // A frame has one place for the mouse and one for the keyboard. What comes after a press that may change
  // them waits for the next one, so that a quick hand meets what it aimed at, however slow the frames are. A
  // click or a tap waits for the text before it, which belongs to the field that it leaves.
  void TakeEvents(Input& input) {
    SDL_PumpEvents();
    bool hasTurned = false, hasWritten = false;
    const auto look = [](SDL_Event& event, SDL_eventaction action) {
      return SDL_PeepEvents(&event, 1, action, SDL_FIRSTEVENT, SDL_LASTEVENT) == 1;
    };
    for (SDL_Event event; look(event, SDL_PEEKEVENT);) {
      const bool aims =
          event.type == SDL_MOUSEMOTION || event.type == SDL_MOUSEBUTTONDOWN || event.type == SDL_KEYDOWN;
      const bool presses = event.type == SDL_MOUSEBUTTONDOWN || event.type == SDL_FINGERDOWN;
      if ((hasTurned && aims) || (hasWritten && presses)) return;
      hasTurned |= TurnsToAnother(event, input.isTyping);
      hasWritten |= input.isTyping && (event.type == SDL_TEXTINPUT || event.type == SDL_KEYDOWN);
      look(event, SDL_GETEVENT);
      Take(event, input);
    }
  }

  // SDL counts from the upper left corner, and on some screens in units of several pixels.
  Vec2 ToPixels(int x, int y) const {
    int width = 1, height = 1;
    SDL_GetWindowSize(window, &width, &height);
    const Vec2 size = PixelSize();
    return {static_cast<float>(x) * size.x / static_cast<float>(width),
            size.y - static_cast<float>(y) * size.y / static_cast<float>(height)};
  }

  void Take(const SDL_Event& event, Input& input) {
    switch (event.type) {
      case SDL_QUIT:
        return program.Quit();
      case SDL_KEYDOWN:
        if (event.key.keysym.sym == SDLK_RETURN && event.key.keysym.mod & KMOD_ALT) {
          if (event.key.repeat == 0) Picture::Current().isFullScreen ^= true;
          return;
        }
        return input.PressKey(KeyName(event.key.keysym), event.key.repeat != 0);
      case SDL_KEYUP:
        return input.ReleaseKey(KeyName(event.key.keysym));
      case SDL_TEXTINPUT:
        return input.Type(event.text.text);
      case SDL_MOUSEMOTION:
        input.mouse = ToPixels(event.motion.x, event.motion.y);
        return;
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP:
        return TakeButton(event.button, input);
      case SDL_MOUSEWHEEL:
        input.wheel +=
            event.wheel.preciseY * (event.wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -1.0f : 1.0f);
        return;
      case SDL_FINGERDOWN:
      case SDL_FINGERMOTION:
      case SDL_FINGERUP:
        return TakeFinger(event.tfinger, input);
      case SDL_APP_DIDENTERFOREGROUND:
        input.wokenAt = program.clock.RealTime();
        return;
      case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) input.ReleaseAll();
        if (event.window.event == SDL_WINDOWEVENT_ENTER) input.isMouseInside = true;
        if (event.window.event == SDL_WINDOWEVENT_LEAVE) input.isMouseInside = false;
        return;
      default:
        return;
    }
  }

  void TakeButton(const SDL_MouseButtonEvent& event, Input& input) const {
    if (event.button >= std::size(kButtons)) return;
    input.mouse = ToPixels(event.x, event.y);
    const int button = kButtons[event.button];
    event.state == SDL_PRESSED ? input.PressButton(button) : input.ReleaseButton(button);
  }

  void TakeFinger(const SDL_TouchFingerEvent& event, Input& input) const {
    const int id = static_cast<int>(event.fingerId);
    auto finger = std::find_if(input.fingers.begin(), input.fingers.end(),
                               [id](const auto& each) { return each.id == id; });
    if (finger == input.fingers.end()) {
      if (event.type != SDL_FINGERDOWN) return;
      finger = input.fingers.insert(finger, {.id = id, .wentDown = true});
    }
    finger->at = Vec2{event.x, 1 - event.y} * PixelSize();
    if (event.type == SDL_FINGERUP) finger->wentUp = true;
  }

  void Paint(const DrawList& list, OpenGL::Missing missing = OpenGL::Missing::StaysOut) const {
    const Vec2 size = PixelSize();
    SDL_GL_MakeCurrent(window, context);
    graphics->Draw(list, static_cast<int>(size.x), static_cast<int>(size.y), missing);
  }

  // A model is drawn only when its looks change, perhaps long before the next photo. That one paints it
  // first, so it may count as painted from now on.
  void KeepModels() {
    for (const ModelShot& shot : ModelShots::Current()) {
      unpainted[{shot.canvas.texture.get(), shot.area.x, shot.area.y}] = shot;
      if (shot.isPainted) *shot.isPainted = true;
    }
  }

  TexturePtr Capture() {
    const Vec2 size = PixelSize();
    for (auto& [place, shot] : std::exchange(unpainted, {})) ModelShots::Current().push_back(std::move(shot));
    Paint(Picture::Current().list(), OpenGL::Missing::IsWaitedFor);
    return OpenGL::Read(static_cast<int>(size.x), static_cast<int>(size.y));
  }

  // Between painting and showing.
  void Film() const {
    const Vec2 size = PixelSize();
    if (auto take = std::exchange(Picture::Current().film, nullptr))
      graphics->ReadLater(static_cast<int>(size.x), static_cast<int>(size.y), std::move(take));
    graphics->HandOver();
  }
};

Window::Window(Program& program, const Setup& setup) : machine_(std::make_unique<Machine>(program, setup)) {
  const Program::Use use(program);
  Machine& machine = *machine_;
  program.devices.Subscribe(machine, [&machine] { machine.ReadInput(); });
  Picture& picture = Picture::Current();
  picture.isFullScreen = setup.isFullScreen;
  if (!setup.paintsOnlyPhotos) {
    picture.ready.Subscribe(machine, [&machine](const DrawList& list) {
      machine.Paint(list);
      machine.Film();
      SDL_GL_SwapWindow(machine.window);
    });
  } else {
    picture.ready.Subscribe(machine, [&machine](const DrawList&) {
      machine.KeepModels();
      if (const auto take = std::exchange(Picture::Current().film, nullptr)) take(machine.Capture());
    });
  }
  picture.capture = [&machine] { return machine.Capture(); };
  Input& input = Input::Current();
  input.screenSize = machine.PixelSize();
  float dots = 0;  // SDL may write 0 when it fails, too
  if (SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(machine.window), &dots, nullptr, nullptr) == 0)
    input.dotsPerInch = dots;
  input.namedKeys = NamedKeys();
  input.readClipboard = [] {
    const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    return std::string(text ? text.get() : "");
  };
  input.writeClipboard = [](const std::string& text) { SDL_SetClipboardText(text.c_str()); };
}

Window::~Window() {
  const Program::Use use(machine_->program);
  Picture::Current().capture = nullptr;
  Input::Current().readClipboard = nullptr;
  Input::Current().writeClipboard = nullptr;
}

int Window::DrawCalls() const {
  return machine_->graphics->drawCalls();
}
