#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/PlayerText.h"
#include "common/content/Catalogues.h"
#include "common/localization/HudUi.h"
#include "common/maps/MapLocationOnline.h"
#include "common/windows/ServerNotice.h"
#include "game/events/KrakenEvent.h"
#include "game/npc/NpcSpawner.h"
#include "game/server/ServerRestartManager.h"
#include "game/social/ChatNetworkManager.h"
#include "game/social/PlayerChatOnline.h"
#include "game/staff/AdminSystem.h"
#include "game/staff/CaptainsShipParts.h"
#include "game/staff/StaffGate.h"

// ---- NPC ships

void AdminSystem::CmdAdminSpawnNpc(std::string templateName, int32_t count) {
  const auto& here = PartOf<MapLocationOnline>(object());
  const int32_t spawned = NpcSpawner::Instance()->ServerAdminSpawnNear(
      templateName, object().position().Flat(), here.mapNumber, here.mapLayer, count);
  Answer(spawned > 0 ? Format("{0} x{1} çağrıldı.", templateName, spawned) : "Bu NPC tipi bulunamadı.");
}

void AdminSystem::CmdAdminClearNpcsOnMyMap() {
  const auto& here = PartOf<MapLocationOnline>(object());
  Answer(Format("{0}/{1}: {2} NPC kaldırıldı (normal NPC'ler süresi gelince geri döner).",
                here.mapNumber.Get(), here.mapLayer.Get(),
                NpcSpawner::Instance()->ServerAdminClearMap(here.mapNumber, here.mapLayer)));
}

namespace {

// "Kraken", "Kraken 2,5", "Kraken 2.5 Old Terror" or "Kraken Old Terror".
struct BossOrder {
  const NpcTemplate* npc = nullptr;  // the longest name that the order begins with
  float hpMultiplier = 1;
  std::string name;

  static BossOrder Parse(std::string_view text) {
    BossOrder order;
    size_t length = 0;
    for (const NpcTemplate& npc : Content().npcs) {
      const size_t found = WordsAtStart(text, npc.templateName).size();
      if (found > length) order.npc = &npc;
      length = std::max(length, found);
    }
    text = Trim(text.substr(length));
    const std::string_view afterNpc = text;
    const auto multiplier = ParseFloat(ReplaceAll(CutWord(text), ",", "."));
    const bool isNumber = multiplier && std::isfinite(*multiplier);
    if (isNumber) order.hpMultiplier = std::clamp(*multiplier, 0.1f, 50.0f);
    constexpr size_t kLongestName = 32;
    const std::string name = ReplaceAll(isNumber ? text : afterNpc, "<", "");
    order.name = PlayerText(ReplaceAll(name, ">", ""), kLongestName);
    return order;
  }
};

std::string AllBosses() {
  std::vector<std::string_view> names;
  for (const NpcTemplate& npc : Content().npcs) names.push_back(npc.templateName);
  std::ranges::sort(names);
  std::string list;
  for (const std::string_view name : names) list.append(list.empty() ? "" : ", ").append(name);
  return Format("Boss/NPC ({0}): {1}  |  Kullanım: /boss Ad [can çarpanı] [isim]", names.size(), list);
}

}  // namespace

void AdminSystem::ServerAdminBossCommand(std::string_view arguments) {
  if (!IsAdmin()) return;
  const std::string_view text = Trim(arguments);
  if (text.empty() || EqualIgnoreCase(text, "liste") || EqualIgnoreCase(text, "list"))
    return PartOf<PlayerChatOnline>(object()).ServerSystemMessageToMe(AllBosses());  // too long for a notice
  const BossOrder order = BossOrder::Parse(text);
  if (!order.npc) return Answer(Format("Bulunamadı: {0} (liste için: /boss liste)", text));
  std::string detail = Format("{0} x{1:0.#}", order.npc->templateName, order.hpMultiplier);
  if (!order.name.empty()) detail += Format(" '{0}'", order.name);
  StaffGate::Run(*this, CommandRule::Administrators, {"spawn_boss", 0, detail}, [&] {
    const auto& here = PartOf<MapLocationOnline>(object());
    NpcIdentityOnline& boss =
        NpcSpawner::Instance()->ServerAdminSpawnBoss(*order.npc, object().position().Flat(), here.mapNumber,
                                                     here.mapLayer, order.name, order.hpMultiplier);
    Answer(Format("{0} çağrıldı ({1}/{2}) — can {3}", boss.npcName.Get(), here.mapNumber.Get(),
                  here.mapLayer.Get(), Grouped(boss.maxHp)));
    KrakenEvent* event = KrakenEvent::Instance();
    if (order.npc->hasKrakenAttack && event && event->IsOpen())
      event->OnKrakenSpawned(boss, {here.mapNumber, here.mapLayer});
  });
}

// ---- Everybody

void AdminSystem::CmdAdminAnnounce(std::string message) {
  constexpr size_t kLongest = 200;
  const std::string text = ReplaceAll(PlayerText(message, kLongest), ">", "›");
  if (text.empty()) return;
  ServerNotice::ToAll(HudUi::Pack("[DUYURU] {0}", "[ANNOUNCEMENT] {0}", {text}));
  if (auto* chat = ChatNetworkManager::Instance()) {
    chat->ServerBroadcastSystemMessage(HudUi::Pack("<color=#FFB347>[DUYURU]</color> {0}",
                                                   "<color=#FFB347>[ANNOUNCEMENT]</color> {0}", {text}));
  }
  Answer("Duyuru gönderildi.");
}

void AdminSystem::CmdAdminRestartServer(int32_t seconds) {
  auto& restart = *ServerRestartManager::Instance();
  seconds = std::clamp(seconds, restart.manualRestartMinSeconds, restart.manualRestartMaxSeconds);
  const bool isStarted = restart.ServerStartManualRestart(seconds, GetAdminDisplayName());
  Answer(isStarted
             ? Format("Sunucu {0} saniye sonra yeniden başlatılacak. Tüm oyunculara geri sayım "
                      "gösteriliyor.",
                      seconds)
             : "Başlatılamadı — zaten devam eden bir yeniden başlatma var ya da sunucu şu an kapanıyor.");
}

void AdminSystem::CmdAdminCancelRestart() {
  Answer(ServerRestartManager::Instance()->ServerCancelManualRestart()
             ? "Planlanan yeniden başlatma iptal edildi."
             : "İptal edilecek bir yeniden başlatma yok (ya da kapanış süreci zaten başladı, artık "
               "durdurulamaz).");
}
