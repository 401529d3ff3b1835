#include "game/hud/CaptainGuideWindow.h"

#include <algorithm>
#include <iterator>

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/CannonDefinition.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/NpcNames.h"
#include "common/content/ShipSkinDefinition.h"
#include "common/content/WorkshopDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/ItemNameLocalizer.h"
#include "common/maps/OwnShip.h"
#include "common/windows/MobileControls.h"
#include "engine/Scene.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/ShipAttackPower.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/hud/TopBarDrawers.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"

namespace {

// The cells of a row stand at the same place of every line.
struct Column {
  std::string text;
  int place = 0;  // percent of the width
};
std::string Line(const std::vector<Column>& columns) {
  std::string line;
  for (const Column& column : columns) line += Format("<pos={0}%>", column.place) + column.text;
  return line + "\n";
}
std::string Head(const std::vector<Column>& columns) {
  return "<color=#8FA3BF>" + Line(columns) + "</color>";
}

std::string NameOf(const auto& goods) {
  return ItemNameLocalizer::LocalizeName(goods.displayName);
}

std::string WithHeadings(std::string text) {
  text = ReplaceAll(text, "<b>", "<color=#F5CB6E><size=120%><b>");
  return ReplaceAll(text, "</b>", "</b></size></color>");
}

// ---- Pages

std::string Mark(bool isDone) {
  return isDone ? "<color=#8CF0A0>[+]</color> " : "<color=#FFD27A>[ ]</color> ";
}

std::string FirstVoyage(const Object& ship) {
  const auto* cannons = ship.Get<PlayerCannonInventoryOnline>();
  const auto* sails = ship.Get<PlayerShipInventoryOnline>();
  const auto* harpoons = ship.Get<PlayerHarpoonOnline>();
  const auto* quests = ship.Get<PlayerQuestOnline>();
  return HudUi::L("<b>Denize çıkış hazırlığı</b>\nYeşil olan gemide hazır, sarı olan seni bekliyor.\n\n",
                  "<b>Ready for sea?</b>\nWhat is green is ready on your ship, what is yellow still waits "
                  "for you.\n\n") +
         Mark(cannons && cannons->TotalEquipped() > 0) +
         HudUi::L("Gemi → Gemi Paneli → Depo: en az bir top kuşan. Satın alınan top önce depoya gider.\n",
                  "Ship → Ship Panel → Depot: equip at least one cannon. Cannons you buy arrive in the depot."
                  "\n") +
         Mark(sails && sails->TotalEquipped() > 0) +
         HudUi::L("Depoda yelken kuşan. Yelken gemi hızına etki eder.\n",
                  "Equip a sail in the depot. Sails make your ship faster.\n") +
         Mark(harpoons && harpoons->GetCount(harpoons->selectedHarpoonId.Get()) > 0) +
         HudUi::L(
             "Zıpkın panelinden elindeki bir zıpkını seç. Canavarlar top yerine zıpkınla avlanır.\n",
             "Pick a harpoon you own in the harpoon panel. Monsters are hunted with harpoons, not cannons."
             "\n") +
         Mark(quests && quests->IsQuestCompleted("lv1_quest1")) +
         NpcNames::DisplayInText(
             HudUi::L("Görevler → Görevler: İlk Av görevini başlat, Red Korsar batır ve ödülü al.\n",
                      "Quests → Quests: accept First Hunt, sink Red Korsar and claim the reward.\n")) +
         "\n" +
         HudUi::L(
             "<b>İlk rota</b>\n"
             "1.  Denizde bir yer seç: gemin oraya gider.\n"
             "2.  Bir düşman seç, yaklaş ve saldır.\n"
             "3.  Gövden hasar alınca saldırıyı durdur ve tamir et.\n"
             "4.  Yolda pırıltı topla.\n"
             "5.  Görevlerine bak: en çok XP'yi onlar verir.\n"
             "\n"
             "Oyuk gülle ucuz başlangıçtır. Ekipmanın eksikse saldırı başlamayabilir. Gövden hasar aldıktan "
             "hemen sonra tamir kısa süre kilitli kalır.",
             "<b>Your first route</b>\n"
             "1.  Choose a place on the sea: your ship sails there.\n"
             "2.  Choose an enemy, sail close and attack.\n"
             "3.  When your hull is damaged, stop attacking and repair.\n"
             "4.  Collect glitter on your way.\n"
             "5.  Look at your quests: they give the most XP.\n"
             "\n"
             "Hollow shot is the cheap way to start. An attack may not start while equipment is missing. "
             "Right after your hull takes damage, repair is locked for a moment.");
}

std::string Combat(const Object&) {
  return HudUi::L(
      "<b>Hedef ve menzil</b>\nNPC gemilerine toplarla, canavarlara zıpkınla saldır. Seçmek "
      "saldırmak değildir; saldırı komutunu da vermelisin. Menzil dışındaki hedef için önce yaklaş."
      "\n\n<b>Mühimmat</b>\nHer atış envanter tüketir. Gülle hasarı, topun isabeti, doldurma "
      "süresi ve takılı top sayısı birlikte önemlidir. Buz ve kalp güllesi özel kontrol etkilerine "
      "sahiptir; etkinlik güllesinin bonusunu ürün bilgisinden kontrol et.\n\n<b>Tamir ve kaçış</b>"
      "\nSaldırıyı durdurup tamiri başlat. Hasar almak tamiri kesebilir. Hız ve görünmezlik "
      "eşyalarının süre/bekleme sınırlarını takip et.\n\n<b>Ele geçirme</b>\nSadece PvP "
      "haritasında, menzildeki düşük canlı rakibe ve kuşanılmış korsanla denenebilir. Güç "
      "karşılaştırması ve korsan kayıpları vardır. PvE haritasında başka oyuncudan altın çalınamaz.",
      "<b>Targets and range</b>\nAttack NPC ships with cannons and monsters with harpoons. "
      "Selecting is not attacking: you must give the attack order too. Sail closer when the target "
      "is out of range.\n\n<b>Ammo</b>\nEvery shot uses ammo. Ammo damage, cannon accuracy, reload "
      "time and the number of equipped cannons all count. Ice and heart shells have special "
      "effects; see the item's info for the bonus of event ammo.\n\n<b>Repair and escape</b>\nStop "
      "attacking and start the repair. Taking damage can interrupt it. Watch the duration and "
      "cooldown of speed and invisibility items.\n\n<b>Boarding</b>\nOnly on PvP maps, against a "
      "nearby opponent with low HP, and with pirates aboard. Your crews are compared and pirates "
      "can be lost. On PvE maps nobody can take another player's gold.");
}

std::string Progression(const Object&) {
  return HudUi::L(
      "<b>Seviye ve sınav</b>\nGörev XP eşiğini doldur, sonra bulunduğun seviyenin sınav "
      "hedeflerini bitir. Sadece XP kazanmak seviye atlatmaz. Aktif görevleri takip panelinde "
      "görebilirsin.\n\n<b>Görev zincirleri</b>\nBazı görevler önceki görevin tamamlanmasıyla "
      "açılır. Sandık, hasar ve bonus harita hedefleri yalnız görev aktifken ilerler. Önceden "
      "yapılan işler geriye dönük sayılmaz.\n\n<b>Üç ekipman düzeni</b>\nGemi → Düzenler: "
      "kuşanılmış top/yelken/korsanlarını kaydet. Daha sonra aynı ekipmana hâlâ sahipsen uygula. "
      "Kayıp ekipman varsa hiçbir parça değiştirilmez. Düzenler eşya üretmez ve savaşta "
      "uygulanamaz.\n\n<b>Mojo ve bonus haritalar</b>\nMojo ödülleriyle parça topla, harita "
      "oluştur ve dalgaları tamamla. Günlük giriş sınırını ve ödül koşullarını panelde kontrol et."
      "\n\n<b>Kupa odası</b>\nAçma hedefini tamamla, kupayı uygun rafa yerleştir ve geliştirme "
      "koşullarını incele. Sadece envanterde bulunması tüm bonusları etkinleştirmez.",
      "<b>Level and trial</b>\nFill your quest XP, then finish the goals of your level's trial. XP "
      "alone does not raise your level. The tracker shows your active quests.\n\n<b>Quest "
      "chains</b>\nSome quests open when the one before is done. Chests, damage and bonus maps "
      "count only while the quest is active. What you did before does not count.\n\n<b>Three "
      "equipment setups</b>\nShip → Setups: save your equipped cannons, sails and pirates. Apply "
      "them later if you still own it all. If something is missing, nothing changes. Setups create "
      "no items and cannot be applied in battle.\n\n<b>Mojo and bonus maps</b>\nCollect pieces "
      "from Mojo rewards, build a map and clear its waves. The panel shows the daily limit and the "
      "reward rules.\n\n<b>Trophy room</b>\nMeet a trophy's goals, put it on the right shelf and "
      "see what its upgrades need. Owning it does not activate every bonus.");
}

std::string WorldAndGuild(const Object&) {
  return HudUi::L(
      "<b>PvE / PvP</b>\n1 ve 2 numaralı haritalar PvE'dir. Üst haritalar ve av haritası PvP "
      "içerir; bonus haritalar kişisel PvE alanıdır. Dünya haritasındaki seviye gereksinimlerini "
      "kontrol et.\n\n<b>Grup</b>\nGrup üyeleriyle aynı haritada oynayın. BP paylaşımı ve "
      "çiftçilik korumaları vardır; grup kurmak her ganimeti otomatik paylaşmak demek değildir.\n\n"
      "<b>Filo ve ada</b>\nFiloya başvur, yetkileri ve bankayı kontrol et. Ada kuleleri, ele "
      "geçirme ve tamir filo ekonomisini etkiler. Dost/düşman ilişkileri önemlidir.\n\n"
      "<b>Etkinlik</b>\nEtkinlik görevleri, boss'lar ve yapboz farklı hedefler sunar. Önerilen "
      "seviyeyi ve ödül şartını incele. Çok güçlü bir boss'u tek başına yenmek zorunda değilsin."
      "\n\n<b>Günlük hedef</b>\nKupa Odası → Günlük Görevler, giriş ödülü ve bonus harita "
      "limitlerine bak. Son seviyede açılan ustalık görevleriyle farklı oyun sistemlerini dene.",
      "<b>PvE / PvP</b>\nMaps 1 and 2 are PvE. Higher maps and the hunt map allow PvP; bonus maps "
      "are your own PvE waters. The world map shows the level each map needs.\n\n<b>Group</b>\n"
      "Play on the same map as your group. BP is shared, with limits against farming; being in a "
      "group does not share all loot.\n\n<b>Guild and islands</b>\nApply to a guild and look at "
      "its ranks and bank. Island towers, conquests and repairs shape the guild's economy. Allies "
      "and enemies matter.\n\n<b>Events</b>\nEvent quests, bosses and the puzzle have goals of "
      "their own. Check the recommended level and the reward rule. You do not have to beat a "
      "mighty boss alone.\n\n<b>Daily goals</b>\nTrophy Room → Daily Missions, the login bonus and "
      "your bonus map limit. At the last level, mastery quests lead you through the rest of the "
      "game.");
}

std::string CannonTable() {
  std::vector<const CannonDefinition*> cannons;
  for (const CannonDefinition& cannon : ContentOf<Catalogue<CannonDefinition>>()) {
    if (cannon.cannonId != "cannon_admiral") cannons.push_back(&cannon);
  }
  std::ranges::stable_sort(cannons, {}, [](const CannonDefinition* cannon) {
    return std::pair(cannon->range, cannon->hitChancePercent);
  });
  std::string text = Head({{HudUi::L("Top", "Cannon")},
                           {HudUi::L("İsabet", "Accuracy"), 38},
                           {HudUi::L("Menzil", "Range"), 53},
                           {HudUi::L("Dolum", "Reload"), 68},
                           {HudUi::L("Bonus", "Bonus"), 83}});
  for (const CannonDefinition* cannon : cannons) {
    const bool hasBonus = cannon->nonHollowAmmoDamageBonus != 0 || cannon->hollowAmmoDamageBonus != 0;
    text +=
        Line({{NameOf(*cannon)},
              {HudUi::Percent(std::to_string(cannon->hitChancePercent)), 38},
              {Decimal(cannon->range) + " m", 53},
              {Decimal(cannon->reloadSeconds) + HudUi::L(" sn", " s"), 68},
              {hasBonus ? Format("+{0}/+{1}", cannon->nonHollowAmmoDamageBonus, cannon->hollowAmmoDamageBonus)
                        : "-",
               83}});
  }
  return text;
}

std::string EliteTable() {
  const auto& skins = ContentOf<Catalogue<ShipSkinDefinition>>();
  std::string text = Head({{HudUi::L("Elit", "Elite")},
                           {HudUi::L("Gereken puan", "Points needed"), 20},
                           {HudUi::L("Ek can", "Bonus HP"), 53}});
  for (int32_t level = 1; level <= PlayerStatsOnline::MaxEliteLevel; ++level) {
    const auto skin = std::ranges::find_if(skins, [level](const ShipSkinDefinition& each) {
      return each.skinCategory == ShipSkinCategory::Elite && each.requiredEliteLevel == level;
    });
    const bool hasBonus = skin != std::end(skins) && skin->bonusHp > 0;
    text += Line({{std::to_string(level)},
                  {Grouped(PlayerStatsOnline::EliteLevelRequirements[level]), 20},
                  {hasBonus ? "+" + Grouped(skin->bonusHp) : "-", 53}});
  }
  return text;
}

std::string CannonsAndElite(const Object&) {
  return HudUi::L("<b>Toplar</b>\n", "<b>Cannons</b>\n") +
         HudUi::L(
             "İsabet: atışın hedefe işleyen payı. Menzil: hedefin bu halkanın içinde olması gerekir "
             "(Gözcü Bilgisi halkayı gösterir). Dolum: iki salvo arası süre. Bonus: gülle başına ek hasar."
             "\n\n",
             "Accuracy: the share of the shot that lands. Range: the target must be inside this ring "
             "(Scout Knowledge shows it). Reload: time between two volleys. Bonus: extra damage per "
             "cannonball.\n\n") +
         CannonTable() +
         HudUi::L(
             "\nBonus = normal / delici gülle başına ek hasar. Takılı bütün toplar TEK salvoda ateşlenir; "
             "salvonun dolum süresi topların hasar payına göre ortalanır (saniye başı hasar aynı kalır). "
             "Menzil dışındaki top o salvoya katılmaz. Daha yüksek isabet ve bonus = aynı gülleyle daha "
             "çok hasar.\n\n",
             "\nBonus = extra damage per normal / hollow cannonball. All equipped cannons fire in ONE "
             "volley; its reload time is averaged by each cannon's share of the damage (damage per second "
             "stays the same). A cannon out of range skips the volley. More accuracy and bonus = more "
             "damage from the same ammo.\n\n") +
         HudUi::L("<b>Elit seviyesi ve Elit tasarımlar</b>\n", "<b>Elite level and Elite designs</b>\n") +
         HudUi::L(
             "Elit puanı NPC/oyuncu vurarak toplanır. Her elit seviyesi bir Elit gemi tasarımını açar; "
             "tasarımın tek farkı ek gövde canıdır (Gemi Paneli → Tasarım).\n\n",
             "You earn Elite points by hitting NPCs and players. Each Elite level unlocks an Elite ship "
             "design; all it adds is hull HP (Ship Panel → Design).\n\n") +
         EliteTable();
}

// What the equipped cannons do with each shot aboard, the strongest first.
std::string OwnAmmoTable(const Object& ship) {
  const auto* cannons = ship.Get<PlayerCannonInventoryOnline>();
  const auto* magazine = ship.Get<PlayerAmmoInventoryOnline>();
  if (!cannons || !magazine || cannons->TotalEquipped() == 0) return "";
  std::vector<std::pair<int64_t, const AmmoDefinition*>> shots;
  for (const AmmoDefinition& ammo : ContentOf<Catalogue<AmmoDefinition>>()) {
    if (magazine->GetAmmoAmount(ammo.ammoId) > 0)
      shots.emplace_back(ShipAttackPower::Compute(ship, &ammo).damage, &ammo);
  }
  std::ranges::stable_sort(shots, std::greater(), &std::pair<int64_t, const AmmoDefinition*>::first);
  std::string text =
      HudUi::L("<b>Senin dizilimin, elindeki güllelerle</b>\n", "<b>Your setup with the ammo you own</b>\n");
  for (const auto& [damage, ammo] : shots) {
    const bool isSelected = ammo->ammoId == magazine->selectedAmmoId.Get();
    const std::string line = Line(
        {{NameOf(*ammo)},
         {ShipAttackPower::FormatDamage(damage) + (isSelected ? HudUi::L("  ← seçili", "  ← selected") : ""),
          38}});
    text += isSelected ? "<color=#8CF0A0>" + line + "</color>" : line;
  }
  return text + "\n" +
         HudUi::L(
             "Buz ve patlayıcı gibi özel gülleler, başka etkileri uğruna daha az hasar verebilir.\n\n",
             "Special shot such as ice or explosive may do less damage for the sake of its other effects."
             "\n\n");
}

std::string WorkshopLines() {
  std::string text;
  for (const WorkshopRecipe& recipe : ContentOf<Catalogue<WorkshopRecipe>>()) {
    const CannonDefinition* input = CannonDatabase::GetCannon(recipe.inputCannon);
    const CannonDefinition* output = CannonDatabase::GetCannon(recipe.outputCannon);
    if (!input || !output) continue;
    text +=
        Format(HudUi::L("• Atölye: {0} × {1} → {2} × {3} ({4} m, {5} sn, isabet %{6}; seviye {7}+)\n",
                        "• Workshop: {0} × {1} → {2} × {3} ({4} m, {5}s, {6}% acc.; level {7}+)\n"),
               recipe.inputCount, NameOf(*input), recipe.outputCount, NameOf(*output), Decimal(output->range),
               Decimal(output->reloadSeconds), output->hitChancePercent, recipe.minimumLevel);
  }
  return text;
}

std::string DepotAndSetup(const Object& ship) {
  const auto* cannons = ship.Get<PlayerCannonInventoryOnline>();
  std::string text =
      HudUi::L("<b>Saldırı Gücü neye bağlı?</b>\n", "<b>What sets Attack Power?</b>\n") +
      HudUi::L(
          "Deponun gösterdiği Saldırı Gücü = takılı toplar × seçili güllenin hasarı (+ topun bu "
          "gülleye eki). Topçu Desteği, kaledeki Barut Matarası ve bonus harita hasar ödülü üstüne "
          "eklenir. Gülleyi değiştirince o da değişir. Gerçek vuruşlar isabet ve şans yüzünden altında "
          "kalır.\n\n",
          "The depot's Attack Power = equipped cannons × the damage of your selected shot (+ what the "
          "cannon adds to it). Gunner Support, the castle's Gunpowder Flask and the bonus map damage "
          "reward come on top. It changes with the ammo. Real hits land below it, because of accuracy "
          "and luck.\n\n") +
      OwnAmmoTable(ship) + HudUi::L("<b>Dizilim ipuçları</b>\n", "<b>Setup tips</b>\n");
  if (cannons) {
    text += Format(
        HudUi::L(
            "• Top yuvaların: {0} / {1}. Boş yuva, kayıp hasardır. Mojo Güvertesi, Altın Güverte, "
            "Kristal Nimeti ve kaledeki Top Ambarı yuva ekler. Süreli bir ek bitince fazla toplar "
            "depoya döner.\n",
            "• Your cannon slots: {0} / {1}. An empty slot is lost damage. Mojo Deck, Gold Deck, Crystal "
            "Blessing and the castle's Cannon Storage add slots. When a timed one ends, the extra "
            "cannons return to the depot.\n"),
        cannons->TotalEquipped(), cannons->CurrentMaxEquippedCannons());
  }
  return text +
         HudUi::L(
             "• Bütün toplar tek salvoda ateşlenir. Hedefe yetişmeyen top o salvoya katılmaz; 6 m gibi "
             "kısa menzilli hızlı toplar yakın dövüş içindir.\n• Karışık dizilimde dolum süresi, topların "
             "hasar payına göre ortalanır.\n• Fitilci Çocuk, Topçu Yardımcısı ve kaledeki Top Yükleyici "
             "dolumu kısaltır.\n• Topçu Desteği (+%5), kaledeki Barut Matarası ve bonus harita hasar "
             "ödülü hasarı artırır.\n• Gemi → Düzenler üç dizilim saklar.\n\n",
             "• All cannons fire in one volley. One that cannot reach the target skips it; fast cannons "
             "with a short range, such as 6 m, are for close fights.\n• In a mixed setup the reload time "
             "is averaged by each cannon's share of the damage.\n• Fuse Boy, Gun Loader and the castle's "
             "Cannon Loader shorten the reload.\n• Gunner Support (+5%), the castle's Gunpowder Flask and "
             "the bonus map damage reward add damage.\n• Ship → Setups keeps three setups.\n\n") +
         HudUi::L("<b>Toplar nereden gelir?</b>\n", "<b>Where do cannons come from?</b>\n") +
         HudUi::L(
             "• Market (altın veya inci), açık artırma, canavar ganimeti, etkinlik ve paket ödülleri. "
             "Yeni top depoya gelir.\n",
             "• Market (gold or pearls), auction, monster loot, rewards of events and packs. A new cannon "
             "arrives in the depot.\n") +
         WorkshopLines() +
         HudUi::L(
             "\n<b>Başkalarına bak</b>\nSosyal → Kaptan Profili, denizdeki bir kaptanın toplarını, "
             "güllesini ve Saldırı Gücünü gösterir. ",
             "\n<b>Look at others</b>\nSocial → Captain Profile shows the cannons, ammo and Attack Power "
             "of a captain at sea. ") +
         (MobileControls::Enabled() ? HudUi::L("Sohbette parmağını bir ismin üstünde tutmak da yeter.",
                                               "Holding your finger on a name in the chat does the same.")
                                    : HudUi::L("Sohbette bir isme sağ tıklamak da yeter.",
                                               "A right click on a name in the chat does the same."));
}

struct Page {
  std::string_view turkish, english;
  std::string (*text)(const Object& ship);
};
constexpr Page kPages[] = {{"İlk Yolculuk", "First Voyage", FirstVoyage},
                           {"Savaş", "Combat", Combat},
                           {"Gelişim", "Progression", Progression},
                           {"Dünya ve Filo", "World & Guild", WorldAndGuild},
                           {"Toplar ve Elit", "Cannons & Elite", CannonsAndElite},
                           {"Depo ve Dizilim", "Depot & Setup", DepotAndSetup}};

}  // namespace

