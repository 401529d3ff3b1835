#include "common/windows/MenuWindowGroup.h"

#include "engine/Scene.h"

void MenuWindowGroup::OnAfterFrame() {
  std::set<Ref<KitWindow>> open;
  KitWindow* newcomer = nullptr;
  for (KitWindow* window : scene().All<KitWindow>()) {
    if (!window->IsMenu() || !window->IsOpen()) continue;
    open.insert(window);
    if (!open_.contains(window)) newcomer = window;
  }
  if (newcomer && open.size() > 1) {
    for (const Ref<KitWindow>& window : open)
      if (window.Get() != newcomer) window->Close();
    open = {newcomer};
  }
  open_ = std::move(open);
}
