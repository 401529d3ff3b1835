#include "game/social/view/GuildGeneralPageUI.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/localization/HudUi.h"
#include "common/localization/ServerTextTranslator.h"
#include "common/windows/KeepWriting.h"
#include "common/windows/KitLayer.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/GuildNames.h"
#include "game/social/view/OwnGuild.h"
#include "render/text/TextLayout.h"

namespace {

void AddLine(UiRect& list, const GuildLogSnapshot& line) {
  UiRect& row = KitWindow::Row(list, 46, "tab");
  // The bank has its lines among those of the members, and only its name is one of the game's texts.
  constexpr std::string_view kBank = "Filo Bankası";
  UiLabel& who =
      UiKit::Txt("Member", row, line.memberName == kBank ? L("GUILD_BANK_NAME", kBank) : line.memberName, 13,
                 UiKit::Title);
  who.style.readsTags = false;
  KitWindow::Box(who.rect(), 10, 4, -96, 18);
  KitWindow::Box(
      UiKit::Txt("Date", row, line.date, 12, UiKit::Sub, {TextSide::Right, TextHeight::Glyphs}).rect(), 200,
      4, -10, 18);
  UiLabel& what = UiKit::Txt("Process", row, ServerTextTranslator::Translate(line.action), 14, UiKit::Text);
  what.style.readsTags = false;
  what.style.minSize = 10;
  KitWindow::Box(what.rect(), 10, 22, -10, 20);
}

// When the own captain leaves it. Members stand in the order in which they came, and the first one leads
// then.
std::string WhatBecomesOf(const PlayerGuildOnline& guild, int32_t members) {
  if (members < 2) {
    return HudUi::L(
               "Son üye sensin: filo dağılır, adaları sahipsiz kalır. Kasasındaki altın senin olur, "
               "inciler kaybolur.",
               "You are its last member: the guild is disbanded and its islands lose their owner. Its "
               "gold goes to you, its pearls are lost.") +
           "\n";
  }
  const auto heir = std::ranges::find_if(guild.members, [](const GuildMemberSnapshot& member) {
    return member.accountId != Captain::Own().account;
  });
  if (guild.guildRank != GuildRank::Leader || heir == guild.members.end()) return {};
  return Format(HudUi::L("Yeni lider {0} olur. Adalar ve kasa filoda kalır.",
                         "{0} will lead it, with its islands and its treasury."),
                WithoutTags(heir->playerName)) +
         "\n";
}

}  // namespace

void GuildGeneralPageUI::Build(UiRect& page) {
  UiRect& settings = KitWindow::Box(UiKit::Img("Settings", page, "card").rect(), 0, 0, 390, 0);
  BuildNames(settings);
  BuildState(settings);
  UiButton& leave = UiKit::Btn("LeaveButton", settings, HudUi::L("Filodan Ayrıl", "Leave Guild"),
                               UiKit::Variant::Danger, {*this, [this] { AskToLeave(); }}, 16);
  leave.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 14}, {360, 40});

  log_.Build(AddListCard(page, "Filo kayıtları", "Guild log", 400, 0), HudUi::L("Kayıt yok.", "No entries."));
}

void GuildGeneralPageUI::BuildNames(UiRect& card) {
  KitWindow::Section(card, "Filo ayarları", "Guild settings", 14, 8, -14);
  const auto change = [&](const char* name, float y, std::string hint, int limit, std::string text,
                          void (*send)(std::string)) {
    UiTextField& field = UiKit::Input(Format("{0}Input", name), card, std::move(hint));
    field.limit = limit;
    KitWindow::Box(field.rect(), 14, y, 200, 36);
    const auto take = [&field, send] {
      std::string wanted(Trim(field.text()));
      field.SetSilently("");
      if (!wanted.empty()) send(std::move(wanted));
    };
    field.onSubmit.Subscribe(*this, [take](const std::string&) { take(); });
    UiButton& button = UiKit::Btn(Format("{0}Button", name), card, std::move(text), UiKit::Variant::Normal,
                                  {*this, take}, 14);
    KitWindow::Box(button.rect(), 222, y, -14, 36);
    KeepWriting(field, button);
  };
  change("ChangeName", 34, L("GUILD_CHANGE_NAME_PLACEHOLDER", "Yeni Filo Adı"), kLongestGuildName,
         L("GUILD_CHANGE_NAME_BUTTON", "Filo Adını Değiştir"),
         [](std::string name) { AskGuild<&PlayerGuildOnline::CmdChangeName>(std::move(name)); });
  change("ChangeTag", 78, HudUi::L("Yeni tag", "New tag"), kLongestGuildTag,
         HudUi::L("Tagı Değiştir", "Change Tag"),
         [](std::string tag) { AskGuild<&PlayerGuildOnline::CmdChangeTag>(std::move(tag)); });
}

void GuildGeneralPageUI::BuildState(UiRect& card) {
  KitWindow::Section(card, "Durum", "Status", 14, 132, -14);
  float y = 156;
  const auto add = [&](std::string name) {
    UiRect& row = KitWindow::Box(UiKit::Img("State", card, "tab").rect(), 14, y, -14, 36);
    UiKit::Txt("Name", row, std::move(name), 15, UiKit::Sub).rect().Stretch(12, 0, 120, 0);
    UiLabel& value = UiKit::Txt("Value", row, "", 16, UiKit::Text, {TextSide::Right, TextHeight::Middle});
    value.rect().Stretch(200, 0, 12, 0);
    y += 40;
    return Ref<UiLabel>(value);
  };
  online_ = add(HudUi::L("Çevrimiçi", "Online"));
  tax_ = add(HudUi::L("Vergi oranı", "Tax rate"));
  islands_ = add(HudUi::L("Adalar", "Islands"));
  friends_ = add(HudUi::L("Dostlar", "Allies"));
  enemies_ = add(HudUi::L("Düşmanlar", "Enemies"));
}

void GuildGeneralPageUI::AskToLeave() {
  const auto* own = OfOwnShip<PlayerGuildOnline>();
  const auto* books = OfOwnShip<PlayerGuildBooksOnline>();
  if (!own || !books) return;
  const std::string pause = Format(HudUi::L("{0} saat boyunca hiçbir filoya giremezsin, buna da.",
                                            "For {0} hours you cannot come back or join another guild."),
                                   GuildManagerOnline::UsualApplyCooldownHours);
  KitLayer::Ask(
      *Sibling<UiRect>()->Parent(), HudUi::L("Filodan Ayrıl", "Leave Guild"),
      Format(HudUi::L("<b>{0}</b> filosundan ayrılmak istiyor musun?", "Leave the guild <b>{0}</b>?"),
             WithoutTags(own->guildName.Get())) +
          "\n" + WhatBecomesOf(*own, books->guildMemberCount) + pause,
      HudUi::L("Filodan Ayrıl", "Leave Guild"), UiKit::Variant::Danger,
      {*this, [] { AskGuild<&PlayerGuildOnline::CmdLeaveGuild>(); }});
}

void GuildGeneralPageUI::Refresh() {
  const auto* own = OfOwnShip<PlayerGuildOnline>();
  const auto* books = OfOwnShip<PlayerGuildBooksOnline>();
  if (!own || !books) return;
  online_->text = std::to_string(std::ranges::count(own->members, true, &GuildMemberSnapshot::isOnline));
  tax_->text = HudUi::Percent(std::to_string(books->taxPercent));
  islands_->text = std::to_string(own->ownedIslands.size());
  friends_->text = std::to_string(books->friendTags->size());
  enemies_->text = std::to_string(books->enemyTags->size());
  log_.Show(own->logs, 0, AddLine);
}
