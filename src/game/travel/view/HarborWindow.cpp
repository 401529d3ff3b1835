#include "game/travel/view/HarborWindow.h"

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/HarpoonDefinition.h"
#include "common/content/QuestGoalDisplay.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "engine/Scene.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/hud/TopBarDrawers.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/QuestText.h"
#include "game/travel/view/HarborPresence.h"

struct HarborWindow::Person {
  std::string_view turkish, english, name, turkishTrade, englishTrade, icon;
  Counsel (HarborWindow::*counsel)();
};

const std::array<HarborWindow::Person, 3> HarborWindow::kPeople = {
    {{"Liman Kaptanı", "Harbor Master", "Selim", "Görevler ve rota", "Quests and routes", "icon_quest",
      &HarborWindow::HarborMaster},
     {"Tersane Ustası", "Shipwright", "Kemal", "Tamir, donanım ve atölye", "Repair, fitting and workshop",
      "act_repair", &HarborWindow::Shipwright},
     {"Tüccar", "Merchant", "Yusuf", "Market ve ikmal", "Market and supplies", "icon_market",
      &HarborWindow::Merchant}}};

HarborWindow& HarborWindow::AddTo(Scene& scene) {
  auto& host = scene.Add("Harbor");
  auto& window = host.Add<HarborWindow>();
  host.Add<HarborPresence>();
  TopBarDrawers::Offer("HarborButton", {window, [&window] { window.Toggle(); }});
  return window;
}

bool HarborWindow::Docked() {
  const NetworkIdentity* ship = Network::Current().localPlayer();
  return ship && HarborZone::Contains(ship->object());
}

// ---- Layout

void HarborWindow::BuildContent(UiRect& body) {
  UiLabel& status = Label("Status", body, "", 16, UiKit::Sub);
  status.style.wraps = true;
  status.style.minSize = 11;
  Box(status.rect(), 12, 0, -12, 40);
  status_ = status;
  for (size_t i = 0; i < kPeople.size(); ++i) {
    UiRect& well = Panel("Character" + std::to_string(i), body).rect();
    cards_[i] = BuildCard(Box(well, 330 * static_cast<float>(i), 48, 320, 0), i);
  }
}

HarborWindow::Card HarborWindow::BuildCard(UiRect& well, size_t person) {
  const Person& who = kPeople[person];
  const auto line = [&](const char* name, std::string text, float size, Color color, float y, float height,
                        TextAlign align) -> UiLabel& {
    UiLabel& label = Label(name, well, std::move(text), size, color, align);
    label.style.minSize = 11;
    Box(label.rect(), 14, y, -14, height);
    return label;
  };
  UiRect& portrait = HudUi::Img("Portrait", well, "Combat/portrait_ring", {}).rect();
  portrait.Put({0.5f, 1}, {0.5f, 1}, {0, -14}, {100, 100});
  UiImage& icon = HudUi::Img("Icon", portrait, "Icons/" + std::string(who.icon), {});
  icon.keepsAspect = true;
  icon.rect().Stretch(22, 22, 22, 22);
  line("Name", Format("{0} {1}", HudUi::L(who.turkish, who.english), who.name), 19, UiKit::Title, 120, 28,
       kCentred);
  line("Role", HudUi::L(who.turkishTrade, who.englishTrade), 14, UiKit::Sub, 148, 22, kCentred);
  Card card;
  UiLabel& words = line("Dialogue", "", 16, UiKit::Text, 180, 130, {TextSide::Left, TextHeight::Top});
  words.style.wraps = true;
  card.words = words;
  for (size_t i = 0; i < card.services.size(); ++i) {
    UiButton& button = UiKit::Btn(i == 0 ? "ActionA" : "ActionB", well, "…",
                                  i == 0 ? UiKit::Variant::Primary : UiKit::Variant::Normal,
                                  {*this, [this, person, i] { Use(person, i); }});
    button.rect().Put({0.5f, 0}, {0.5f, 0}, {0, i == 0 ? 60.0f : 14.0f}, {292, 40});
    card.services[i] = button;
  }
  return card;
}

// ---- What they say

void HarborWindow::ShowNow() {
  const auto* place = OfOwnShip<MapLocationOnline>();
  const bool isDocked = Docked();
  status_->text =
      !place ? HudUi::L("Oyuncu bekleniyor…", "Waiting for player…")
      : isDocked
          ? HudUi::L("Limana yanaştın. Liman güvenli bölgedir: NPC'ler saldırmaz, burada ateş açılamaz.",
                     "You are docked. The harbor is a safe zone: NPCs do not attack and firing is "
                     "disabled.")
      : place->IsOn(HarborZone::MapNumber, HarborZone::MapLayer)
          ? HudUi::L("Liman 1/1 haritasının ortasındadır. Hizmetler için yanaş.",
                     "The harbor is in the middle of map 1/1. Dock to use its services.")
          : HudUi::L("Liman 1/1 haritasındadır. Hizmetler yalnız limana yanaşınca açılır.",
                     "The harbor is on map 1/1. Services open only while docked.");
  if (!place) return;
  for (size_t i = 0; i < kPeople.size(); ++i) {
    const Counsel counsel = (this->*kPeople[i].counsel)();
    cards_[i].words->text = counsel.words;
    for (size_t j = 0; j < counsel.services.size(); ++j) {
      UiButton& button = *cards_[i].services[j];
      button.object().GetBelow<UiLabel>()->text = counsel.services[j].label;
      button.isInteractable = isDocked && counsel.services[j].isReady;
    }
  }
}

