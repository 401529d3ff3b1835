// What captains read of their bonus maps.
#include <map>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/BonusMapDatabase.h"
#include "common/content/Catalogue.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ShipSkinNames.h"
#include "common/maps/MapRulesOnline.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/ProgramLocal.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "net/Network.h"

namespace {

// An unknown map has 0 waves, which makes TargetWaveCleared turn away every wave number for it.
int32_t WavesOf(int32_t map) {
  const auto* definition = ContentOf<BonusMapDatabase>().Get(map);
  return definition ? static_cast<int32_t>(definition->waves.size()) : 0;
}

}  // namespace

// The translation is looked up by the id in capitals, so "red" asks for BONUSMAP_NAME_RED; the
// catalogue's display name goes along as the text to fall back on.
std::string PlayerBonusMapOnline::MapName(int32_t map) {
  const MapDef* definition = ContentOf<BonusMapDatabase>().Get(map);
  return definition ? L("BONUSMAP_NAME_" + ToUpper(definition->id), definition->displayName) : "?";
}

std::string PlayerBonusMapOnline::MapTitle(std::string_view mapCode) {
  // Only what stands before the slash counts: "3/2" gives 3. Without a slash the whole code is
  // read, and one that is no number becomes 0.
  const int32_t number = ParseInt(mapCode.substr(0, mapCode.find('/'))).value_or(0);
  if (!MapRulesOnline::IsBonusMap(number)) return std::string(mapCode);
  const int32_t map = ContentOf<BonusMapDatabase>().IndexOfMapNumber(number);
  // A bonus map's number that the catalogue doesn't list still gets a general title instead of its
  // bare code.
  return map >= 0 ? MapName(map) : L("BONUSMAP_TITLE", "Bonus Harita");
}

// Turns a key from ServerCanEnter or ServerEnter into a sentence. The Turkish table holds the
// fallback texts, and a key that isn't in it falls back to itself, so the captain still sees
// something.
std::string PlayerBonusMapOnline::Message(std::string_view key) {
  static const std::map<std::string_view, std::string_view> kTurkish = {
      {"BONUSMAP_DISABLED", "Bonus haritalar şu an kapalı."},
      {"BONUSMAP_NOT_LOADED", "Hesabın henüz yükleniyor, birazdan tekrar dene."},
      {"BONUSMAP_DEAD", "Batıkken bonus haritaya giremezsin."},
      {"BONUSMAP_NOT_READY", "Bu harita henüz hazır değil."},
      {"BONUSMAP_ALREADY_INSIDE", "Zaten özel bir haritadasın."},
      {"BONUSMAP_DAILY_LIMIT",
       "Bugün en fazla {0} bonus harita bitirebilirsin (tüm renkler toplam). Sınır günlük restartta "
       "sıfırlanır."},
      {"BONUSMAP_NO_MAP", "Bu haritadan hiç yok — parçaları Mojo kazanından topla."},
      {"BONUSMAP_FULL", "Bonus haritalar şu an dolu, birazdan tekrar dene."}};
  // Answered before the table, since this text carries both its languages with it and has no entry
  // there.
  if (key == "BONUSMAP_REWARDS_DONT_FIT") {
    return HudUi::L("Dalga ödülleri (barut/kalkan/zıpkın) depona sığmıyor; önce yer aç.",
                    "Wave rewards (powder/shield/harpoons) do not fit your storage; free some space first.");
  }
  const auto known = kTurkish.find(key);
  const std::string text = L(key, known == kTurkish.end() ? key : known->second);
  // The limit on the captain's own ship is the one the server has synced, and can differ from the
  // catalogue's. The catalogue is asked only while there is no local ship or it lacks this
  // component. Of the texts in the table, only the daily limit has a place for the number.
  const NetworkIdentity* ship = Network::Current().localPlayer();
  const auto* own = ship ? ship->object().Get<PlayerBonusMapOnline>() : nullptr;
  return FormatOrRaw(text, own ? own->dailyLimit.Get() : ContentOf<BonusMapDatabase>().dailyRunLimit);
}

std::string PlayerBonusMapOnline::RewardText(const BonusMapDatabase::WaveReward& reward) {
  std::string text;
  // Amounts below 1 are left out, and the comma is written only after an earlier entry: 500
  // pearls, no gold and 20 experience give two entries with one comma between them.
  const auto add = [&text](int64_t amount, const std::string& what) {
    if (amount < 1) return;
    if (!text.empty()) text += ", ";
    text += Grouped(amount) + " " + what;
  };
  add(reward.pearls, L("BONUSMAP_R_PEARL", "İnci"));
  add(reward.gold, L("BONUSMAP_R_GOLD", "Altın"));
  add(reward.powder, L("BONUSMAP_R_POWDER", "Barut"));
  add(reward.shield, L("BONUSMAP_R_SHIELD", "Kalkan"));
  add(reward.corsairHarpoon, L("BONUSMAP_R_HARPOON", "Çelik Kanca Zıpkın"));
  add(reward.xp, "XP");
  return text;
}

