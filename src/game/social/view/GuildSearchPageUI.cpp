#include "game/social/view/GuildSearchPageUI.h"

#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/windows/HudElements.h"
#include "common/windows/KeepWriting.h"
#include "common/windows/RestsUntilAnswered.h"
#include "engine/Clock.h"
#include "game/social/GuildNames.h"
#include "game/social/view/OwnGuild.h"

namespace {

constexpr TextAlign kLeft = {TextSide::Left, TextHeight::Middle};

// Shares of a row's width, for the headings too.
struct Column {
  float from, to;
};
constexpr Column kName = {0.03f, 0.40f}, kTag = {0.41f, 0.50f}, kMembers = {0.51f, 0.65f},
                 kTax = {0.66f, 0.77f}, kButton = {0.78f, 0.98f};

void Put(UiRect& element, Column column, float height) {
  element.anchorMin = {column.from, 0.5f};
  element.anchorMax = {column.to, 0.5f};
  element.pivot = {0.5f, 0.5f};
  element.SetOffsets({0, -height / 2}, {0, height / 2});
}

}  // namespace

void GuildSearchPageUI::Build(UiRect& page) {
  constexpr float kFoundingWidth = 232;
  BuildSearch(KitWindow::Box(UiKit::Img("Search", page, "card").rect(), 0, 0, -kFoundingWidth - 10, 0));
  UiRect& founding = UiKit::Img("Create", page, "card").rect();
  founding.anchorMin = {1, 0};
  founding.anchorMax = {1, 1};
  founding.SetOffsets({-kFoundingWidth, 0}, {0, 0});
  BuildFounding(founding);
}

void GuildSearchPageUI::BuildSearch(UiRect& card) {
  constexpr float kTop = 102, kNote = 26;
  UiLabel& title = UiKit::Txt("Title", card, HudUi::L("Filo Ara", "Find a Guild"), 20, UiKit::Title, kLeft);
  KitWindow::Box(title.rect(), 16, 10, -16, 30);
  const OwnedCall search = {*this, [this] { Search(); }};
  word_ = UiKit::Input("SearchInput", card, HudUi::L("Filo adı ya da tagı", "Guild name or tag"), search);
  KitWindow::Box(word_->rect(), 12, 48, -180, 40);
  UiButton& button =
      UiKit::Btn("SearchButton", card, HudUi::L("Ara", "Search"), UiKit::Variant::Primary, search, 16);
  button.rect().Put({1, 1}, {1, 1}, {-12, -48}, {160, 40});
  KeepWriting(*word_, button);

  UiRect& band = KitWindow::Box(UiKit::Img("Columns", card, "win_title").rect(), 12, kTop, -12, 30);
  const auto heading = [&band](std::string text, Column column) {
    UiLabel& label = UiKit::Txt("Heading", band, HudUi::Capitals(text), 12, UiKit::Sub, kLeft);
    label.style.characterSpacing = 2;
    label.style.minSize = 8;
    Put(label.rect(), column, 26);
  };
  heading(HudUi::L("Filo", "Guild"), kName);
  heading(HudUi::L("Tag", "Tag"), kTag);
  heading(HudUi::L("Üyeler", "Members"), kMembers);
  heading(HudUi::L("Vergi oranı", "Tax rate"), kTax);
  UiRect& well =
      KitWindow::Box(UiKit::Img("SearchResults", card, "well").rect(), 12, kTop + 34, -12, -12 - kNote);
  guilds_.Build(well,
                HudUi::L("Filo bulunamadı.\nSağda kendi filonu kurabilirsin: bir ad ve bir tag yeter.",
                         "No guild found.\nYou can create your own on the right: a name and a tag are all "
                         "you need."));
  guilds_.RestAfterClicks();
  UiLabel& note = UiKit::Txt("TaxNote", card,
                             HudUi::L("Vergi her gün tüm altınından kesilir, sen yokken de.",
                                      "Tax is taken from all your gold every day, even while you are away."),
                             14, UiKit::Sub, kLeft);
  note.style.minSize = 10;
  note.rect().anchorMin = {0, 0};
  note.rect().anchorMax = {1, 0};
  note.rect().SetOffsets({16, 8}, {-16, 8 + kNote});
}