CaptainGuideWindow& CaptainGuideWindow::AddTo(Scene& scene) {
  auto& window = scene.Add("CaptainGuideWindow").Add<CaptainGuideWindow>();
  TopBarDrawers::Offer("CaptainGuideButton", {window, [&window] { window.Toggle(); }});
  return window;
}

void CaptainGuideWindow::BuildContent(UiRect& body) {
  tabs_.clear();
  for (size_t i = 0; i < std::size(kPages); ++i) {
    UiButton& tab =
        UiKit::Tab("Page" + std::to_string(i), body, HudUi::L(kPages[i].turkish, kPages[i].english),
                   {*this, [this, i] { ShowPage(i); }});
    Box(tab.target->rect(), 143 * static_cast<float>(i), 4, 139, 38);
    tabs_.push_back(tab);
  }
  UiRect& well = Panel("ScrollArea", body).rect();
  Box(well, 0, 50, 0, 0);
  UiScroll& scroll = UiKit::Scroll("GuideScroll", well);
  scroll.rect().Stretch(6, 6, 4, 6);
  Vertical(*scroll.content, 0, 12);
  UiLabel& copy = Label("GuideText", *scroll.content, "", 17, UiKit::Text, {TextSide::Left, TextHeight::Top});
  copy.style.wraps = true;
  copy.style.overflow = TextOverflow::Shown;
  copy.style.lineSpacing = 16;
  copy_ = copy;
  ShowPage(page_);
}

void CaptainGuideWindow::ShowPage(size_t page) {
  page_ = page;
  for (size_t i = 0; i < tabs_.size(); ++i) UiKit::Choose(tabs_[i].Get(), i == page);
  StartAtTop(copy_->rect());
  ShowNow();
}

void CaptainGuideWindow::ShowNow() {
  const NetworkIdentity* ship = Network::Current().localPlayer();
  if (!ship) {
    copy_->text = HudUi::L("Oyuncu bekleniyor…", "Waiting for player…");
    return;
  }
  std::string text = kPages[page_].text(ship->object());
  if (const auto* level = ship->object().Get<PlayerLevelOnline>())
    text += "\n\n<color=#8FA3BF>" +
            Format(HudUi::L("Mevcut seviye: {0}", "Current level: {0}"), level->currentLevel.Get()) +
            "</color>";
  copy_->text = WithHeadings(std::move(text));
}
