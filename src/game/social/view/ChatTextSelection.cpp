#include "game/social/view/ChatTextSelection.h"

#include <algorithm>

#include "base/Text.h"
#include "engine/Input.h"
#include "engine/ProgramLocal.h"
#include "ui/UiLabel.h"

namespace {

const ProgramLocal<Ref<ChatTextSelection>> activeSelection;

// What players wrote reads no tags, so a mark ends that before it and begins it again behind.
void Insert(std::string& text, size_t at, const std::string& tag) {
  const size_t opened = text.substr(0, at).rfind("<noparse>"),
               closed = text.substr(0, at).rfind("</noparse>");
  const bool isInert = opened != text.npos && (closed == text.npos || closed < opened);
  text.insert(at, isInert ? "</noparse>" + tag + "<noparse>" : tag);
}

}  // namespace

void ChatTextSelection::OnDragBegin(const PointerEvent& event) {
  start_ = Sibling<UiLabel>()->CharacterNear(event.pressPosition);
}

void ChatTextSelection::OnDrag(const PointerEvent& event) {
  const int end = Sibling<UiLabel>()->CharacterNear(event.position);
  if (start_ >= 0 && end >= 0) Highlight(std::min(start_, end), std::max(start_, end));
}

void ChatTextSelection::Clear() {
  if (!originalText_.empty()) Sibling<UiLabel>()->text = std::exchange(originalText_, {});
  plainText_.clear();
  start_ = -1;
}

void ChatTextSelection::Highlight(int from, int to) {
  auto& label = *Sibling<UiLabel>();
  if (originalText_.empty()) originalText_ = label.text;
  label.text = originalText_;
  const auto& characters = label.Layout().characters;
  const auto first = characters.begin() + from, last = characters.begin() + to;
  plainText_.clear();
  for (auto each = first; each <= last; ++each) AppendCharacter(plainText_, each->code);
  const size_t begin = first->source;
  size_t end = last->source;
  NextCharacter(originalText_, end);
  Insert(label.text, end, "</mark>");
  Insert(label.text, begin, "<mark=#3399FF55>");
  *activeSelection = *this;
}

void ChatTextSelection::CopyActiveSelectionToClipboard() {
  const ChatTextSelection* selection = activeSelection->Get();
  if (selection && !selection->plainText_.empty()) Input::Current().SetClipboardText(selection->plainText_);
}
