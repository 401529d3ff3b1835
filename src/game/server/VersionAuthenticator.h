// Before a connection counts, client and server compare versions and the fingerprint of their network
// protocol. The lowest version that is let in is the server's own, or what the file of the setting
// "minClientVersionFile" says; that file may change while the server runs.
#pragma once

#include <map>
#include <string>

#include "engine/Routine.h"
#include "net/Network.h"

class VersionAuthenticator : public NetworkAuthenticator {
 public:
  struct VersionHelloMessage {
    std::string version, protocol;
  };
  struct VersionResultMessage {
    bool accepted = false;
    std::string requiredVersion;
    std::optional<std::string> reason;
  };

  float serverTimeoutSeconds = 45;

  void OnServerAuthenticate(Connection& connection) override;
  void OnClientAuthenticate() override;
  void OnFrame() override;

  // When the server starts.
  static void Open(Component& server);
  static std::string ServerMinVersion();
  // Made once, from everything that this program can say on the network.
  static const std::string& ProtocolFingerprint();

 private:
  void OnHello(Connection& connection, const VersionHelloMessage& hello);
  void OnResult(const VersionResultMessage& result);

  std::map<Ref<Connection>, double> pending_;  // by when they must have said hello
};
