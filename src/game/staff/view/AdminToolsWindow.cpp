#include "game/staff/view/AdminToolsWindow.h"

#include "base/Text.h"
#include "common/Captain.h"
#include "common/content/NpcNames.h"
#include "common/localization/HudUi.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/windows/InputBlocker.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/npc/NpcSpawner.h"
#include "game/staff/view/AdminPanelUI.h"
#include "game/staff/view/AdminSpectate.h"
#include "render/Camera.h"
#include "render/text/TextLayout.h"

namespace {

using Staff = AdminSystem;
using Variant = UiKit::Variant;

constexpr double kRefreshSeconds = 5;
constexpr float kOnlineWidth = 530, kSelfWidth = 320, kHalf = 157;

UiButton& SmallButton(UiRect& parent, std::string name, std::string text, Variant variant, Component& owner,
                      std::function<void()> act) {
  return UiKit::Btn(std::move(name), parent, std::move(text), variant, {owner, std::move(act)}, 13);
}

UiTextField& TextField(UiRect& parent, std::string name, std::string hint, int limit) {
  UiTextField& field = UiTextField::Add(parent, std::move(name));
  UiKit::StyleInput(&field);
  field.placeholder->text = std::move(hint);
  field.limit = limit;
  return field;
}

// A well with a list in it.
UiRect& List(UiRect& parent, std::string name, float x, float y, float width, float height) {
  UiRect& well = KitWindow::Panel(std::move(name), parent).rect();
  KitWindow::Box(well, x, y, width, height);
  UiScroll& scroll = UiKit::Scroll("Rows", well);
  scroll.rect().Stretch(4, 4, 2, 4);
  KitWindow::Vertical(*scroll.content, 3, 3);
  return *scroll.content;
}

}  // namespace

void AdminToolsWindow::OpenIn(Scene& scene) {
  auto* tools = scene.First<AdminToolsWindow>();
  if (!tools) tools = &scene.Add("AdminTools").Add<AdminToolsWindow>();
  if (auto* panel = scene.First<AdminPanelUI>(); panel && panel->IsOpen()) {
    panel->Close();
    tools->returnsToPanel_ = true;
  }
  tools->Open();
}

void AdminToolsWindow::OnCreate() {
  Staff::Heard().online.Subscribe(*this, [this](const std::vector<Staff::OnlineCaptain>& captains) {
    online_ = captains;
    if (IsOpen()) ShowOnline();
  });
}

void AdminToolsWindow::BuildContent(UiRect& body) {
  UiRect& maps = UiRect::Add(body, "Maps");
  Box(maps, 0, 0, 290, 0);
  BuildMaps(maps);
  UiRect& online = UiRect::Add(body, "Online");
  Box(online, 300, 0, kOnlineWidth, 0);
  BuildOnline(online);
  UiRect& self = UiRect::Add(body, "Self");
  Box(self, 840, 0, 0, 0);
  BuildSelf(self);
  BuildNpcs(self);
  BuildServer(self);
}

void AdminToolsWindow::OnOpened() {
  RequestOnline();
  ShowOnline();
  SendSelected(sendsSelected_);
}

void AdminToolsWindow::ShowNow() {
  ShowMaps();
}

void AdminToolsWindow::Tick() {
  if (Clock::Current().UnscaledTime() >= nextRequest_) RequestOnline();
}

void AdminToolsWindow::OnFrame() {
  KitWindow::OnFrame();
  if (IsOpen() && !IsOwnAdmin()) Close();
  if (!IsOpen() && std::exchange(returnsToPanel_, false)) scene().First<AdminPanelUI>()->Open();
  TeleportToClick();
}

// ---- Maps

void AdminToolsWindow::BuildMaps(UiRect& column) {
  Section(column, "Haritalar", "Maps", 0, 0, 290);
  UiButton& me =
      UiKit::Tab("Me", column, HudUi::L("Ben", "Me"), {*this, [this] { SendSelected(false); }}, 13);
  Box(me.rect(), 0, 22, 141, 30);
  me_ = me;
  UiButton& selected = UiKit::Tab("SelectedPlayer", column, HudUi::L("Seçili oyuncu", "Selected player"),
                                  {*this, [this] { SendSelected(true); }}, 13);
  Box(selected.rect(), 149, 22, 141, 30);
  selected_ = selected;
  UiLabel& target = Label("Target", column, "", 13, UiKit::Sub);
  Box(target.rect(), 0, 56, 290, 22);
  target_ = target;
  maps_.clear();
  for (int32_t number = 1; number <= MapRulesOnline::SeaMapLast; ++number) {
    for (int32_t layer = 1; layer <= MapRulesOnline::SeaMapLayers; ++layer) {
      const std::string_view type = MapRulesOnline::GetMapTypeText(number, layer);
      AddMap(column, number, layer,
             Format("{0}/{1}  <size=11><color=#{2}>{3}</color></size>", number, layer,
                    type == "PVE" ? "8FD18F" : "E08A7A", type),
             static_cast<float>(layer - 1) * 149, 82 + 30 * static_cast<float>(number - 1), 141, 26);
    }
  }
  AddMap(column, 0, 0, HudUi::L("Av Haritası (0/0)", "Hunt Map (0/0)"), 0, 446, 290, 28);
  UiLabel& map = Label("Map", column, "", 13, UiKit::Sub);
  Box(map.rect(), 0, 480, 290, 22);
  map_ = map;
}

