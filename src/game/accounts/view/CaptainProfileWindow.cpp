#include "game/accounts/view/CaptainProfileWindow.h"

#include <numeric>

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/CannonDefinition.h"
#include "common/content/Databases.h"
#include "common/content/PirateDefinition.h"
#include "common/content/SailDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/ItemNameLocalizer.h"
#include "common/localization/ShipSkinNames.h"
#include "common/maps/OwnShip.h"
#include "common/windows/KeepWriting.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerSpyOnline.h"
#include "game/combat/ShipAttackPower.h"
#include "game/hud/TopBarDrawers.h"

namespace {

constexpr std::string_view kGrey = "<color=#8FA3BF>", kEnd = "</color>";

std::string Grey(std::string_view text) {
  return std::string(kGrey) + std::string(text) + std::string(kEnd);
}

// The sign stands in the Turkish words already.
std::string Percent(std::string_view turkish, std::string_view english, float value) {
  return HudUi::L(turkish, english) + Decimal(value) + HudUi::PercentSign();
}

std::string BonusesOf(const CaptainProfileData& captain) {
  std::string text;
  const auto add = [&text](std::string bonus) { text += (text.empty() ? "" : ", ") + std::move(bonus); };
  if (captain.gunner) add(HudUi::L("Topçu +%5", "Gunner +5%"));
  if (captain.castleDamage > 0) add(Percent("Kale +%", "Castle +", captain.castleDamage));
  if (captain.mapDamage > 0) add(Percent("Bonus harita +%", "Bonus map +", captain.mapDamage));
  return text.empty() ? "-" : text;
}

// A line for each kind; `find` gives its record, or null, and `more` what else there is to say of it.
template <class Find, class More>
std::string ListOf(const std::vector<std::string>& ids, const std::vector<int32_t>& counts, Find find,
                   More more) {
  if (ids.empty()) return "-\n";
  std::string text;
  for (size_t i = 0; i < ids.size(); ++i) {
    const auto* kind = find(ids[i]);
    text += Format("• {0} × {1}", i < counts.size() ? counts[i] : 0,
                   kind ? ItemNameLocalizer::LocalizeName(kind->displayName) : WithoutTags(ids[i]));
    if (kind) text += more(*kind);
    text += "\n";
  }
  return text;
}

std::string StatsOf(const CannonDefinition& cannon) {
  return "  " + Grey(Percent("isabet %", "acc. ", static_cast<float>(cannon.hitChancePercent)) +
                     Format(" · {0} m · {1}", Decimal(cannon.range), Decimal(cannon.reloadSeconds)) +
                     HudUi::L(" sn", " s"));
}

}  // namespace

CaptainProfileWindow& CaptainProfileWindow::AddTo(Scene& scene) {
  auto& window = scene.Add("CaptainProfileWindow").Add<CaptainProfileWindow>();
  TopBarDrawers::Offer("CaptainProfileButton", {window, [&window] { window.Toggle(); }});
  return window;
}

void CaptainProfileWindow::OpenFor(std::string_view playerName) {
  auto* window = Scene::Current().First<CaptainProfileWindow>();
  if (!window) return;
  window->pendingSearch_ = playerName;
  window->Open();
}

std::string CaptainProfileWindow::TextOf(const CaptainProfileData& captain) {
  const auto bold = [](std::string_view turkish, std::string_view english) {
    return "<b>" + HudUi::L(turkish, english) + "</b>";
  };
  const auto nothingMore = [](const auto&) { return ""; };
  const ShipAttackPower power = {.anyCannon = !captain.cannonIds.empty(),
                                 .damage = captain.attack,
                                 .ammo = AmmoDatabase::GetAmmo(captain.ammoId),
                                 .bestRange = captain.bestRange,
                                 .worstRange = captain.worstRange,
                                 .bestReload = captain.bestReload,
                                 .worstReload = captain.worstReload};

  std::string text = "<size=125%><b>" + WithoutTags(captain.name) + "</b></size>";
  if (!captain.guildTag.empty())
    text += "  <color=#FFD27A>" + WithoutTags("[" + captain.guildTag + "]") + "</color>";
  text += "  " + Grey(Format("ID {0}", captain.accountId)) + "\n";
  text += HudUi::L("Seviye ", "Level ") + std::to_string(captain.level) + "   " +
          HudUi::L("Elit ", "Elite ") + std::to_string(captain.eliteLevel) + "   " + HudUi::L("Can ", "HP ") +
          Grouped(captain.maxHp);
  if (!captain.skinName.empty())
    text +=
        "   " + HudUi::L("Tasarım: ", "Design: ") + WithoutTags(ShipSkinNames::Localized(captain.skinName));

  text += "\n\n" + bold("Savaş Gücü", "Combat Power") + "\n" + HudUi::L("Saldırı Gücü: ", "Attack Power: ") +
          (power.anyCannon ? ShipAttackPower::FormatDamage(power.damage) : "-");
  if (power.ammo)
    text += " <size=85%>(" + ItemNameLocalizer::LocalizeName(power.ammo->displayName) + ")</size>";
  text += "\n" + HudUi::L("Menzil: ", "Range: ") + ShipAttackPower::FormatRange(power) + "   " +
          HudUi::L("Dolum: ", "Reload: ") + ShipAttackPower::FormatReload(power) + "\n" +
          HudUi::L("Hasar bonusları: ", "Damage bonuses: ") + BonusesOf(captain) + "\n<size=85%>" +
          Grey(HudUi::L("Saldırı Gücü, seçili gülleyle tamamı isabet eden bir salvonun üst sınırıdır. Gerçek "
                        "vuruşlar isabet ve şans yüzünden daha düşüktür; hedefe yetişmeyen toplar salvoya "
                        "katılmaz.",
                        "Attack Power is the most that a volley with the selected ammo can do when all of it "
                        "lands. Real hits are lower, because of accuracy and luck; cannons out of range skip "
                        "the volley.")) +
          "</size>\n\n";

  const int64_t cannons =
      std::accumulate(captain.cannonCounts.begin(), captain.cannonCounts.end(), int64_t{0});
  text += bold("Toplar", "Cannons") + "  " + Grey(Format("{0} / {1}", cannons, captain.maxCannons)) + "\n" +
          ListOf(captain.cannonIds, captain.cannonCounts, CannonDatabase::GetCannon, StatsOf);
  text += "\n" + bold("Yelkenler", "Sails") + "\n" +
          ListOf(captain.sailIds, captain.sailCounts, SailDatabase::GetSail, nothingMore);
  text += "\n" + bold("Korsanlar", "Pirates") + "\n" +
          ListOf(captain.pirateIds, captain.pirateCounts, PirateDatabase::GetPirate, nothingMore);
  return text + "\n<size=85%>" +
         Grey(HudUi::L("Bu ekipmanla imkânsız görünen bir değer mi var? Ekran görüntüsüyle topluluk "
                       "sohbetimizde bildir.",
                       "Does a value look impossible for this gear? Report it with a screenshot in our "
                       "community chat.")) +
         "</size>";
}

