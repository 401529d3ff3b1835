#include "game/staff/AdminSystem.h"

#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/maps/MapLocationOnline.h"
#include "game/events/KrakenEvent.h"
#include "game/events/ServerEventSwitches.h"
#include "game/social/PlayerChatOnline.h"
#include "game/staff/CaptainsShipParts.h"
#include "game/staff/StaffGate.h"

void AdminSystem::ServerAdminKrakenCommand(std::string_view arguments) {
  KrakenEvent* event = KrakenEvent::Instance();
  if (!IsAdmin() || !event || !event->IsOpen()) return;
  std::string_view rest = Trim(arguments);
  StaffGate::Run(*this, CommandRule::Administrators, {"kraken_event", 0, std::string(rest)}, [&] {
    const auto& here = PartOf<MapLocationOnline>(object());
    const std::string_view order = CutWord(rest);
    const std::string answer = event->Obey(order, Trim(rest), {here.mapNumber, here.mapLayer});
    if (!answer.empty()) Answer("Kraken: " + answer);
    auto& chat = PartOf<PlayerChatOnline>(object());
    // It names who leads.
    chat.ServerSystemMessageToMe(HudUi::Finished("<color=#FFB347>" + event->StatusText() + "</color>"));
    if (answer.empty())
      chat.ServerSystemMessageToMe(
          "Komutlar: /kraken aç · /kraken kapat · /kraken şimdi [1/1] · /kraken saatler 15:00,21:00 · "
          "/kraken "
          "haritalar 1/1,2/1,3/1 · /kraken tarih 20.11.2026 23.11.2026 · /kraken can 1.5 · /kraken aralık 10 "
          "· "
          "/kraken sürekli aç|kapat");
  });
}

void AdminSystem::CmdAdminSetHalloween(bool on) {
  ServerEventSwitches::ServerSetHalloweenRuntime(on, [staff = Ref(*this)](const std::string& why) {
    if (staff)
      staff->Answer(HudUi::Pack(
          "events.txt kaydedilemedi ({0}): değişiklik şimdi geçerli, ama yeniden başlatma onu geri alır.",
          "events.txt could not be saved ({0}) - the change is live but a restart will undo it.", {why}));
  });
  Answer(on ? "Cadılar Bayramı etkinliği AÇILDI." : "Cadılar Bayramı etkinliği KAPATILDI.");
}
