#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/RestsUntilAnswered.h"
#include "game/accounts/PlayerNames.h"
#include "game/staff/CaptainsGoods.h"
#include "game/staff/view/AdminPanelUI.h"
#include "game/staff/view/AdminSpectate.h"
#include "render/text/TextLayout.h"

namespace {

using Staff = AdminSystem;
using Variant = UiKit::Variant;

constexpr float kMargin = 12, kHeight = 38, kStep = 46;
// Four buttons fill a row.
constexpr float kQuarter = 160, kQuarterStep = kQuarter + 8;

Vec2 Cell(int column, int row) {
  return {kMargin + kQuarterStep * static_cast<float>(column), 34 + kStep * static_cast<float>(row)};
}

UiDropdown& Choice(UiRect& page, std::string name, std::vector<std::string> options, Vec2 place,
                   float width) {
  UiDropdown& choice = UiDropdown::Add(page, std::move(name));
  UiKit::StyleDropdown(&choice);
  choice.SetOptions(std::move(options));
  KitWindow::Box(choice.rect(), place.x, place.y, width, kHeight);
  return choice;
}

}  // namespace

// ---- What pages are made of

UiTextField& AdminPanelUI::Field(UiRect& page, std::string name, std::string hint, Vec2 place, float width) {
  UiTextField& field = UiTextField::Add(page, std::move(name));
  UiKit::StyleInput(&field);
  field.placeholder->text = std::move(hint);
  Box(field.rect(), place.x, place.y, width, kHeight);
  return field;
}

UiButton& AdminPanelUI::Button(UiRect& page, std::string name, std::string text, UiKit::Variant variant,
                               Vec2 place, float width, std::function<void()> act) {
  UiButton& button = UiKit::Btn(std::move(name), page, std::move(text), variant, {*this, std::move(act)});
  Box(button.rect(), place.x, place.y, width, kHeight);
  return RestsUntilAnswered::On(button);
}

std::optional<int32_t> AdminPanelUI::Number(const Ref<UiTextField>& field, int32_t otherwise) {
  const std::string_view text = Trim(field->text());
  if (text.empty()) return otherwise;
  const auto number = ParseInt(text);
  if (!number) Say(HudUi::L("Geçerli miktar yaz.", "Type a valid amount."));
  return number;
}

void AdminPanelUI::BuildPage() {
  Clear(*area_);
  using BuildThis = void (AdminPanelUI::*)(UiRect & page);
  constexpr BuildThis kPages[] = {&AdminPanelUI::BuildPlayers, &AdminPanelUI::BuildEconomy,
                                  &AdminPanelUI::BuildInventory, &AdminPanelUI::BuildBuffs,
                                  &AdminPanelUI::BuildPunishments};
  if (const auto page = static_cast<size_t>(page_); page < std::size(kPages)) (this->*kPages[page])(*area_);
}

// ---- The pages

