// The elements of the screen by their names, as tests read and press them. One that is missing fails the test
// with its name:
//
//   PressButton("Reset");
//   EXPECT_EQ(OnScreen<UiLabel>("Result").text, "600.000");
#pragma once

#include <stdexcept>
#include <string>

#include "engine/Object.h"
#include "engine/Scene.h"

template <class Part>
Part& OnScreen(std::string_view name, Object::Which which = Object::Which::ActiveOnly) {
  const Scene& scene = Scene::Current();
  if (const Object* element = scene.FindByName(name, which)) {
    if (auto* part = element->Get<Part>()) return *part;
    throw std::runtime_error(std::string(name) + " has no " + std::string(ClassName<Part>()));
  }
  const bool isHidden = scene.FindByName(name, Object::Which::All);
  throw std::runtime_error(std::string(name) + (isHidden ? " is not shown now" : " is not on the screen"));
}

// Clicks where the player sees it, and lets so much time pass. Entries of the top bar's menus are pressed in
// their closed menus.
void PressButton(std::string_view name, double seconds = 1.5);
