// A captain seen over his shoulder: the camera follows his ship, and a bar above tells who it is and leads on
// to the next one. The server carries the own ship along.
#pragma once

#include <string>

#include "common/windows/UiKit.h"
#include "game/staff/view/StaffDesk.h"

class AdminSpectate : public Component {
 public:
  static void AddTo(UiRect& hud);

  static void Request(int32_t accountId) { OrderStaff<&AdminSystem::CmdAdminSpectate>(accountId); }
  bool IsActive() const { return target_ > 0; }

  void OnFrame() override;
  void OnDestroy() override;

 private:
  void SetTarget(int32_t accountId, const std::string& name);
  void Stop();
  // The next of those who are online, by name, or with −1 the one before.
  void Cycle(int32_t step);
  // Among the ships and names that are drawn.
  enum class Place { AsEver, Beneath };
  static void PutOwnShip(Place place);
  void Build();
  void Refresh();

  int32_t target_ = 0;
  std::string name_;
  std::vector<int32_t> online_;
  double nextLook_ = 0;  // for the ship, which may not be here yet
  Ref<UiRect> bar_;
  Ref<Object> escape_;
  Ref<UiLabel> title_, info_;
};