// Reads a code of parts divided by "|": "HULL|5000|7" is 5000 health for 7 days, and for SKIN the
// second part names the design. An unknown kind is shown as it came.
std::string PlayerBonusMapOnline::PrizeLabel(std::string_view code) {
  const auto parts = Split(code, '|');
  // A code may be shorter than expected. A missing part reads as empty, and where a number is
  // wanted it becomes 0.
  const auto part = [&parts](size_t i) { return i < parts.size() ? parts[i] : std::string_view(); };
  if (parts[0] == "HULL") {
    return FormatOrRaw(L("BONUSMAP_PRIZE_HULL", "Gövde +{0} Can ({1} gün)"),
                       Grouped(ParseInt64(part(1)).value_or(0)), part(2));
  }
  if (parts[0] == "DMG")
    return FormatOrRaw(L("BONUSMAP_PRIZE_DMG", "%{0} ekstra hasar ({1} gün)"),
                       Decimal(ParseFloat(part(1)).value_or(0)), part(2));
  if (parts[0] == "SKIN") {
    return FormatOrRaw(L("BONUSMAP_PRIZE_SKIN", "Özel tasarım: {0}"), ShipSkinNames::Localized(part(1)));
  }
  return std::string(code);
}

// Gives an empty text for an unknown map. Prizes are named through PrizeCode and PrizeLabel, so
// the help words them as PrizeLabel does after a win.
std::string PlayerBonusMapOnline::HelpText(int32_t map) {
  const MapDef* definition = ContentOf<BonusMapDatabase>().Get(map);
  if (!definition) return {};
  std::string prizes;
  for (const auto& prize : definition->prizes) {
    // Each prize starts its own line, the first one too, so the list begins below the sentence
    // that it is put into.
    prizes += "\n• " + HudUi::Percent(FormatNumber(prize.chancePercent, "0")) + HudUi::Colon() +
              PrizeLabel(PrizeCode(prize));
  }
  return FormatOrRaw(
      L("BONUSMAP_HELP",
        "{0}: Mojo kazanından {1} parça topla → 1 harita. Haritayı Eşya panelinden kullan, {2} "
        "dalga NPC'yi batır. Bitirince: {3}"),
      MapName(map), definition->piecesRequired, definition->waves.size(), prizes);
}

// ---- From the server

Event<int32_t, int32_t, int32_t>& PlayerBonusMapOnline::WaveShown() {
  // Made at the first call, so it doesn't matter whether a listener subscribes or a message raises
  // it first.
  static const ProgramLocal<Event<int32_t, int32_t, int32_t>> shown;
  return *shown;
}

// The server sends only the key; the words are chosen here, in the language of the captain's
// client.
void PlayerBonusMapOnline::TargetMessage(std::string key) {
  RewardMessageUI::Notify(Message(key));
}

// Only a resumed run names the wave it starts at, since a new one begins with the first.
void PlayerBonusMapOnline::TargetEntered(int32_t map, int32_t wave, bool resumed) {
  RewardMessageUI::Notify(resumed ? FormatOrRaw(L("BONUSMAP_RESUMED", "{0}: {1}/{2}. dalgadan devam!"),
                                                MapName(map), wave, WavesOf(map))
                                  : FormatOrRaw(L("BONUSMAP_ENTERED", "{0}: dalgalar başlıyor! ({1} dalga)"),
                                                MapName(map), WavesOf(map)));
}

void PlayerBonusMapOnline::TargetWaveState(int32_t map, int32_t wave, int32_t alive) {
  WaveShown().Raise(map, wave, alive);
}

void PlayerBonusMapOnline::TargetWaveCleared(int32_t map, int32_t wave) {
  // The wave is used as an index just below, with wave 1 at index 0, so anything outside 1 to the
  // number of waves must be dropped first.
  if (wave < 1 || wave > WavesOf(map)) return;
  // The reward is read from the client's own catalogue, as the server sends only the map and the
  // wave. The text therefore names the full reward, even if some of it found no room.
  const auto& reward = ContentOf<BonusMapDatabase>().Get(map)->waves[wave - 1].reward;
  const std::string text = FormatOrRaw(L("BONUSMAP_WAVE_CLEARED", "Dalga {0}/{1} temizlendi! Ödül: {2}"),
                                       wave, WavesOf(map), RewardText(reward));
  RewardMessageUI::Notify(text, MapName(map) + " — " + text);
}

void PlayerBonusMapOnline::TargetCompleted(int32_t map, std::string prizeCode, int32_t returnSeconds) {
  // A map of −1 takes the signs of the run off the screen now, while the ship still waits for its
  // way back.
  WaveShown().Raise(-1, 0, 0);
  const std::string name = MapName(map), prize = PrizeLabel(prizeCode);
  RewardMessageUI::Notify(
      FormatOrRaw(L("BONUSMAP_COMPLETED",
                    "{0} tamamlandı! Kazandığın ödül: {1}. {2} sn sonra eski haritana dönüyorsun."),
                  name, prize, returnSeconds),
      FormatOrRaw(L("BONUSMAP_COMPLETED_LOG", "{0} tamamlandı — ödül: {1}"), name, prize));
}

void PlayerBonusMapOnline::TargetRunPaused(int32_t map, int32_t wave, bool sunk) {
  WaveShown().Raise(-1, 0, 0);
  // Both texts take the same map and wave. The wave is the saved one, where the captain will go
  // on, which after a cleared wave is already the next.
  const std::string text =
      sunk ? L("BONUSMAP_SUNK", "{0}'da battın — {1}. dalga kaydedildi, haritaya tıklayınca devam edersin.")
           : L("BONUSMAP_PAUSED",
               "{0}'dan çıktın — {1}. dalga kaydedildi, haritaya tıklayınca devam edersin.");
  RewardMessageUI::Notify(FormatOrRaw(text, MapName(map), wave));
}
