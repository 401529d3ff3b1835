// What drifts on the sea until a captain comes near: chests and glitter. The server looks for captains in
// reach ten times a second; the first whom the loot accepts has it.
#pragma once

#include <string>
#include <vector>

#include "engine/Event.h"
#include "net/NetworkComponent.h"

class SeaLoot : public NetworkComponent {
 public:
  Synced<std::string> kind{this};  // its id in the catalogue
  Synced<bool> isTaken{this, &SeaLoot::OnTaken};

  // How it looks on the water, or once somebody has taken it.
  struct Look {
    std::vector<std::string> frames;
    float framesPerSecond = 8;
    float secondsToBurst = 0;
    bool hasCoins = false;
    std::string model{};  // in place of the frames, where it can be seen
  };
  virtual Look LookOf(bool isOpen) const = 0;
  // Clients: also when it comes into sight.
  Event<> lookChanged;

  void OnServerStart() override;
  void OnClientStart() override { lookChanged.Raise(); }

 protected:
  virtual float Reach() const = 0;
  // The nearest first; none of them is sunk. Whoever takes the loot says so with Take().
  virtual void OnCaptainsNear(const std::vector<Object*>& captains) = 0;
  // Drifts on for so long, for others to see it open.
  void Take(double secondsToGo);

 private:
  void LookForCaptains();
  void OnTaken(bool, bool) { lookChanged.Raise(); }
};

class Scene;
void RegisterSeaLoot(Scene& scene);
