// What staff say behind "/kraken", and what they are answered.
#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/Clock.h"
#include "game/events/KrakenEvent.h"

namespace {

using Maps = std::vector<KrakenSchedule::Map>;

// Nothing for maps that this sea does not have.
std::optional<Maps> MapsNamed(std::string_view text) {
  const MapGridLayout& sea = *MapGridLayout::Instance();
  auto maps = KrakenSchedule::TryParseMaps(text);
  const auto exists = [&](KrakenSchedule::Map map) {
    const auto cell = MapGridLayout::MapToGrid(map.mapNumber, map.mapLayer);
    return sea.GridToMap(cell.col, cell.row) == map;
  };
  if (maps && !std::ranges::all_of(*maps, exists)) maps.reset();
  return maps;
}

// The server restarts at noon by the players' clocks.
bool IsAtTheRestart(int32_t time) {
  constexpr int32_t kFrom = 11 * 60 + 45, kTo = 12 * 60 + 5;
  return time >= kFrom && time <= kTo;
}

}  // namespace

std::string KrakenEvent::Obey(std::string_view order, std::string_view rest, KrakenSchedule::Map here) {
  const auto is = [word = ToLower(order)](auto... words) { return ((word == words) || ...); };
  if (is("aç", "ac", "on")) {
    Change([](KrakenSchedule& set) { set.active = true; });
    return "Açıldı.";
  }
  if (is("kapat", "off")) {
    Change([](KrakenSchedule& set) { set.active = false; });
    return "Kapatıldı (zamanlı Kraken çıkmaz, sıralama ödülü verilmez).";
  }
  if (is("şimdi", "simdi", "now")) {
    const auto maps = rest.empty() ? Maps{here} : MapsNamed(rest);
    if (!maps) return "Harita anlaşılmadı. Örnek: /kraken şimdi 2/1";
    const bool isRunning = schedule_->IsRunning(Clock::Current().UtcNow());
    return SpawnNow(maps->front(), true) +
           (isRunning ? "" : " (Not: etkinlik şu an kapalı ya da tarih dışında — sıralama ödülü verilmez.)");
  }
  if (is("saat", "saatler")) {
    const auto times = KrakenSchedule::TryParseTimes(rest);
    if (!times) return "Saat anlaşılmadı. Örnek: /kraken saatler 15:00,21:00";
    Change([&](KrakenSchedule& set) {
      set.timesMin = *times;
      set.alwaysOn = false;
    });
    std::string answer = Format("Saatler: {0} (sürekli mod kapandı)", schedule_->TimesText());
    for (auto warnings = std::ranges::count_if(*times, IsAtTheRestart); warnings > 0; --warnings)
      answer += " (UYARI: 12:00'de günlük restart var, o saatteki Kraken patlatılır!)";
    return answer;
  }
  if (is("harita", "haritalar")) {
    const auto maps = MapsNamed(rest);
    if (!maps) return "Harita anlaşılmadı. Örnek: /kraken haritalar 1/1,2/1,3/1";
    Change([&](KrakenSchedule& set) { set.maps = *maps; });
    return "Haritalar: " + schedule_->MapsText();
  }
  if (is("tarih")) {
    const size_t blank = std::min(rest.find(' '), rest.size());
    const auto start = KrakenSchedule::TryParseDay(rest.substr(0, blank)),
               end = KrakenSchedule::TryParseDay(rest.substr(blank));
    if (!start || !end || *end < *start)
      return "Tarih anlaşılmadı. Örnek: /kraken tarih 20.11.2026 23.11.2026";
    Change([&](KrakenSchedule& set) {
      set.startDay = *start;
      set.endDay = *end;
    });
    return "Tarih ayarlandı.";
  }
  if (is("can")) {
    const auto factor = ParseFloat(ReplaceAll(rest, ",", "."));
    if (!factor || !(*factor >= 0.1f && *factor <= 50))
      return "Can çarpanı anlaşılmadı (0.1 – 50). Örnek: /kraken can 1.5";
    Change([&](KrakenSchedule& set) { set.hpMultiplier = *factor; });
    return "Can çarpanı: x" + FormatNumber(*factor, "0.##");
  }
  if (is("aralık", "aralik", "respawn")) {
    constexpr int32_t kMost = 720;
    const auto minutes = ParseInt(rest);
    if (!minutes || *minutes < 0 || *minutes > kMost)
      return "Dakika anlaşılmadı (0 – 720, 0 = kapalı). Örnek: /kraken aralık 10";
    Change([&](KrakenSchedule& set) { set.respawnMinutes = *minutes; });
    return *minutes == 0 ? "Yeniden çıkış kapatıldı (yalnız saatli çıkış)."
                         : Format("Kraken batınca {0} dk sonra sıradaki haritada yeniden çıkar.", *minutes);
  }
  if (is("sürekli", "surekli", "always")) {
    const bool isOn = !rest.starts_with("kapat") && rest != "off";
    Change([&](KrakenSchedule& set) { set.alwaysOn = isOn; });
    return isOn ? Format("Sürekli mod açık: etkinlik boyunca hep Kraken var, batınca {0} dk sonra yenisi.",
                         schedule_->respawnMinutes)
                : "Sürekli mod kapalı: yalnız saatlerde çıkar.";
  }
  return {};
}
