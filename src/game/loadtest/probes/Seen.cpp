#include "game/loadtest/probes/Seen.h"

#include "base/Text.h"
#include "common/windows/LogbookPanelUI.h"
#include "engine/Scene.h"
#include "ui/UiControl.h"
#include "ui/UiLabel.h"

std::vector<Object*> Seen::All(std::string_view path) {
  std::vector<Object*> found;
  for (const std::string_view name : Split(path, '/')) {
    std::vector<UiRect*> candidates;
    if (found.empty()) candidates = Scene::Current().All<UiRect>();
    for (const Object* parent : std::exchange(found, {})) {
      const auto below = parent->GetAllBelow<UiRect>();
      candidates.insert(candidates.end(), below.begin() + 1, below.end());
    }
    for (const UiRect* rect : candidates) {
      if (rect->object().name() == name) found.push_back(&rect->object());
    }
    if (found.empty()) break;
  }
  return found;
}

Object* Seen::Find(std::string_view path, size_t number) {
  const auto all = All(path);
  return number < all.size() ? all[number] : nullptr;
}

bool Seen::CanPress(std::string_view path, size_t number) {
  const Object* element = Find(path, number);
  const auto* control = element ? element->Get<UiControl>() : nullptr;
  return control && control->AcceptsInput();
}

std::string Seen::Read(const Object* element) {
  std::string texts;
  if (!element) return texts;
  for (const UiLabel* label : element->GetAllBelow<UiLabel>()) {
    if (!label->text.empty()) texts += (texts.empty() ? "" : " ") + label->text;
  }
  return texts;
}

std::string Seen::NewestNotice() {
  const auto entries = Scene::Current().First<LogbookPanelUI>()->GetEntriesNewestFirst();
  return entries.empty() ? "(none)" : entries.front().message;
}