void AdminToolsWindow::AddMap(UiRect& column, int32_t mapNumber, int32_t mapLayer, std::string label, float x,
                              float y, float width, float height) {
  const std::string code = Format("{0}/{1}", mapNumber, mapLayer);
  UiButton& button = UiKit::Tab("Map" + code, column, std::move(label),
                                {*this, [this, mapNumber, mapLayer] { ClickMap(mapNumber, mapLayer); }}, 13);
  Box(button.rect(), x, y, width, height);
  maps_[code] = button;
}

void AdminToolsWindow::ClickMap(int32_t mapNumber, int32_t mapLayer) {
  if (!sendsSelected_) return OrderStaff<&Staff::CmdAdminTeleportSelfToMap>(mapNumber, mapLayer);
  const auto& captain = *AdminSelectedPlayer::Instance;
  if (!captain.HasPlayer()) return;
  OrderStaff<&Staff::CmdAdminSendPlayerToMap>(captain.accountId, mapNumber, mapLayer);
  nextRequest_ = Clock::Current().UnscaledTime() + 0.5;
}

void AdminToolsWindow::SendSelected(bool sendsSelected) {
  sendsSelected_ = sendsSelected;
  UiKit::Choose(me_.Get(), !sendsSelected);
  UiKit::Choose(selected_.Get(), sendsSelected);
  ShowMaps();
}

void AdminToolsWindow::ShowMaps() {
  const auto& captain = *AdminSelectedPlayer::Instance;
  if (!sendsSelected_)
    target_->text = HudUi::L("Tıkladığın haritaya sen ışınlanırsın.", "Click a map to teleport yourself.");
  else if (captain.HasPlayer())
    target_->text =
        HudUi::L("Gönderilecek: ", "Sending: ") +
        Format("<color=#F2DB99>{0}</color> (#{1})", WithoutTags(captain.playerName), captain.accountId);
  else
    target_->text = "<color=#E08A7A>" +
                    HudUi::L("Önce listeden bir oyuncu seç.", "Select a player from the list first.") +
                    "</color>";

  const auto* location = OfOwnShip<MapLocationOnline>();
  const std::string here = location ? location->MapCode() : "-";
  map_->text = HudUi::L("Şu an: ", "You are on: ") + here;
  for (const auto& [code, button] : maps_) UiKit::Choose(button.Get(), code == here);
}

// ---- Who is online

void AdminToolsWindow::BuildOnline(UiRect& column) {
  Section(column, "Online oyuncular", "Online players", 0, 0, 430);
  Box(SmallButton(column, "Refresh", HudUi::L("Yenile", "Refresh"), Variant::Normal, *this,
                  [this] { RequestOnline(); })
          .rect(),
      440, 0, 90, 24);
  UiTextField& search =
      TextField(column, "OnlineSearch", HudUi::L("İsim veya ID ara...", "Search name or ID..."), 40);
  Box(search.rect(), 0, 30, kOnlineWidth, 32);
  search.onChange.Subscribe(*this, [this](const std::string&) { ShowOnline(); });
  search_ = search;
  captains_ = List(column, "OnlineList", 0, 68, kOnlineWidth, -26);
  UiLabel& footer = Label("Footer", column, "", 13, UiKit::Sub);
  footer.rect().Put({0, 0}, {0, 0}, {2, 0}, {kOnlineWidth, 22});
  footer_ = footer;
}

void AdminToolsWindow::RequestOnline() {
  nextRequest_ = Clock::Current().UnscaledTime() + kRefreshSeconds;
  OrderStaff<&Staff::CmdAdminListOnline>();
}

void AdminToolsWindow::ShowOnline() {
  const std::string wanted = ToLower(Trim(search_->text()));
  Clear(*captains_);
  int shown = 0;
  for (const Staff::OnlineCaptain& captain : online_) {
    const bool isWanted = wanted.empty() || std::to_string(captain.accountId) == wanted ||
                          ToLower(captain.name).find(wanted) != std::string::npos;
    if (!isWanted) continue;
    AddCaptain(captain);
    ++shown;
  }
  footer_->text = Format(HudUi::L("{0} online · {1} gösteriliyor · 5 sn'de bir yenilenir",
                                  "{0} online · {1} shown · refreshes every 5s"),
                         online_.size(), shown);
}