void AdminPanelUI::BuildPlayers(UiRect& page) {
  Section(page, "HIZLI İŞLEMLER", "QUICK ACTIONS", kMargin, 8, 400);
  const auto add = [&](int column, int row, const char* name, std::string text, Variant variant,
                       std::function<void()> act) {
    Button(page, name, std::move(text), variant, Cell(column, row), kQuarter, std::move(act));
  };
  add(0, 0, "GoTo", HudUi::L("Yanına git", "Go to"), Variant::Normal,
      [this] { Order<&Staff::CmdAdminTeleportToPlayer>(); });
  add(1, 0, "Bring", HudUi::L("Getir", "Bring"), Variant::Normal,
      [this] { Order<&Staff::CmdAdminBringPlayer>(); });
  add(2, 0, "SpectateButton", HudUi::L("İzle", "Watch"), Variant::Primary, [this] {
    Order<&Staff::CmdAdminSpectate>();
    if (AdminSelectedPlayer::Instance->HasPlayer()) Close();
  });
  add(3, 0, "Respawn", HudUi::L("Canlandır", "Revive"), Variant::Success,
      [this] { Order<&Staff::CmdAdminRespawn>(); });
  add(0, 1, "InvisibleOn", HudUi::L("Görünmez", "Invisible"), Variant::Normal,
      [this] { Order<&Staff::CmdAdminSetInvisible>(true); });
  add(1, 1, "InvisibleOff", HudUi::L("Görünür", "Visible"), Variant::Normal,
      [this] { Order<&Staff::CmdAdminSetInvisible>(false); });
  add(0, 2, "MaxLevel", HudUi::L("En yüksek seviye", "Highest level"), Variant::Normal,
      [this] { Order<&Staff::CmdAdminMaxLevel>(); });
  add(1, 2, "AllQuests", HudUi::L("Bütün görevler", "All quests"), Variant::Normal,
      [this] { Order<&Staff::CmdAdminCompleteAllQuests>(); });
  add(2, 2, "AllTrophies", HudUi::L("Bütün kupalar", "All trophies"), Variant::Normal,
      [this] { Order<&Staff::CmdAdminCompleteAllTrophies>(); });

  Section(page, "Yeni isim", "New name", kMargin, 184, 300);
  UiTextField& name =
      Field(page, "RenameInput", HudUi::L("3-16 karakter", "3-16 characters"), {kMargin, 208}, 328);
  name.limit = kLongestPlayerName;
  name.onSubmit.Subscribe(*this, [this, field = Ref(name)](const std::string&) { Rename(*field); });
  Button(page, "RenameButton", HudUi::L("İsmi Değiştir", "Rename"), Variant::Primary,
         {kMargin + 2 * kQuarterStep, 208}, kQuarter, [this, field = Ref(name)] { Rename(*field); });

  Section(page, "Yetki", "Role", kMargin, 262, 300);
  UiDropdown& role = Choice(
      page, "StaffRole",
      {HudUi::L("Oyuncu", "Player"), HudUi::L("Moderatör", "Moderator"), HudUi::L("Yönetici", "Admin")},
      {kMargin, 286}, 328);
  Button(page, "ApplyStaffRole", HudUi::L("Uygula", "Apply"), Variant::Primary,
         {kMargin + 2 * kQuarterStep, 286}, kQuarter,
         [this, role = Ref(role)] { Order<&Staff::CmdAdminSetStaffRole>(role->value()); });
}

void AdminPanelUI::Rename(UiTextField& name) {
  if (!AdminSelectedPlayer::Instance->HasPlayer()) return SayWhoIsMissing();
  const std::string wanted(Trim(name.text()));
  if (!NormalizePlayerName(wanted)) {
    return Say(LocalizationManager::L("ADMIN_RENAME_INVALID",
                                      "Geçersiz isim: 3-16 karakter; sadece harf, rakam, boşluk, _ ve -."));
  }
  Order<&Staff::CmdAdminRenamePlayer>(wanted);
  Order<&Staff::CmdAdminSearchPlayer>();
  name.Set("");
}

