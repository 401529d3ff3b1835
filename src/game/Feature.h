// What one feature gives the game: a captain's ship, the sea and the play screen are made of such parts.
// Every feature has a file of its own, which ends in Feature.cpp and lies in the folder of its area. The
// build finds it there, so no list names it:
//
//   // game/social/ChatFeature.cpp
//   extern const Feature ChatFeature = {
//       .addToShip = [](Object& ship) { ship.Add<PlayerChatOnline>(); },
//       .addToScreen = [](Scene&, UiRect& hud) { ChatPanelUI::AddTo(hud); }};
#pragma once

#include <vector>

class Object;
class Program;
class Scene;
class UiRect;

struct Feature {
  // Before the first scene: templates, which server and clients need alike, and what lives as long as the
  // program.
  void (*addToProgram)(Program& program) = nullptr;
  // Every captain's, on the server and on all clients. Modules of the account load in this order.
  void (*addToShip)(Object& ship) = nullptr;
  // What stands on the sea from the start, on the server and on clients. A client without it cannot join.
  void (*addToSea)(Scene& sea) = nullptr;
  // Only where somebody plays: windows, and elements of the play screen. Later ones lie over earlier ones.
  void (*addToScreen)(Scene& sea, UiRect& hud) = nullptr;
  // Lower ones come first. Of equal ones the path of the file decides, so the order is the same everywhere.
  int order = 0;
};

const std::vector<const Feature*>& AllFeatures();
