#include "game/accounts/view/FlagWindow.h"

#include <algorithm>

#include "base/Text.h"
#include "common/PlainLetters.h"
#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "common/windows/KeepWriting.h"
#include "engine/Scene.h"
#include "game/accounts/FlagDatabase.h"
#include "game/accounts/PlayerShipProfileOnline.h"

namespace {

void Choose(const std::string& code) {
  if (auto* profile = OfOwnShip<PlayerShipProfileOnline>())
    profile->ToServer<&PlayerShipProfileOnline::CmdSelectFlag>(code);
}

}  // namespace

void FlagWindow::OpenIn(Scene& scene) {
  auto* window = scene.First<FlagWindow>();
  (window ? *window : scene.Add("FlagWindow").Add<FlagWindow>()).Open();
}

void FlagWindow::BuildContent(UiRect& body) {
  UiImage& flag = Panel("CurrentFlag", body);
  flag.keepsAspect = true;
  flag.mode = SpriteMode::Simple;
  Box(flag.rect(), 12, 2, 56, 40);
  flag_ = flag;
  UiLabel& chosen = Label("Current", body, "", 17, UiKit::Title);
  Box(chosen.rect(), 80, 2, -220, 40);
  chosen_ = chosen;
  UiButton& remove = UiKit::Btn("Clear", body, HudUi::L("Bayrağı kaldır", "Remove flag"),
                                UiKit::Variant::Danger, {*this, [] { Choose(""); }});
  remove.rect().Put({1, 1}, {1, 1}, {0, -2}, {200, 40});
  remove_ = remove;
  UiTextField& search = UiTextField::Add(body, "FlagSearch");
  UiKit::StyleInput(&search);
  search.placeholder->text = HudUi::L("Ülke ara…", "Search country…");
  search.onChange.Subscribe(*this, [this](const std::string& text) { Filter(text); });
  Box(search.rect(), 0, 50, 0, 38);
  KeepWriting(search);
  search_ = search;
  UiRect& well = Panel("Well", body).rect();
  Box(well, 0, 96, 0, 0);
  UiScroll& scroll = UiKit::Scroll("Flags", well);
  scroll.rect().Stretch(8, 8, 6, 8);
  Cells(*scroll.content, 6, {118, 108});
  none_ = UiKit::Txt("None", well, HudUi::L("Böyle bir ülke yok.", "There is no such country."), 16,
                     UiKit::Sub, {TextSide::Center, TextHeight::Middle});
  none_->rect().Stretch(20, 0, 20, 0);
  none_->object().SetActive(false);
  cells_.clear();
  language_.reset();
  for (size_t i = 0; i < FlagDatabase::Count(); ++i) AddFlag(*scroll.content, FlagDatabase::CodeAt(i));
}

void FlagWindow::AddFlag(UiRect& grid, const std::string& code) {
  UiButton& cell = UiKit::Tab("F_" + code, grid, "", {*this, [code] { Choose(code); }});
  UiImage& flag = UiKit::Img("Flag", cell.rect());
  flag.keepsAspect = true;
  flag.sprite = FlagDatabase::Get(code);
  Box(flag.rect(), 14, 8, -14, 64);
  UiLabel& label =
      UiKit::Txt("Name", cell.rect(), "", 14, UiKit::Text, {TextSide::Center, TextHeight::Middle});
  label.style.wraps = true;
  label.style.minSize = 9;
  Box(label.rect(), 4, 74, -4, 32);
  cells_.push_back({*cell.object().Get<UiImage>(), label, code, {}});
}

void FlagWindow::NameFlags() {
  if (std::exchange(language_, HudUi::Lang()) == HudUi::Lang()) return;
  for (Cell& cell : cells_) {
    cell.name->text = FlagDatabase::Name(cell.code);
    cell.key = PlainLetters(cell.name->text + " " + cell.code);
  }
  std::ranges::sort(cells_, {}, &Cell::key);
  for (const Cell& cell : cells_) cell.card->object().MoveToEnd();
}

void FlagWindow::Filter(std::string_view wanted) {
  const std::string key = PlainLetters(Trim(wanted));
  StartAtTop(cells_.front().card->rect());
  bool isFound = false;
  for (const Cell& cell : cells_) {
    const bool fits = cell.key.find(key) != std::string::npos;
    cell.card->object().SetActive(fits);
    isFound |= fits;
  }
  none_->object().SetActive(!isFound);
}

void FlagWindow::ShowNow() {
  NameFlags();
  const auto* profile = OfOwnShip<PlayerShipProfileOnline>();
  const std::string code = profile ? profile->flagCode.Get() : "";
  chosen_->text = code.empty() ? HudUi::L("Bayrak seçilmedi", "No flag selected")
                               : HudUi::L("Seçili bayrak: ", "Selected flag: ") + FlagDatabase::Name(code);
  flag_->sprite = FlagDatabase::Get(code);
  flag_->SetEnabled(flag_->sprite != nullptr);
  remove_->isInteractable = !code.empty();
  for (const Cell& cell : cells_) UiKit::Set(cell.card.Get(), cell.code == code ? "tab_on" : "card");
}