void AdminToolsWindow::AddCaptain(const Staff::OnlineCaptain& captain) {
  const bool isSelected = captain.accountId == AdminSelectedPlayer::Instance->accountId;
  UiRect& row = Row(*captains_, 50, isSelected ? "tab_on" : "card");
  const char* role = captain.role == StaffRole::Admin       ? " <color=#FFB347>[A]</color>"
                     : captain.role == StaffRole::Moderator ? " <color=#7FC8F8>[M]</color>"
                                                            : "";
  Box(Label("Name", row, WithoutTags(captain.name) + role, 15, UiKit::Text).rect(), 8, 3, 260, 22);
  Box(Label("Info", row,
            Format("#{0} · {1} {2} · Lv {3}", captain.accountId, HudUi::L("Harita", "Map"), captain.map,
                   captain.level),
            13, UiKit::Sub)
          .rect(),
      8, 25, 260, 20);
  const int32_t account = captain.accountId;
  const auto add = [&](int slot, std::string text, Variant variant, std::function<void()> act) {
    UiButton& button =
        UiKit::Btn("B" + std::to_string(slot), row, std::move(text), variant, {*this, std::move(act)}, 12);
    button.rect().Put({1, 0.5f}, {1, 0.5f}, {-static_cast<float>(3 - slot) * 62 - 4, 0}, {58, 34});
  };
  add(0, HudUi::L("Seç", "Pick"), Variant::Primary, [this, captain] { Pick(captain); });
  add(1, HudUi::L("İzle", "Watch"), Variant::Normal, [this, account] {
    AdminSpectate::Request(account);
    returnsToPanel_ = false;  // it would lie over whom he watches
    Close();
  });
  add(2, HudUi::L("Git", "Go"), Variant::Normal,
      [account] { OrderStaff<&Staff::CmdAdminTeleportToPlayer>(account); });
  add(3, HudUi::L("Getir", "Bring"), Variant::Normal,
      [account] { OrderStaff<&Staff::CmdAdminBringPlayer>(account); });
}

void AdminToolsWindow::Pick(const Staff::OnlineCaptain& captain) {
  *AdminSelectedPlayer::Instance = {{.found = true,
                                     .accountId = captain.accountId,
                                     .playerName = captain.name,
                                     .level = captain.level,
                                     .mapText = captain.map}};
  OrderStaff<&Staff::CmdAdminSearchPlayer>(captain.accountId);  // knows the rest of him
  SendSelected(true);
  ShowOnline();
}

// ---- Himself

void AdminToolsWindow::BuildSelf(UiRect& column) {
  Section(column, "Kendim", "Myself", 0, 0, kSelfWidth);
  const auto add = [&](const char* name, std::string text, Variant variant, float x, float y, float width,
                       std::function<void()> act) {
    Box(SmallButton(column, name, std::move(text), variant, *this, std::move(act)).rect(), x, y, width, 30);
  };
  const auto own = [] { return Captain::Own().account; };
  add("GodOn", HudUi::L("God Aç", "God On"), Variant::Success, 0, 22, kHalf,
      [] { OrderStaff<&Staff::CmdAdminSetSelfGod>(true); });
  add("GodOff", HudUi::L("God Kapat", "God Off"), Variant::Normal, 163, 22, kHalf,
      [] { OrderStaff<&Staff::CmdAdminSetSelfGod>(false); });
  float x = 0;
  for (const int factor : {1, 2, 4, 8}) {
    add(("Speed" + std::to_string(factor)).c_str(), HudUi::L("Hız ", "Speed ") + std::to_string(factor) + "x",
        Variant::Normal, std::exchange(x, x + 81.5f), 58, 75.5f,
        [factor] { OrderStaff<&Staff::CmdAdminSetSelfSpeed>(static_cast<float>(factor)); });
  }
  add("Invisible", HudUi::L("Görünmez", "Invisible"), Variant::Normal, 0, 94, kHalf,
      [own] { OrderStaff<&Staff::CmdAdminSetInvisible>(own(), true); });
  add("Visible", HudUi::L("Görünür", "Visible"), Variant::Normal, 163, 94, kHalf,
      [own] { OrderStaff<&Staff::CmdAdminSetInvisible>(own(), false); });
  add("Heal", HudUi::L("Canı Doldur", "Full Heal"), Variant::Success, 0, 130, kHalf,
      [own] { OrderStaff<&Staff::CmdAdminHealFull>(own()); });
  add("Harbor", HudUi::L("Limana Dön", "Go to Harbor"), Variant::Normal, 163, 130, kHalf,
      [] { OrderStaff<&Staff::CmdAdminSendToHarbor>(0); });
  UiButton& click = SmallButton(column, "ClickTeleport", ClickTeleportText(), Variant::Normal, *this, [this] {
    clickTeleports_ = !clickTeleports_;
    clickTeleport_->object().GetBelow<UiLabel>()->text = ClickTeleportText();
  });
  Box(click.rect(), 0, 166, kSelfWidth, 30);
  clickTeleport_ = click;
}