void GuildSearchPageUI::BuildFounding(UiRect& card) {
  UiLabel& title = UiKit::Txt("Title", card, HudUi::L("Filo Kur", "New Guild"), 20, UiKit::Title, kCentred);
  KitWindow::Box(title.rect(), 12, 10, -12, 30);
  UiImage& icon = HudUi::Img("Icon", card, "Icons/icon_guild", {});
  icon.keepsAspect = true;
  icon.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -50}, {72, 72});
  // The second press of a double one would hear that it comes too soon.
  UiButton& button =
      RestsUntilAnswered::On(UiKit::Btn("CreateButton", card, HudUi::L("Kur", "Create"),
                                        UiKit::Variant::Success, {*this, [this] { Found(); }}, 16));
  KitWindow::Box(button.rect(), 12, 230, -12, 42);
  name_ = UiKit::Input("CreateNameInput", card, L("GUILD_CHANGE_NAME_PLACEHOLDER", "Yeni Filo Adı"));
  name_->limit = kLongestGuildName;
  KitWindow::Box(name_->rect(), 12, 136, -12, 38);
  tag_ = UiKit::Input("CreateTagInput", card, HudUi::L("Tag", "Tag"),
                      {*this, [&button] { RestsUntilAnswered::PressIfAwake(button); }});
  tag_->limit = kLongestGuildTag;
  KitWindow::Box(tag_->rect(), 12, 182, -12, 38);
  for (const Ref<UiTextField>& field : {tag_, name_}) KeepWriting(*field, button);  // the name has it last
  const auto goesOnToTag = [this] {
    if (MobileControls::Enabled() || IsBlank(name_->text()) || !IsBlank(tag_->text())) return false;
    name_->Deactivate();  // or the tag that he writes next would take its place
    tag_->Activate();
    return true;
  };
  button.onClick.Subscribe(*this, [goesOnToTag] { goesOnToTag(); });
  name_->onSubmit.Subscribe(*this, [&button, goesOnToTag](const std::string&) {
    if (!goesOnToTag()) RestsUntilAnswered::PressIfAwake(button);
  });

  UiLabel& status = UiKit::Txt("Status", card, "", 14, HudUi::Gold, kCentred);
  status.style.wraps = true;
  status.style.minSize = 10;
  KitWindow::Box(status.rect(), 12, 278, -12, 48);
  status_ = status;
  UiLabel& perks = UiKit::Txt(
      "Perks", card,
      HudUi::L("• Üyelerinle birlikte adalar fethet\n• Vergi topla, kasayı büyüt\n• Dost ve düşman filolar "
               "belirle\n• Filo etiketi geminin üstünde görünür",
               "• Conquer islands with your members\n• Collect tax, grow the treasury\n• Choose allied and "
               "enemy guilds\n• Your guild tag shows above your ship"),
      14, UiKit::Text, {TextSide::Left, TextHeight::Top});
  perks.style.wraps = true;
  perks.style.minSize = 11;
  perks.style.lineSpacing = 12;
  KitWindow::Box(perks.rect(), 14, 340, -14, -12);
}

void GuildSearchPageUI::Refresh() {
  const auto* own = OfOwnShip<PlayerGuildOnline>();
  const auto* books = OfOwnShip<PlayerGuildBooksOnline>();
  if (!own || !books) return;
  if (!hasSearched_) Search();
  if (Clock::Current().UnscaledTime() > statusUntil_) status_->text.clear();
  const int32_t appliedTo = books->pendingGuildId;
  guilds_.Show(own->searchResults, appliedTo,
               [appliedTo](UiRect& list, const GuildSearchResult& guild) { AddRow(list, guild, appliedTo); });
}

void GuildSearchPageUI::AddRow(UiRect& list, const GuildSearchResult& guild, int32_t appliedTo) {
  UiRect& row = KitWindow::Row(list, 44, "tab");
  const auto text = [&row](const char* name, std::string words, Color color, Column column) -> UiLabel& {
    UiLabel& label = UiKit::Txt(name, row, std::move(words), 15, color, kLeft);
    label.style.readsTags = false;
    label.style.minSize = 10;
    Put(label.rect(), column, 30);
    return label;
  };
  text("Name", guild.guildName, UiKit::Title, kName).style.bold = true;
  text("Tag", "[" + guild.guildTag + "]", UiKit::Text, kTag);
  text("MemberNumber", std::to_string(guild.memberCount), UiKit::Text, kMembers);
  text("Tax", HudUi::Percent(std::to_string(guild.taxPercent)), UiKit::Text, kTax);

  const bool isMine = appliedTo == guild.guildId;
  UiButton& button =
      UiKit::Btn(isMine ? "CancelButton" : "ApplyButton", row,
                 isMine ? L("GUILD_SEARCH_CANCEL", "İptal Et") : L("GUILD_SEARCH_APPLY", "Başvur"),
                 isMine ? UiKit::Variant::Danger : UiKit::Variant::Success,
                 {row.object(), [id = guild.guildId, isMine] {
                    if (isMine)
                      AskGuild<&PlayerGuildOnline::CmdCancelApplication>(id);
                    else
                      AskGuild<&PlayerGuildOnline::CmdApplyToGuild>(id);
                  }});
  button.isInteractable = isMine || appliedTo == 0;
  Put(button.rect(), kButton, 32);
}

void GuildSearchPageUI::Search() {
  hasSearched_ = true;
  guilds_.StartAtTop();
  AskGuild<&PlayerGuildOnline::CmdSearchGuilds>(std::string(Trim(word_->text())));
}

void GuildSearchPageUI::Found() {
  const std::string name(Trim(name_->text())), tag(Trim(tag_->text()));
  if (name.empty()) return Say(L("GUILD_NAME_EMPTY", "Filo adı boş olamaz."));
  if (tag.empty()) return Say(L("GUILD_TAG_EMPTY", "Filo tagı boş olamaz."));
  AskGuild<&PlayerGuildOnline::CmdCreateGuild>(name, tag);
  Say(L("GUILD_REQUEST_SENT", "İstek gönderildi..."));
}

void GuildSearchPageUI::Say(std::string text) {
  constexpr double kSeconds = 4;
  status_->text = std::move(text);
  statusUntil_ = Clock::Current().UnscaledTime() + kSeconds;
}
