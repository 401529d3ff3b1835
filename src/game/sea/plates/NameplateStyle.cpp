/*
 * Builds a ship's plate on first request and writes the captain's profile and guild into its
 * texts. Changes of the profile and of the language both end in Refresh, which rewrites name,
 * title and number together, while the guild tag follows its own signals through ShowGuild.
 * Positions are left to NameplateLayout, which finds the texts by the names given here, so those
 * names must agree in both.
 */
#include "game/sea/plates/NameplateStyle.h"

#include "base/Format.h"
#include "engine/Object.h"
#include "engine/Program.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/accounts/PlayerTitles.h"
#include "game/sea/plates/DeckVisualUI.h"
#include "game/sea/plates/NameplateLayout.h"
#include "game/sea/plates/WorldHpBarFX.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/social/SocialNet.h"
#include "game/social/view/GuildTagColor.h"
#include "render/WorldText.h"

namespace {

constexpr std::string_view kPlate = "Nameplate";
constexpr float kNameSize = 0.56f, kTitleSize = 0.48f, kIdSize = 0.44f;

}  // namespace

NameplateLayout* NameplateStyle::Of(Object& ship) {
  if (!Program::Current().showsInterface) return nullptr;
  // Later callers get the plate that is already there, so features may add their badges in
  // whatever order they come.
  if (const Object* plate = ship.Find(kPlate)) return plate->Get<NameplateLayout>();
  Object& plate = ship.Build(std::string(kPlate), [](Object& built) {
    built.SetLocalPosition({0, -1.17f});  // clear of every hull
    // Added before the layout, whose OnCreate looks up the children that this component's OnCreate
    // makes.
    built.Add<NameplateStyle>();
    built.Add<NameplateLayout>();
  });
  return plate.Get<NameplateLayout>();
}

WorldText& NameplateStyle::AddText(const char* name, float size, bool bold) {
  auto& text = object().AddChild(name).Add<WorldText>();
  text.sortingOrder = NameplateLayout::kOrder;
  text.style.size = size;
  text.style.bold = bold;
  text.paint.outline = {0.02f, 0.04f, 0.08f, 0.9f};
  text.paint.outlineWidth = size * 0.1f;
  return text;
}

void NameplateStyle::OnCreate() {
  name_ = &AddText("NameText", kNameSize, true);
  name_->style.readsTags = false;  // players write their names
  guildTag_ = &AddText("GuildTag", kNameSize, true);
  guildTag_->style.readsTags = false;
  // Unlike name and guild tag, the title must go on reading tags, because TitleLine colours the
  // bounty with one.
  title_ = &AddText("TitleText", kTitleSize, false);
  title_->paint.color = {1, 0.93f, 0.66f, 1};
  title_->paint.lowerColor = {0.88f, 0.64f, 0.26f, 1};
  id_ = &AddText("IdText", kIdSize, false);
  id_->paint.color = {0.78f, 0.86f, 0.95f, 0.95f};
  Object& hpBar = object().AddChild("ShipHpBar");
  hpBar.Add<WorldHpBarFX>().sortingOrder = NameplateLayout::kOrder;

  if (auto* guild = object().GetUpwards<PlayerGuildOnline>()) {
    guild->guildChanged.Subscribe(*this, [this, guild] { ShowGuild(*guild); });
    // Shows the same guild again, so that GuildTagColor is asked anew when the own guild changes.
    PlayerGuildOnline::OwnGuildChanged().Subscribe(*this, [this, guild] { ShowGuild(*guild); });
  }
  captain_ = object().GetUpwards<PlayerShipProfileOnline>();
  // Without a profile above it the plate keeps its bar but gets no decks, and Refresh leaves name,
  // title and number empty.
  if (!captain_) return;
  captain_->faceChanged.Subscribe(*this, [this] { Refresh(); });
  Object& decks = hpBar.AddChild("Decks");
  decks.SetLocalPosition({0, -0.28f});
  decks.Add<DeckVisualUI>().sortingOrder = NameplateLayout::kOrder;
}

void NameplateStyle::ShowGuild(const PlayerGuildOnline& guild) {
  const std::string& tag = guild.guildTag;
  // An empty tag gives an empty text instead of a bare pair of brackets, so the layout reserves no
  // room for it.
  guildTag_->text = tag.empty() ? "" : "[" + tag + "]";
  guildTag_->paint.color = GuildTagColor(tag);
}

const WorldText* NameplateStyle::WantedLine() const {
  return captain_ && captain_->bounty > 0 ? title_ : nullptr;
}

// Needs captain_, which Refresh checks before it calls. The bounty comes first, then two spaces
// and the title; either may stand alone.
std::string NameplateStyle::TitleLine() const {
  const std::string title = PlayerTitles::Display(captain_->titleId.Get());
  if (captain_->bounty < 1) return title;
  return "<color=#FF5A4A>" + SocialNet::BountyText(captain_->bounty) + "</color>" +
         (title.empty() ? "" : "  " + title);
}

void NameplateStyle::Refresh() {
  // An account number of 0 counts as not signed in and blanks all three texts.
  const bool isSignedIn = captain_ && captain_->accountId > 0;
  name_->text = isSignedIn ? captain_->playerName.Get() : std::string();
  title_->text = isSignedIn ? TitleLine() : std::string();
  title_->queue = WantedLine() ? 1 : 0;  // over the plates that it reaches
  id_->text = isSignedIn ? Format("ID {0}", captain_->accountId.Get()) : std::string();
}