std::string AdminToolsWindow::ClickTeleportText() const {
  return clickTeleports_ ? HudUi::L("Ctrl + Sol Tık Işınlanma: <color=#8FD18F>AÇIK</color>",
                                    "Ctrl + Left Click Teleport: <color=#8FD18F>ON</color>")
                         : HudUi::L("Ctrl + Sol Tık Işınlanma: KAPALI", "Ctrl + Left Click Teleport: OFF");
}

void AdminToolsWindow::TeleportToClick() {
  const Input& input = Input::Current();
  if (!clickTeleports_ || !IsOwnAdmin() || !input.IsControlHeld() || !input.ButtonWentDown(0)) return;
  if (InputBlocker::IsTyping() || UiPointer::IsOverUI() || !Camera::Main()) return;
  OrderStaff<&Staff::CmdAdminTeleportSelfToPoint>(Camera::Main()->ToGround(input.mouse));
}

// ---- NPC ships, and the server

void AdminToolsWindow::BuildNpcs(UiRect& column) {
  Section(column, "NPC çağır", "Spawn NPC", 0, 208, kSelfWidth);
  UiRect& npcs = List(column, "NpcList", 0, 230, kSelfWidth, 150);
  for (const NpcTemplate* npc : NpcSpawner::Instance()->GetAdminSpawnablePrefabs()) {
    UiRect& row = Row(npcs, 30);
    Box(Label("Name", row, NpcNames::Display(npc->npcName), 13, UiKit::Text).rect(), 8, 4, 190, 22);
    for (const auto& [count, x] : {std::pair{1, -48.0f}, {5, -4.0f}}) {
      UiKit::Btn(
          "x" + std::to_string(count), row, "x" + std::to_string(count), Variant::Normal,
          {*this, [name = npc->templateName, count] { OrderStaff<&Staff::CmdAdminSpawnNpc>(name, count); }},
          12)
          .rect()
          .Put({1, 0.5f}, {1, 0.5f}, {x, 0}, {40, 24});
    }
  }
  Box(SmallButton(column, "ClearNpcs",
                  HudUi::L("Bulunduğum haritadaki NPC'leri temizle", "Clear NPCs on my map"), Variant::Danger,
                  *this, [] { OrderStaff<&Staff::CmdAdminClearNpcsOnMyMap>(); })
          .rect(),
      0, 386, kSelfWidth, 30);
}

void AdminToolsWindow::BuildServer(UiRect& column) {
  Section(column, "Duyuru (tüm sunucu)", "Announcement (server-wide)", 0, 428, kSelfWidth);
  UiTextField& message = TextField(column, "Announcement", HudUi::L("Mesaj...", "Message..."), 200);
  Box(message.rect(), 0, 450, 234, 30);
  const auto announce = [field = Ref(message)] {
    if (IsBlank(field->text())) return;
    OrderStaff<&Staff::CmdAdminAnnounce>(field->text());
    field->Set("");
  };
  message.onSubmit.Subscribe(*this, [announce](const std::string&) { announce(); });
  Box(SmallButton(column, "Send", HudUi::L("Gönder", "Send"), Variant::Primary, *this, announce).rect(), 240,
      450, 80, 30);

  Section(column, "Sunucu", "Server", 0, 492, kSelfWidth);
  const auto add = [&](const char* name, std::string text, Variant variant, float x,
                       std::function<void()> act) {
    Box(SmallButton(column, name, std::move(text), variant, *this, std::move(act)).rect(), x, 514, 102.67f,
        30);
  };
  add("Restart1", HudUi::L("Restart 1 dk", "Restart 1 min"), Variant::Danger, 0,
      [] { OrderStaff<&Staff::CmdAdminRestartServer>(60); });
  add("Restart5", HudUi::L("Restart 5 dk", "Restart 5 min"), Variant::Danger, 108.67f,
      [] { OrderStaff<&Staff::CmdAdminRestartServer>(300); });
  add("CancelRestart", HudUi::L("İptal", "Cancel"), Variant::Normal, 217.33f,
      [] { OrderStaff<&Staff::CmdAdminCancelRestart>(); });
}
