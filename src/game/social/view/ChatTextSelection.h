// On a line of the chat: the mouse is drawn across a part of it to mark it, and Ctrl + C copies what is
// marked.
#pragma once

#include <string>

#include "ui/PointerEvent.h"

class ChatTextSelection : public Component, public HandlesPress, public HandlesDrag {
 public:
  // Of the line that was marked last.
  static void CopyActiveSelectionToClipboard();

  void OnPointerDown(const PointerEvent&) override { Clear(); }
  void OnDragBegin(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;

 private:
  void Clear();
  void Highlight(int from, int to);

  std::string plainText_;     // of the part that is marked
  std::string originalText_;  // while a part is marked
  int start_ = -1;            // character
};
