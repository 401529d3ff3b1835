#include "game/staff/view/AdminPanelUI.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/KeepWriting.h"
#include "common/windows/MobileControls.h"
#include "engine/Scene.h"
#include "game/events/HalloweenEventManager.h"
#include "game/hud/TopBarDrawers.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/staff/view/AdminShipsWindow.h"
#include "game/staff/view/AdminToolsWindow.h"
#include "render/text/TextLayout.h"

namespace {

constexpr float kMenuWidth = 176, kLeft = kMenuWidth + 12;

}  // namespace

void AdminPanelUI::AddTo(Scene& sea) {
  auto& panel = sea.Add("AdminPanel").Add<AdminPanelUI>();
  AdminSystem::Answers& heard = AdminSystem::Heard();
  if (UiButton* entry = TopBarDrawers::Offer("AdminButton", {panel, [&panel] { panel.Toggle(); }})) {
    const auto showEntry = [&panel, entry = Ref(entry)] {
      entry->object().SetActive(IsOwnAdmin());
      if (!IsOwnAdmin()) panel.Close();
    };
    showEntry();
    heard.roleChanged.Subscribe(panel, showEntry);
  }
  heard.found.Subscribe(panel, [&panel](const auto& captain) { panel.TakeSearchResult(captain); });
  heard.staff.Subscribe(panel, [&panel](const auto& staff) { panel.ShowStaff(staff); });
  heard.imageUploaded.Subscribe(panel, [&panel](bool isStored) { panel.isUploaded_ = isStored; });
  heard.onlineCount.Subscribe(panel, [&panel](int32_t count) {
    if (panel.online_)
      panel.online_->text = Format(HudUi::L("Aktif Oyuncu: {0}", "Players online: {0}"), count);
  });
}

void AdminPanelUI::BuildContent(UiRect& body) {
  constexpr std::pair<const char*, const char*> kPages[] = {
      {"Oyuncular", "Players"}, {"Ekonomi", "Economy"},     {"Envanter", "Inventory"},
      {"Takviyeler", "Buffs"},  {"Cezalar", "Punishments"}, {"Yetkililer", "Staff"}};
  tabs_.clear();
  for (const auto& [turkish, english] : kPages) {
    const auto page = static_cast<Page>(tabs_.size());
    UiButton& tab = UiKit::Tab(std::string("Page") + english, body, HudUi::L(turkish, english),
                               {*this, [this, page] { Show(page); }});
    Box(tab.rect(), 0, 46 * static_cast<float>(page), kMenuWidth, 42);
    tabs_.push_back(tab);
  }
  Button(body, "AdminToolsButton", HudUi::L("Araçlar", "Tools"), UiKit::Variant::Primary, {0, 300},
         kMenuWidth, [this] { AdminToolsWindow::OpenIn(scene()); });
  Button(body, "AdminShipsButton", HudUi::L("Admin Gemileri", "Admin Ships"), UiKit::Variant::Normal,
         {0, 344}, kMenuWidth, [this] { AdminShipsWindow::OpenIn(scene()); });

  search_ = Field(body, "SearchInput", HudUi::L("Hesap ID", "Account ID"), {kLeft, 0}, 200);
  search_->isWholeNumber = true;
  search_->onSubmit.Subscribe(*this, [this](const std::string&) { Search(); });
  KeepWriting(*search_, Button(body, "SearchButton", HudUi::L("Ara", "Search"), UiKit::Variant::Primary,
                               {kLeft + 208, 0}, 110, [this] { Search(); }));
  UiLabel& online = Label("OnlineCount", body, "", 14, UiKit::Sub, {TextSide::Right, TextHeight::Middle});
  Box(online.rect(), kLeft + 330, 0, -4, 38);
  online_ = online;

  UiRect& card = Panel("Selected", body, "card").rect();
  Box(card, kLeft, 46, 0, 60);
  UiLabel& name = Label("PlayerName", card, "", 17, UiKit::Title);
  Box(name.rect(), 12, 6, -12, 26);
  name_ = name;
  UiLabel& details = Label("Details", card, "", 14, UiKit::Sub);
  Box(details.rect(), 12, 32, -12, 22);
  details_ = details;
  UiLabel& status = Label("Status", body, "", 14, UiKit::Sub);
  Box(status.rect(), kLeft + 4, 110, 0, 22);
  status_ = status;
  UiRect& area = Panel("Page", body).rect();
  Box(area, kLeft, 136, 0, 0);
  area_ = area;
}

