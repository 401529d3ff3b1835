// The editor of the play screen: each panel has a golden frame by which the player drags it, and a row can be
// made a column. Enter saves, Escape takes it back; the settings open it:
//
//   if (auto* editor = HudConfigManager::Instance()) editor->StartConfiguring();
#pragma once

#include <vector>

#include "game/hud/HudLayout.h"

class HudConfigManager : public Component {
 public:
  static HudConfigManager& AddTo(UiRect& hud);
  static HudConfigManager* Instance();
  static bool IsConfiguring();

  // Begins with the minimap and the bars on their usual sides. Whoever cancels has them back on his own.
  void StartConfiguring();
  void SaveAndExitConfiguring();
  void CancelConfiguring();
  void Undo();
  void RecordUndo(UiRect& panel);

  void OnAfterFrame() override;

 private:
  void StopConfiguring();
  void ResetAllWhileConfiguring();
  void BuildToolbar();
  void BuildFrames();
  void BuildFrame(const HudLayout::Panel& panel);
  void ClearFrames();

  Ref<Object> blocker_;  // between the panels and the rest of the screen, while configuring
  std::vector<Ref<Object>> frames_;
  std::vector<std::pair<Ref<UiRect>, HudLayout::Place>> undo_;
};
