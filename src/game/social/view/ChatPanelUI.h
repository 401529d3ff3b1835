// The chat over the sea: four tabs with their last lines, and a field to write in. What it shows stands in
// the ChatHistory. It is closed until the player opens it from the menus.
#pragma once

#include <array>
#include <deque>
#include <string>

#include "game/social/ChatHistory.h"
#include "ui/UiControl.h"

class UiLabel;
class UiScroll;
class UiTextField;

class ChatPanelUI : public Component {
 public:
  // With its entry in the menus.
  static ChatPanelUI& AddTo(UiRect& hud);

  void Toggle();
  void Show();
  void Hide();
  void SetChannel(int32_t channel);
  // Leaves the player where he only has to write the message.
  void StartWhisper(const std::string& playerName);

  void OnFrame() override;

 private:
  // Closes what lies over it. False when nothing does.
  bool Uncover() const;
  void Build(UiRect& hud);
  void BuildHeader(UiRect& panel);
  void BuildInput(UiRect& panel);
  void ShowHowToSend();
  bool IsOpen() const;
  void ShowChannel(int32_t channel);
  void Focus();
  void SendMessageFromInput(const std::string& text);

  void OnLine(const ChatHistory::Line& line, int32_t channel);
  void AppendLine(const ChatHistory::Line& line);
  void RebuildLines();
  void PlaceLines();

  Ref<UiRect> root_;
  std::array<Ref<UiButton>, ChatChannel::Count> tabs_;
  std::array<bool, ChatChannel::Count> unread_{};
  bool hasNewsForMe_ = false;

  Ref<UiTextField> input_;
  Ref<UiScroll> scroll_;
  std::deque<Ref<UiLabel>> lines_;
  bool mustPlace_ = false;
  float placedWidth_ = 0;
};