void AdminPanelUI::OnOpened() {
  if (!IsOwnAdmin()) return Close();
  Say(AdminSelectedPlayer::Instance->HasPlayer()
          ? HudUi::L("Oyuncu seçildi.", "Player selected.")
          : HudUi::L("ID yazarak oyuncu ara.", "Find a player by the account's ID."));
  Show(Page::Players);
  if (!MobileControls::Enabled()) search_->Activate();
  OrderStaff<&AdminSystem::CmdRequestOnlineCount>();
}

void AdminPanelUI::Show(Page page) {
  page_ = page;
  for (size_t i = 0; i < tabs_.size(); ++i) UiKit::Choose(tabs_[i].Get(), i == static_cast<size_t>(page));
  BuildPage();
  if (page == Page::StaffList) OrderStaff<&AdminSystem::CmdAdminListStaff>();
}

void AdminPanelUI::ShowNow() {
  ShowSelected();
  const auto* halloween = HalloweenEventManager::Instance();
  if (halloween_ && halloween)
    halloween_->text =
        halloween->eventActive ? HudUi::L("Şu an: AÇIK", "Now: ON") : HudUi::L("Şu an: KAPALI", "Now: OFF");
  const auto* runs = OfOwnShip<PlayerBonusMapOnline>();
  if (!bonusLimit_ || !runs) return;
  bonusLimit_->text =
      runs->dailyLimit > 0
          ? FormatOrRaw(LocalizationManager::L("ADMIN_BONUSMAP_LIMIT_NOW", "Şu an: günde toplam {0}"),
                        runs->dailyLimit.Get())
          : LocalizationManager::L("ADMIN_BONUSMAP_LIMIT_NOW_OFF", "Şu an: sınırsız");
}

// ---- The captain

void AdminPanelUI::Search() {
  *AdminSelectedPlayer::Instance = {};  // what is ordered before the answer is not for the last one
  ShowSelected();
  const int32_t account = TypedAccount();
  if (account == 0) return;
  Say(HudUi::L("Sunucuda oyuncu aranıyor...", "Looking for the player..."));
  OrderStaff<&AdminSystem::CmdAdminSearchPlayer>(account);
}

int32_t AdminPanelUI::TypedAccount() {
  const int32_t account = std::max(0, ParseInt(Trim(search_->text())).value_or(0));
  if (account == 0) Say(HudUi::L("Geçerli bir Account ID yaz.", "Type a valid account ID."));
  return account;
}

void AdminPanelUI::TakeSearchResult(const AdminSystem::FoundCaptain& captain) {
  *AdminSelectedPlayer::Instance = {captain.found ? captain : AdminSystem::FoundCaptain()};
  if (!status_) return;
  Say(captain.found
          ? HudUi::L("Oyuncu seçildi.", "Player selected.")
          : LocalizationManager::L("ADMIN_PLAYER_NOT_ONLINE", "Oyuncu online değil veya bulunamadı."));
  ShowSelected();
}

void AdminPanelUI::ShowSelected() {
  const AdminSelectedPlayer& captain = *AdminSelectedPlayer::Instance;
  name_->text = captain.HasPlayer() ? WithoutTags(captain.playerName) : "-";
  details_->text = "";
  if (!captain.HasPlayer()) return;
  details_->text = Format("ID {0}", captain.accountId);
  if (!captain.guildTag.empty()) details_->text += "  ·  " + WithoutTags("[" + captain.guildTag + "]");
  details_->text += "  ·  " + HudUi::L("Seviye ", "Level ") + std::to_string(captain.level) + "  ·  " +
                    HudUi::L("Elit ", "Elite ") + std::to_string(captain.eliteLevel) + "  ·  " +
                    HudUi::L("Harita ", "Map ") + captain.mapText;
}

void AdminPanelUI::SayWhoIsMissing() {
  Say(HudUi::L("Önce oyuncu seç.", "Select a player first."));
}
