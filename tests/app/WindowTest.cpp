#include "app/Window.h"

#include <SDL2/SDL.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/Input.h"
#include "render/Picture.h"
#include "ui/UiCanvas.h"
#include "ui/UiControl.h"
#include "ui/UiImage.h"
#include "ui/UiTextField.h"

namespace {

struct WindowTest : testing::Test {
  Program program{{}};
  Window window{program, {.width = 64, .height = 32, .isHidden = true}};

  // What one frame makes of a texture that covers the area.
  static void AddSquare(DrawList& list, Rect area, TexturePtr texture, Color color,
                        const Material& material = {}, std::optional<Rect> clip = {}) {
    list.Begin({.number = list.items().size()}, std::move(texture), material, clip);
    list.AddQuads(std::vector<DrawVertex>{{area.min, {0, 0}, color},
                                          {{area.max.x, area.min.y}, {1, 0}, color},
                                          {area.max, {1, 1}, color},
                                          {{area.min.x, area.max.y}, {0, 1}, color}});
  }
  std::vector<int> PixelAt(int x, int y) {
    const TexturePtr picture = Picture::Current().Capture();
    const auto pixels = picture->Pixels().subspan((static_cast<size_t>(y) * picture->width() + x) * 4, 3);
    return {pixels.begin(), pixels.end()};
  }
  static void Send(SDL_Event event) { SDL_PushEvent(&event); }
  static void SendKey(SDL_Scancode place, SDL_Keycode sign, bool isDown = true) {
    SDL_Event event{
        .key = {.type = isDown ? SDL_KEYDOWN : SDL_KEYUP, .keysym = {.scancode = place, .sym = sign}}};
    Send(event);
  }
};

TEST_F(WindowTest, ColoursMultiplyThenClampThenBlend) {
  const auto grey = std::make_shared<Texture>(1, 1, std::vector<uint8_t>{100, 100, 100, 255});
  const auto faint = std::make_shared<Texture>(1, 1, std::vector<uint8_t>{200, 0, 0, 128});
  Picture::Current().drawInterface.SubscribeForever([&](DrawList& list) {
    list.background = Color::Hex(0x000064);
    AddSquare(list, {{0, 0}, {10, 32}}, grey, {2, 4, 1, 1});
    AddSquare(list, {{10, 0}, {20, 32}}, faint, {});
    AddSquare(list, {{20, 0}, {30, 32}}, grey, {1, 1, 1, 1}, {.kind = Material::Kind::Brighten});
    AddSquare(list, {{0, 0}, {64, 32}}, nullptr, {1, 1, 1, 1}, {}, Rect{{40, 16}, {50, 32}});
  });
  program.RunFrame();
  EXPECT_THAT(PixelAt(5, 5), testing::ElementsAre(200, 255, 100));
  EXPECT_THAT(PixelAt(15, 5), testing::ElementsAre(testing::AllOf(testing::Ge(99), testing::Le(101)), 0, 50));
  EXPECT_THAT(PixelAt(25, 5), testing::ElementsAre(100, 100, 200));
  EXPECT_THAT(PixelAt(45, 20), testing::ElementsAre(255, 255, 255));
  EXPECT_THAT(PixelAt(45, 10), testing::ElementsAre(0, 0, 100));  // clipped, counted from below
}

TEST_F(WindowTest, ChangedPixelsShowInTheNextPicture) {
  const auto texture = std::make_shared<Texture>(2, 2, Texture::Look{.smooth = false});
  Picture::Current().drawInterface.SubscribeForever([&](DrawList& list) {
    AddSquare(list, {{0, 0}, {32, 32}}, texture, {});
  });
  program.RunFrame();
  EXPECT_THAT(PixelAt(20, 20), testing::ElementsAre(0, 0, 0));
  texture->Write({1, 1, 1, 1}, std::vector<uint8_t>{1, 2, 3, 255});
  program.RunFrame();
  EXPECT_THAT(PixelAt(20, 20), testing::ElementsAre(1, 2, 3));
  EXPECT_THAT(PixelAt(5, 20), testing::ElementsAre(0, 0, 0));
}

TEST_F(WindowTest, AFilmGetsEachPictureWhenTheDeviceHasIt) {
  float red = 0;
  Picture::Current().drawInterface.SubscribeForever([&](DrawList& list) {
    list.background = {red / 255, 0, 0, 1};
  });
  std::vector<int> film;
  for (; film.size() < 5; ++red) {
    if (red < 5)
      Picture::Current().film = [&](const TexturePtr& frame) { film.push_back(frame->Pixels()[0]); };
    program.RunFrame();
  }
  EXPECT_THAT(film, testing::ElementsAre(0, 1, 2, 3, 4));
}

TEST_F(WindowTest, KeysKeepTheirNamesOnEveryKeyboard) {
  SendKey(SDL_SCANCODE_Q, SDLK_a);                           // French
  SendKey(SDL_SCANCODE_I, static_cast<SDL_Keycode>(0x131));  // Turkish ı
  SendKey(SDL_SCANCODE_W, static_cast<SDL_Keycode>(0x446));  // Russian ц
  SendKey(SDL_SCANCODE_1, SDLK_AMPERSAND);                   // French, without shift
  SendKey(SDL_SCANCODE_KP_7, SDLK_KP_7);
  SendKey(SDL_SCANCODE_RETURN, SDLK_RETURN);
  std::vector<std::string> keys;
  program.beforeInterface.SubscribeForever([&] {
    for (const KeyStroke& stroke : Input::Current().keyStrokes()) keys.push_back(stroke.key);
  });
  program.RunFrame();
  EXPECT_THAT(keys, testing::ElementsAre("A", "I", "W", "1", "Keypad7", "Enter"));
}

TEST_F(WindowTest, InputLastsOneFrameAndWhatIsHeldLasts) {
  SendKey(SDL_SCANCODE_F5, SDLK_F5);
  Send({.button = {
            .type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_RIGHT, .state = SDL_PRESSED, .x = 10, .y = 2}});
  Send({.wheel = {.type = SDL_MOUSEWHEEL, .preciseY = -1.5f}});
  Input& input = Input::Current();
  int wentDown = 0;
  float wheel = 0;
  program.beforeInterface.SubscribeForever([&] {
    wentDown += input.WentDown("F5") + input.ButtonWentDown(1);
    wheel += input.wheel;
  });
  program.RunFrame();
  program.RunFrame();
  EXPECT_EQ(wentDown, 2);
  EXPECT_EQ(wheel, -1.5f);
  EXPECT_EQ(input.mouse, (Vec2{10, 30}));
  EXPECT_TRUE(input.IsHeld("F5"));
  EXPECT_TRUE(input.IsButtonHeld(1));
  Send({.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_FOCUS_LOST}});
  program.RunFrame();
  EXPECT_FALSE(input.IsHeld("F5"));
  EXPECT_FALSE(input.IsButtonHeld(1));
}

