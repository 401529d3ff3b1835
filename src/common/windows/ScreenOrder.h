// What lies over what on the screen, from the back to the front: for UiCanvas::PutAbove and AddOverScreen.
// The play screen itself has 0; an open list of choices lies over all but the last three.
#pragma once

namespace ScreenOrder {

enum : int {
  TouchControls = 10,
  TopBar = 500,
  Titles = 600,
  Windows = 690,
  StockLists = 695,  // beside the ship
  Spectate = 699,
  WindowsOfWindows = 900,  // those that another one opens
  StaffWindows = 1200,

  // No window may hide these.
  Company = 1700,
  LogoutCountdown = 1800,
  HudEditor = 1850,  // and its panels and toolbar, one higher each
  TalismanCountdown = 1880,
  Notices = 1890,
  OpenMenus = 1892,
  DeathScreen = 1896,
  RestartCountdown = 1900,
  RestartWarning = 1901,
  DraggedGoods = 1910,

  Tooltip = 6000,
  TouchKeyboard = 31'000,
  BootCover = 32'766,
  LoadingScreen = 32'767,
};

}  // namespace ScreenOrder
