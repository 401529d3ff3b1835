// What administrators do to the whole sea and to themselves: jump over the grid of maps, see who is online,
// bring ships, announce, restart. It comes in the panel's place and gives it back.
#pragma once

#include <map>

#include "common/windows/KitWindow.h"
#include "game/staff/view/StaffDesk.h"

class AdminToolsWindow : public KitWindow {
 public:
  static void OpenIn(Scene& scene);
  bool IsMenu() const override { return false; }

  void OnCreate() override;
  void OnFrame() override;

 protected:
  TitlePair Title() const override { return {"Admin Araçları", "Admin Tools"}; }
  Vec2 Size() const override { return {1180, 720}; }
  int SortOrder() const override { return ScreenOrder::StaffWindows; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;
  void ShowNow() override;
  void Tick() override;

 private:
  // ---- Maps: a click sends the player himself, or the selected captain
  void BuildMaps(UiRect& column);
  void AddMap(UiRect& column, int32_t mapNumber, int32_t mapLayer, std::string label, float x, float y,
              float width, float height);
  void ClickMap(int32_t mapNumber, int32_t mapLayer);
  void SendSelected(bool sendsSelected);
  void ShowMaps();

  // ---- Who is online
  void BuildOnline(UiRect& column);
  void RequestOnline();
  void ShowOnline();
  void AddCaptain(const AdminSystem::OnlineCaptain& captain);
  void Pick(const AdminSystem::OnlineCaptain& captain);

  // ---- Himself and the server
  void BuildSelf(UiRect& column);
  void BuildNpcs(UiRect& column);
  void BuildServer(UiRect& column);
  std::string ClickTeleportText() const;
  void TeleportToClick();

  bool sendsSelected_ = false, clickTeleports_ = false;
  bool returnsToPanel_ = false;
  std::vector<AdminSystem::OnlineCaptain> online_;
  double nextRequest_ = 0;

  Ref<UiButton> me_, selected_, clickTeleport_;
  Ref<UiLabel> target_, map_, footer_;
  std::map<std::string, Ref<UiButton>> maps_;
  Ref<UiTextField> search_;
  Ref<UiRect> captains_;
};