void AdminPanelUI::BuildEconomy(UiRect& page) {
  static constexpr const char* kCodes[] = {"gold", "pearl", "xp", "elite", "coin", "bp"};
  Section(page, "Ekonomi", "Economy", kMargin, 8, 400);
  UiTextField& amount = Field(page, "EconomyAmountInput", HudUi::L("Miktar", "Amount"), Cell(0, 0), kQuarter);
  amount.isWholeNumber = true;
  UiDropdown& currency =
      Choice(page, "EconomyType",
             {HudUi::L("Altın", "Gold"), HudUi::L("İnci", "Pearl"), "XP",
              HudUi::L("Elit Puanı", "Elite Points"), "Coin", HudUi::L("Savaş Puanı", "Battle Points")},
             Cell(1, 0), kQuarter);
  const auto move = [this, amount = Ref(amount), currency = Ref(currency)](bool give) {
    const int64_t wanted = ParseInt64(Trim(amount->text())).value_or(0);
    const std::string code = kCodes[currency->value()];
    if (wanted < 1) return Say(HudUi::L("Geçerli miktar yaz.", "Type a valid amount."));
    if (give)
      Order<&Staff::CmdAdminGiveCurrency>(code, wanted);
    else
      Order<&Staff::CmdAdminTakeCurrency>(code, wanted);
  };
  Button(page, "GiveEconomyButton", HudUi::L("Ver", "Give"), Variant::Success, Cell(2, 0), kQuarter,
         [move] { move(true); });
  Button(page, "TakeEconomyButton", HudUi::L("Geri al", "Take"), Variant::Danger, Cell(3, 0), kQuarter,
         [move] { move(false); });

  Section(page, "Bonus harita günlük sınırı (0 = sınırsız)", "Bonus maps a day (0 = no limit)", kMargin, 100,
          600);
  // A card of its own, so that Tab does not lead here from the amount: Enter changes a rule for everybody.
  UiRect& rule = UiRect::Add(page, "Rule").Stretch();
  UiTextField& limit = Field(rule, "BonusLimitInput", "0", {kMargin, 126}, kQuarter);
  limit.isWholeNumber = true;
  limit.onSubmit.Subscribe(*this, [this, field = Ref(limit)](const std::string&) { SaveBonusLimit(*field); });
  Button(page, "BonusLimitSaveButton", HudUi::L("Kaydet", "Save"), Variant::Primary,
         {kMargin + kQuarterStep, 126}, kQuarter, [this, field = Ref(limit)] { SaveBonusLimit(*field); });
  UiLabel& now = Label("BonusLimitCurrent", page, "", 14, UiKit::Sub);
  Box(now.rect(), kMargin + 2 * kQuarterStep, 126, -kMargin, kHeight);
  bonusLimit_ = now;

  Section(page, "Cadılar Bayramı etkinliği", "Halloween event", kMargin, 184, 600);
  Button(page, "HalloweenOnButton", HudUi::L("Etkinliği Aç", "Start Event"), Variant::Success, {kMargin, 210},
         kQuarter, [this] { OrderStaff<&Staff::CmdAdminSetHalloween>(true); });
  Button(page, "HalloweenOffButton", HudUi::L("Etkinliği Kapat", "Stop Event"), Variant::Danger,
         {kMargin + kQuarterStep, 210}, kQuarter,
         [this] { OrderStaff<&Staff::CmdAdminSetHalloween>(false); });
  UiLabel& state = Label("HalloweenStatus", page, "", 14, UiKit::Sub);
  Box(state.rect(), kMargin + 2 * kQuarterStep, 210, -kMargin, kHeight);
  halloween_ = state;
}

void AdminPanelUI::SaveBonusLimit(UiTextField& limit) {
  const auto wanted = ParseInt(Trim(limit.text()));
  if (!wanted || *wanted < 0) {
    return Say(HudUi::L("0 veya daha büyük bir sayı yaz (0 = sınırsız).",
                        "Type 0 or a higher number (0 = no limit)."));
  }
  OrderStaff<&Staff::CmdAdminSetBonusMapDailyLimit>(*wanted);
  limit.Set("");
}

void AdminPanelUI::BuildInventory(UiRect& page) {
  Section(page, "Envanter", "Inventory", kMargin, 8, 400);
  UiTextField& item =
      Field(page, "ItemIdInput", HudUi::L("Item adı / ID", "Item name / ID"), Cell(0, 0), 2 * kQuarter + 8);
  item.limit = 64;
  UiTextField& amount =
      Field(page, "ItemAmountInput", HudUi::L("Adet (1)", "Amount (1)"), Cell(2, 0), kQuarter);
  amount.isWholeNumber = true;
  const auto move = [this, item = Ref(item), amount = Ref(amount)](bool give) {
    const std::string wanted(Trim(item->text()));
    if (wanted.empty()) return Say(HudUi::L("Item ID yaz.", "Type an item ID."));
    const auto count = Number(amount, 1);
    if (!count) return;
    if (give)
      Order<&Staff::CmdAdminGiveInventory>(wanted, *count);
    else
      Order<&Staff::CmdAdminTakeInventory>(wanted, *count);
  };
  Button(page, "GiveItemButton", HudUi::L("Ver", "Give"), Variant::Success, Cell(2, 1), kQuarter,
         [move] { move(true); });
  Button(page, "TakeItemButton", HudUi::L("Geri al", "Take"), Variant::Danger, Cell(3, 1), kQuarter,
         [move] { move(false); });
  BuildImages(UiRect::Add(page, "Images").Stretch());
}

