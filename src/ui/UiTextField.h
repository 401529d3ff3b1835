// One line that the player writes. It does what people expect: caret and selection by mouse and keys, whole
// words with Control, double click for a word, cut, copy and paste, undo, repeated keys.
//
// While a field has the keyboard, Input::isTyping is set and shortcuts leave the keys alone. A field that is
// hidden or destroyed meanwhile gives it back and reports it like any other.
#pragma once

#include <functional>

#include "ui/UiControl.h"
#include "ui/UiLabel.h"

class UiTextField : public UiControl, public HandlesDrag, public HandlesClick {
 public:
  Ref<UiLabel> label, placeholder;
  int limit = 0;  // UTF-16 units; 0: none
  bool isWholeNumber = false, isPassword = false;
  // Asked for each character that is typed or pasted: what to take in its place, or 0 for nothing.
  std::function<char32_t(char32_t)> filter;

  Event<> onSelected, onDeselected;
  Event<const std::string&> onChange;
  Event<const std::string&> onSubmit;  // Enter
  Event<const std::string&> onEnd;     // Enter, Escape, or another element was chosen

  // "Area" that clips, with "Placeholder", "Text", and what shows the selection and the caret.
  static UiTextField& Add(UiRect& parent, std::string name);

  const std::string& text() const { return text_; }
  void Set(std::string_view text);
  void SetSilently(std::string_view text);

  // Takes the keyboard, with the whole text selected.
  void Activate();
  void Deactivate();
  bool HasKeyboard() const { return hasKeyboard_; }

  // ---- The selection, in characters
  void SelectPart(int from, int to);
  std::string SelectedText() const;

  void OnDisable() override;
  void OnAfterFrame() override;
  void OnSelect() override;
  void OnDeselect() override;
  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerClick(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  std::string Describe() const override;

 private:
  struct State {
    std::u32string characters;
    int caret;
  };

  void HandleKeys();
  void HandleKey(const std::string& key, bool withShift, bool withControl);
  void Move(int to, bool selects);
  int WordEdge(int from, int step) const;
  // Replaces the selection.
  void Write(std::string_view text);
  void Change(State next);
  void GoBack(std::vector<State>& from, std::vector<State>& to);
  std::u32string Allowed(std::string_view text) const;
  int CaretAt(const PointerEvent& event) const;
  void PutCaret(const PointerEvent& event);
  void Show();
  void ShowCaret();

  std::string text_;
  std::u32string characters_;
  int caret_ = 0, anchor_ = 0;
  bool hasKeyboard_ = false;
  // A chat that activates its field while it hears of the last line gets it back after all have heard.
  bool isSubmitting_ = false, isReporting_ = false, comesBack_ = false;
  int64_t activeSince_ = 0;  // frame
  double caretMoved_ = 0;    // time
  std::vector<State> undo_, redo_;
  Ref<UiRect> selection_, caretMark_;
};