TEST_F(WindowTest, AQuickHandMeetsWhatItAimedAt) {
  const auto move = [](int x) { Send({.motion = {.type = SDL_MOUSEMOTION, .x = x, .y = 2}}); };
  const auto button = [](uint32_t type, int x) {
    const uint8_t state = type == SDL_MOUSEBUTTONDOWN ? SDL_PRESSED : SDL_RELEASED;
    Send({.button = {.type = type, .button = SDL_BUTTON_LEFT, .state = state, .x = x, .y = 2}});
  };
  move(5);
  button(SDL_MOUSEBUTTONDOWN, 10);
  move(20);
  button(SDL_MOUSEBUTTONUP, 30);
  button(SDL_MOUSEBUTTONDOWN, 30);
  move(40);
  std::vector<float> downs, ups;
  program.beforeInterface.SubscribeForever([&] {
    const Input& input = Input::Current();
    if (input.ButtonWentDown(0)) downs.push_back(input.mouse.x);
    if (input.ButtonWentUp(0)) ups.push_back(input.mouse.x);
  });
  for (int frame = 0; frame < 4; ++frame) program.RunFrame();
  EXPECT_THAT(downs, testing::ElementsAre(10, 30));
  EXPECT_THAT(ups, testing::ElementsAre(30));
  EXPECT_EQ(Input::Current().mouse.x, 40);
}

// On a slow machine they come faster than the frames.
TEST_F(WindowTest, AKeyThatIsHeldDoesNotHoldUpTheMouse) {
  for (int i = 0; i < 20; ++i) {
    SDL_Event tab{.key = {.type = SDL_KEYDOWN, .keysym = {.scancode = SDL_SCANCODE_TAB, .sym = SDLK_TAB}}};
    tab.key.repeat = i > 0;
    Send(tab);
  }
  Send({.motion = {.type = SDL_MOUSEMOTION, .x = 40, .y = 2}});
  for (int frame = 0; frame < 3; ++frame) program.RunFrame();
  EXPECT_EQ(Input::Current().mouse.x, 40);
}