void AdminPanelUI::BuildBuffs(UiRect& page) {
  Section(page, "Takviyeler", "Buffs", kMargin, 8, 400);
  std::vector<std::string> names;
  for (const CaptainsGoods::Buff& buff : CaptainsGoods::Buffs())
    names.push_back(HudUi::L(buff.turkish, buff.english));
  UiDropdown& buff = Choice(page, "Buff", std::move(names), Cell(0, 0), 2 * kQuarter + 8);
  UiTextField& days = Field(page, "BuffDaysInput", HudUi::L("Gün (7)", "Days (7)"), Cell(2, 0), kQuarter);
  days.isWholeNumber = true;
  Button(page, "ApplyBuffButton", HudUi::L("Uygula", "Apply"), Variant::Success, Cell(3, 0), kQuarter,
         [this, buff = Ref(buff), days = Ref(days)] {
           const auto& chosen = CaptainsGoods::Buffs()[static_cast<size_t>(buff->value())];
           if (const auto count = Number(days, 7))
             Order<&Staff::CmdAdminApplyBuff>(std::string(chosen.Id()), *count);
         });
  Button(page, "ClearBuffsButton", HudUi::L("Temizle", "Clear"), Variant::Danger, Cell(3, 1), kQuarter,
         [this] { Order<&Staff::CmdAdminClearBuffs>(); });
}

void AdminPanelUI::BuildPunishments(UiRect& page) {
  Section(page, "Cezalar", "Punishments", kMargin, 8, 400);
  UiTextField& reason =
      Field(page, "PunishmentReasonInput", HudUi::L("Sebep", "Reason"), Cell(0, 0), 3 * kQuarter + 16);
  reason.limit = 200;
  Button(page, "KickButton", HudUi::L("Oyundan at", "Kick"), Variant::Danger, Cell(3, 0), kQuarter,
         [this, reason = Ref(reason)] { Order<&Staff::CmdAdminKick>(reason->text()); });

  const auto minutes = [&](const char* name, std::string hint, int row) {
    UiTextField& field = Field(page, name, std::move(hint), Cell(0, row), 2 * kQuarter + 8);
    field.isWholeNumber = true;
    return Ref(field);
  };
  const auto mute = minutes("MuteMinutesInput", HudUi::L("Susturma: dakika (30)", "Mute: minutes (30)"), 1);
  Button(page, "MuteButton", HudUi::L("Sustur", "Mute"), Variant::Danger, Cell(2, 1), kQuarter,
         [this, mute, reason = Ref(reason)] {
           if (const auto count = Number(mute, 30)) Order<&Staff::CmdAdminMute>(*count, reason->text());
         });
  Button(page, "UnmuteButton", HudUi::L("Susturmayı kaldır", "Unmute"), Variant::Normal, Cell(3, 1), kQuarter,
         [this] { OrderByNumber<&Staff::CmdAdminUnmute>(); });
  const auto ban = minutes("BanMinutesInput",
                           HudUi::L("Yasak: dakika (boş = süresiz)", "Ban: minutes (empty = for good)"), 2);
  Button(page, "BanButton", HudUi::L("Yasakla", "Ban"), Variant::Danger, Cell(2, 2), kQuarter,
         [this, ban, reason = Ref(reason)] {
           if (const auto count = Number(ban, 0)) Order<&Staff::CmdAdminBan>(*count, reason->text());
         });
  Button(page, "UnbanButton", HudUi::L("Yasağı kaldır", "Unban"), Variant::Normal, Cell(3, 2), kQuarter,
         [this] { OrderByNumber<&Staff::CmdAdminUnban>(); });
}

void AdminPanelUI::ShowStaff(const std::vector<StaffList::Member>& staff) {
  if (!IsOpen() || page_ != Page::StaffList) return;
  Clear(*area_);
  UiScroll& scroll = UiKit::Scroll("StaffRows", *area_);
  scroll.rect().Stretch(6, 6, 6, 6);
  Vertical(*scroll.content, 4);
  if (staff.empty()) {
    Label("None", Block(*scroll.content, 38), HudUi::L("Kayıtlı yetkili yok.", "No staff yet."), 15,
          UiKit::Sub)
        .rect()
        .Stretch(12, 0, 12, 0);
  }
  for (const StaffList::Member& member : staff) {
    UiRect& row = Row(*scroll.content, 38);
    Box(Label("Name", row, WithoutTags(member.name), 15, UiKit::Text).rect(), 12, 4, 260, 30);
    Box(Label("Id", row, Format("ID {0}", member.account), 14, UiKit::Sub).rect(), 290, 4, 160, 30);
    Box(Label("Role", row,
              member.role == StaffRole::Admin ? HudUi::L("Yönetici", "Admin")
                                              : HudUi::L("Moderatör", "Moderator"),
              14, UiKit::Title)
            .rect(),
        460, 4, -12, 30);
  }
}