void CaptainProfileWindow::BuildContent(UiRect& body) {
  constexpr int kLongestSearch = 32;
  UiTextField& search = UiTextField::Add(body, "Search");
  UiKit::StyleInput(&search);
  Box(search.rect(), 8, 6, 360, 34);
  search.limit = kLongestSearch;
  search.placeholder->text = HudUi::L("Oyuncu adı veya ID", "Player name or ID");
  search.label->style.size = search.placeholder->style.size = 16;
  search.onSubmit.Subscribe(*this, [this](const std::string& text) { Request(text); });
  search_ = search;
  UiButton& show = UiKit::Btn("Show", body, HudUi::L("Göster", "Show"), UiKit::Variant::Primary,
                              {*this, [this] { Request(search_->text()); }});
  Box(show.rect(), 378, 6, 120, 34);
  KeepWriting(search, show);
  Box(UiKit::Btn("Me", body, HudUi::L("Ben", "Me"), UiKit::Variant::Normal,
                 {*this,
                  [this] {
                    search_->SetSilently("");
                    Request("");
                  }})
          .target->rect(),
      506, 6, 90, 34);

  UiRect& well = Panel("ProfileArea", body).rect();
  Box(well, 8, 50, -8, -8);
  UiScroll& scroll = UiKit::Scroll("Profile", well);
  scroll.rect().Stretch(6, 6, 4, 6);
  Vertical(*scroll.content, 0, 10);
  UiLabel& copy =
      Label("ProfileText", *scroll.content, "", 17, UiKit::Text, {TextSide::Left, TextHeight::Top});
  copy.style.wraps = true;
  copy.style.overflow = TextOverflow::Shown;
  copy_ = copy;
}

void CaptainProfileWindow::OnOpened() {
  search_->SetSilently(pendingSearch_);
  Request(std::exchange(pendingSearch_, {}));
}

void CaptainProfileWindow::Request(std::string_view text) {
  if (Trim(text) == asked_ && Clock::Current().UnscaledTime() < nextRequest_) return;
  asked_ = Trim(text);
  isWaiting_ = true;
  StartAtTop(copy_->rect());
}

void CaptainProfileWindow::Tick() {
  constexpr double kInterval = 1.05;  // the server takes one question a second
  if (!isWaiting_) return;
  auto* spy = OfOwnShip<PlayerSpyOnline>();
  copy_->text =
      spy ? HudUi::L("Yükleniyor…", "Loading…") : HudUi::L("Oyuncu bekleniyor…", "Waiting for player…");
  const double now = Clock::Current().UnscaledTime();
  if (!spy || now < nextRequest_) return;
  nextRequest_ = now + kInterval;
  isWaiting_ = false;
  if (spy_.Get() != spy) Listen(*spy);
  spy->ToServer<&PlayerSpyOnline::CmdRequestCaptainProfile>(asked_);
}

void CaptainProfileWindow::Listen(PlayerSpyOnline& spy) {
  spy_ = spy;
  spy.profileReceived.Subscribe(
      *this, [this](bool isFound, const std::string& error, const CaptainProfileData& captain) {
        copy_->text = isFound ? TextOf(captain) : "<color=#FF9A8A>" + WithoutTags(error) + "</color>";
      });
}