TEST_F(WindowTest, QuickTypingGoesOnInTheNextField) {
  UiRect& hud = UiCanvas::AddOverScreen(program.scene, "Hud").rect();
  UiTextField& name = UiTextField::Add(hud, "Name");
  UiTextField& password = UiTextField::Add(hud, "Password");
  name.Activate();
  program.RunFrame();
  const auto type = [](SDL_Scancode place, SDL_Keycode sign) {
    SendKey(place, sign);
    SDL_Event event{.text = {.type = SDL_TEXTINPUT}};
    event.text.text[0] = static_cast<char>(sign);
    Send(event);
  };
  type(SDL_SCANCODE_A, SDLK_a);
  SendKey(SDL_SCANCODE_TAB, SDLK_TAB);
  type(SDL_SCANCODE_B, SDLK_b);
  type(SDL_SCANCODE_C, SDLK_c);
  for (int frame = 0; frame < 3; ++frame) program.RunFrame();
  EXPECT_EQ(name.text(), "a");
  EXPECT_EQ(password.text(), "bc");
}

TEST(Window, ClicksReachAnInterfaceThatIsOlderThanIt) {
  Program program{{}};
  UiRect& hud = UiCanvas::AddOverScreen(program.scene, "Hud").rect();
  hud.object().Add<UiImage>().isPointerTarget = true;
  int clicks = 0;
  hud.object().Add<UiButton>().onClick.SubscribeForever([&] { ++clicks; });
  const Window window(program, {.width = 64, .height = 32, .isHidden = true});
  for (const bool isDown : {true, false}) {
    SDL_Event event{.button = {.button = SDL_BUTTON_LEFT, .x = 10, .y = 2}};
    event.type = isDown ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP;
    event.button.state = isDown ? SDL_PRESSED : SDL_RELEASED;
    SDL_PushEvent(&event);
    program.RunFrame();
  }
  EXPECT_EQ(clicks, 1);
}

TEST(Window, NeedsAScreen) {
  setenv("DISPLAY", "nowhere:0", true);
  unsetenv("SDL_VIDEODRIVER");
  SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,offscreen");
  Program program{{}};
  EXPECT_THROW(Window(program, {.width = 64, .height = 32}), std::runtime_error);
}

TEST(Window, OpenGL31IsEnough) {
  setenv("MESA_GL_VERSION_OVERRIDE", "3.1", true);
  Program program{{}};
  const Window window(program, {.width = 64, .height = 32, .isHidden = true});
  Picture::Current().drawInterface.SubscribeForever(
      [](DrawList& list) { list.background = Color::Hex(0x112233); });
  program.RunFrame();
  EXPECT_THAT(Picture::Current().Capture()->Pixels().first(3), testing::ElementsAre(0x11, 0x22, 0x33));
}

// The last letter of a password, on a slow machine.
TEST_F(WindowTest, WhatWasTypedBeforeAClickIsWritten) {
  UiTextField& field = UiTextField::Add(UiCanvas::AddOverScreen(program.scene, "Hud").rect(), "Password");
  const std::vector<SDL_Event> click = {
      {.button = {.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_LEFT, .state = SDL_PRESSED, .x = 1}}};
  const std::vector<SDL_Event> tap = {{.tfinger = {.type = SDL_FINGERDOWN}},
                                      {.tfinger = {.type = SDL_FINGERUP}}};
  for (const auto& press : {click, tap}) {
    field.Set("");
    field.Activate();
    program.RunFrame();
    SendKey(SDL_SCANCODE_T, SDLK_t);
    Send({.text = {.type = SDL_TEXTINPUT, .text = "t"}});
    std::ranges::for_each(press, Send);
    for (int frame = 0; frame < 2; ++frame) program.RunFrame();
    EXPECT_EQ(field.text(), "t");
    EXPECT_FALSE(field.HasKeyboard());
  }
  SendKey(SDL_SCANCODE_W, SDLK_w);
  Send({.button = {.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_RIGHT, .state = SDL_PRESSED}});
  program.RunFrame();
  EXPECT_TRUE(Input::Current().IsButtonHeld(1)) << "the keys of a ship hold up no click";
}

}  // namespace
