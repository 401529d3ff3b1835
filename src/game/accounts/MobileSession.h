// A telephone's game sleeps in its player's pocket, and has lost its line when he takes it out. The login screen
// then signs him in again by itself.
#pragma once

class MobileSession {
 public:
  // The line has ended, and the server gave no reason.
  static void OnClientDisconnected();
  // Says once whether the login screen should connect again.
  [[nodiscard]] static bool ConsumePendingReconnect();
};
