// Keys on the screen, for text fields that were chosen with a finger. A line over them shows what one writes,
// wherever the field is.
#pragma once

#include <string>
#include <string_view>

#include "engine/Program.h"
#include "ui/UiLabel.h"

class UiTextField;

class TouchKeyboard : public Component {
 public:
  static void Start(Program& program);

  void OnAfterFrame() override;

 private:
  enum class Page { Small, Capitals, Signs };
  void Show(Page page);
  float AwayFromField() const;
  void AddKey(UiRect& row, std::string label, float width, std::string key, std::string text);
  void AddPageKey(UiRect& row, std::string label, Page page);
  void Press(const std::string& key, const std::string& text);

  Page page_ = Page::Small;
  Ref<UiRect> board_;
  Ref<UiLabel> line_;
};