HarborWindow::Counsel HarborWindow::HarborMaster() {
  const auto* quests = OfOwnShip<PlayerQuestOnline>();
  const QuestDefinition *active = nullptr, *offered = nullptr;
  for (const QuestDefinition* quest : quests->GetVisibleQuests()) {
    const bool isActive = quests->IsQuestActive(quest->questId);
    const QuestDefinition*& first = isActive ? active : offered;
    if (!first && (isActive || !quest->isEventQuest)) first = quest;
  }
  const auto about = [](const std::string& words, const QuestDefinition& quest) {
    return Format(words, QuestText::Name(quest),
                  quest.goals.empty() ? std::string() : QuestGoalDisplay::Action(quest.goals.front()));
  };
  const Service list = Visit(HudUi::L("Görevleri Aç", "Open Quests"), "QuestButton");
  const Service guide = Visit(HudUi::L("Kaptan Rehberi", "Captain Guide"), "CaptainGuideButton");
  if (active)
    return {about(HudUi::L("Aktif görevin: <b>{0}</b>\n{1}", "Active quest: <b>{0}</b>\n{1}"), *active),
            {list, guide}};
  if (!offered)
    return {HudUi::L("Bu seviyede yeni görev kalmadı. Haftalık kontratlara ve seviye sınavına bak.",
                     "No new quests at this level. Check weekly contracts and the level exam."),
            {list, guide}};
  return {about(HudUi::L("Sana uygun bir iş var: <b>{0}</b>\n{1}", "I have a job for you: <b>{0}</b>\n{1}"),
                *offered),
          {list, {HudUi::L("Görevi Kabul Et", "Accept Quest"), [questId = offered->questId] {
                    OfOwnShip<PlayerQuestOnline>()->ToServer<&PlayerQuestOnline::CmdAcceptQuest>(questId);
                  }}}};
}

HarborWindow::Counsel HarborWindow::Shipwright() {
  const auto* hull = OfOwnShip<PlayerStatsOnline>();
  const bool isArmed = OfOwnShip<PlayerCannonInventoryOnline>()->TotalEquipped() > 0;
  const bool isDamaged = hull->IsAfloat() && hull->currentHp < hull->maxHp;
  const bool isRepairing = OfOwnShip<PlayerRepairOnline>()->isRepairing;
  const Service repair = {
      isRepairing ? HudUi::L("Tamir Sürüyor", "Repairing") : HudUi::L("Tamir Et", "Repair"),
      [] { OfOwnShip<PlayerRepairOnline>()->ToServer<&PlayerRepairOnline::CmdStartRepair>(); },
      isDamaged && !isRepairing};
  if (!isArmed)
    return {PlayerCannonInventoryOnline::UnarmedAdvice(),
            {repair, Visit(HudUi::L("Gemi Paneli", "Ship Panel"), "ShipPanelButton")}};
  const Service workshop = Visit(HudUi::L("Atölye", "Workshop"), "WorkshopButton");
  if (!hull->IsAfloat())
    return {LocalizationManager::L("DEATH_SHIP_SUNK", "Geminiz battı."), {repair, workshop}};
  if (!isDamaged)
    return {HudUi::L("Gemin denize hazır. Atölyede NPC ve canavar malzemeleriyle rol topları üretebilirsin.",
                     "Your ship is ready. In the workshop you can craft role cannons from NPC and monster "
                     "materials."),
            {repair, workshop}};
  const double percent = 100.0 * hull->currentHp / hull->maxHp;
  return {Format(HudUi::L("Gövde %{0}. Limanda güvenle tamir edebilirsin.",
                          "Hull at {0}%. You can repair safely in the harbor."),
                 RoundHalfEven(percent)),
          {repair, workshop}};
}

HarborWindow::Counsel HarborWindow::Merchant() {
  constexpr int32_t kEnoughShot = 1000;
  const auto* ammo = OfOwnShip<PlayerAmmoInventoryOnline>();
  const auto* harpoons = OfOwnShip<PlayerHarpoonOnline>();
  const int32_t shot = ammo->GetAmmoAmount(ammo->selectedAmmoId.Get());
  const bool hasHarpoon = harpoons->Selected() && harpoons->GetCount(harpoons->Selected()->harpoonId) > 0;
  return {shot < kEnoughShot ? Format(HudUi::L("Seçili güllen azalıyor ({0}). Denize çıkmadan ikmal yap.",
                                               "Your selected shot is running low ({0}). Resupply before "
                                               "sailing."),
                                      Grouped(shot))
          : hasHarpoon ? HudUi::L("İkmal tamam. Farklı işler için ekipman düzenlerini kaydetmeyi unutma.",
                                  "Supplies are fine. Remember to save equipment setups for different jobs.")
                       : HudUi::L("Canavar avı için zıpkın gerekir; markette bulabilirsin.",
                                  "Monster hunting needs harpoons; you will find them in the market."),
          {Visit(HudUi::L("Market", "Market"), "MarketButton"),
           Visit(HudUi::L("Ekipman Düzenleri", "Equipment Setups"), "EquipmentLoadoutButton")}};
}

// ---- What they do

HarborWindow::Service HarborWindow::Visit(std::string label, std::string_view menuEntry) {
  return {std::move(label), [this, menuEntry] {
            if (TopBarDrawers::Press(menuEntry)) Close();
          }};
}

void HarborWindow::Use(size_t person, size_t service) {
  if (!Docked()) return;
  const Service wanted = (this->*kPeople[person].counsel)().services[service];
  if (wanted.isReady) wanted.use();
}
