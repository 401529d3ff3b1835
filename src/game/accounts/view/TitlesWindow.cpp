#include "game/accounts/view/TitlesWindow.h"

#include <algorithm>

#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/accounts/PlayerTitles.h"
#include "game/hud/TopBarDrawers.h"

namespace {

void Select(std::string_view id) {
  if (auto* profile = OfOwnShip<PlayerShipProfileOnline>())
    profile->ToServer<&PlayerShipProfileOnline::CmdSelectTitle>(std::string(id));
}

}  // namespace

TitlesWindow& TitlesWindow::AddTo(Scene& scene) {
  auto& window = scene.Add("TitlesWindow").Add<TitlesWindow>();
  TopBarDrawers::Offer("TitlesButton", {window, [&window] { window.Toggle(); }});
  return window;
}

void TitlesWindow::BuildContent(UiRect& body) {
  Note(body,
       HudUi::L("Başarılarınla kazandığın bir unvanı seç; gemi adının altında herkese görünür. Unvanlar ödül "
                "vermez, şartı artık sağlamadığın unvan kendiliğinden kalkar.",
                "Choose a title you have earned; it is shown to everyone under your ship's name. Titles give "
                "no rewards, and a title whose requirement you no longer meet is removed automatically."),
       4, 46);
  UiLabel& current = Label("Current", body, "", 17, UiKit::Title);
  current.style.minSize = 12;
  Box(current.rect(), 12, 54, -190, 28);
  current_ = current;
  UiButton& remove = UiKit::Btn("Remove", body, HudUi::L("Unvanı kaldır", "Remove title"),
                                UiKit::Variant::Normal, {*this, [] { Select(""); }});
  remove.rect().Put({1, 1}, {1, 1}, {-12, -50}, {170, 34});
  remove_ = remove;

  UiRect& area = Panel("ListArea", body).rect();
  Box(area, 12, 92, -12, -12);
  UiScroll& scroll = UiKit::Scroll("Titles", area);
  scroll.rect().Stretch(4, 4, 4, 4);
  Vertical(*scroll.content, 6);
  rows_.clear();
  for (const PlayerTitles::Def& title : PlayerTitles::All()) {
    UiRect& row = KitWindow::Row(*scroll.content, 64);
    Box(Label("Name", row, HudUi::L(title.tr, title.en), 18, UiKit::Title).rect(), 12, 6, -150, 26);
    UiLabel& requirement = Label("Requirement", row, "", 14, UiKit::Sub);
    requirement.style.minSize = 10;
    Box(requirement.rect(), 12, 34, -150, 24);
    UiButton& select = UiKit::Btn("Select", row, HudUi::L("Seç", "Select"), UiKit::Variant::Success,
                                  {*this, [id = title.id] { Select(id); }});
    select.rect().Put({1, 0.5f}, {1, 0.5f}, {-12, 0}, {120, 36});
    rows_.push_back({requirement, select});
  }
}

void TitlesWindow::Listen(PlayerShipProfileOnline& profile) {
  profile_ = profile;
  profile.titlesReceived.Subscribe(*this, [this](const std::vector<std::string>& ids) {
    earned_ = ids;
    ShowNow();
  });
}

void TitlesWindow::Tick() {
  constexpr double kInterval = 15;
  auto* profile = OfOwnShip<PlayerShipProfileOnline>();
  const double now = Clock::Current().UnscaledTime();
  if (!profile || now < nextRequest_) return;
  nextRequest_ = now + kInterval;
  if (profile_.Get() != profile) Listen(*profile);
  profile->ToServer<&PlayerShipProfileOnline::CmdRequestTitles>();
}

void TitlesWindow::ShowNow() {
  const auto* profile = OfOwnShip<PlayerShipProfileOnline>();
  const std::string selected = profile ? profile->titleId.Get() : "";
  current_->text = selected.empty()
                       ? HudUi::L("Seçili unvan yok", "No title selected")
                       : HudUi::L("Seçili unvan: ", "Selected title: ") + PlayerTitles::Display(selected);
  remove_->isInteractable = !selected.empty();
  for (size_t i = 0; i < rows_.size(); ++i) {
    const PlayerTitles::Def& title = PlayerTitles::All()[i];
    const bool isEarned = earned_ && std::ranges::find(*earned_, title.id) != earned_->end();
    rows_[i].requirement->text = HudUi::L(title.reqTr, title.reqEn);
    if (earned_)
      rows_[i].requirement->text +=
          isEarned ? HudUi::L(" · Kazanıldı", " · Earned") : HudUi::L(" · Henüz değil", " · Not yet");
    rows_[i].requirement->color = isEarned ? UiKit::Text : UiKit::Sub;
    rows_[i].select->isInteractable = isEarned && title.id != selected;
  }
}
