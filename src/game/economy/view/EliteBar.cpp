#include "game/economy/view/EliteBar.h"

#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/progression/view/NextGoal.h"

EliteBar& EliteBar::AddTo(UiRect& parent) {
  UiImage& track = UiKit::Img("EliteTrack", parent, "input");
  auto& bar = track.object().Add<EliteBar>();
  UiImage& fill = UiKit::Img("EliteFill", track.rect(), "btn_gold");
  bar.fill_ = fill.rect().Stretch(2, 2, 2, 2);
  UiLabel& text =
      UiKit::Txt("EliteText", track.rect(), "", 14, UiKit::Text, {TextSide::Center, TextHeight::Middle});
  text.style.minSize = 9;
  text.shadowOffset = {0, -1};
  text.shadow = {0, 0, 0, 1};
  text.rect().Stretch(4, 0, 4, 0);
  bar.text_ = text;
  return bar;
}

void EliteBar::Show() {
  const auto* stats = OfOwnShip<PlayerStatsOnline>();
  if (!stats) return;
  const auto next = NextGoal::Ship();
  const float share = next ? next->share : 1;
  fill_->anchorMax.x = share;
  fill_->object().SetActive(share > 0.02f);
  const std::string points =
      Grouped(stats->elitePoint) + (next ? " / " + Grouped(stats->GetNextEliteRequirement()) : "");
  text_->text = HudUi::L("Elit", "Elite") + " " + std::to_string(stats->eliteLevel) + "  ·  " +
                Format(HudUi::L("{0} EP", "{0} EP"), points);
}
