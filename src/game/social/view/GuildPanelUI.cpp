#include "game/social/view/GuildPanelUI.h"

#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/windows/HudElements.h"
#include "common/windows/NewsDot.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/hud/TopBarDrawers.h"
#include "game/islands/view/IslandPageUI.h"
#include "game/social/view/GuildAlliancePageUI.h"
#include "game/social/view/GuildBankPageUI.h"
#include "game/social/view/GuildGeneralPageUI.h"
#include "game/social/view/GuildMembersPageUI.h"
#include "game/social/view/GuildSearchPageUI.h"
#include "game/social/view/OwnGuild.h"

namespace {

constexpr float kSideWidth = 220;

}  // namespace

GuildPanelUI& GuildPanelUI::AddTo(Scene& scene) {
  auto& window = scene.Add("GuildPanel").Add<GuildPanelUI>();
  TopBarDrawers::Offer("GuildButton", {window, [&window] { window.Toggle(); }}, HasGuildApplications);
  return window;
}

void GuildPanelUI::BuildContent(UiRect& body) {
  UiRect& noGuild = UiRect::Add(body, "NoGuildPage").Stretch();
  auto& search = noGuild.object().Add<GuildSearchPageUI>();
  search.Build(noGuild);
  search_ = search;

  UiRect& guild = UiRect::Add(body, "HasGuildPage").Stretch();
  UiRect& side = Box(Panel("Side", guild, "card").rect(), 0, 0, kSideWidth, 0);
  BuildSide(side);
  BuildTreasury(side);
  BuildPages(side, guild);
  guild_ = guild;
}

void GuildPanelUI::BuildSide(UiRect& side) {
  UiRect& emblem = Panel("Emblem", side).rect().Put({0.5f, 1}, {0.5f, 1}, {0, -22}, {78, 78});
  HudUi::Img("Ring", emblem, "Combat/soft_circle", {0.98f, 0.82f, 0.42f, 0.22f})
      .rect()
      .Stretch(-14, -14, -14, -14);
  UiImage& icon = HudUi::Img("Icon", emblem, "Icons/icon_guild", {});
  icon.keepsAspect = true;
  icon.rect().Stretch(10, 10, 10, 10);
  const auto line = [&side](const char* name, float y, float height, float size, Color color) {
    UiLabel& label = Label(name, side, "", size, color, kCentred);
    label.style.readsTags = false;
    label.style.minSize = size * 0.65f;
    Box(label.rect(), 8, y, -8, height);
    return Ref<UiLabel>(label);
  };
  name_ = line("GuildTitleText", 108, 28, 19, UiKit::Title);
  name_->style.bold = true;
  rank_ = line("GuildRoleText", 138, 20, 14, HudUi::Gold);
  members_ = line("GuildMemberText", 160, 18, 13, UiKit::Sub);
  date_ = line("GuildDateText", 180, 18, 13, UiKit::Sub);
}

void GuildPanelUI::BuildTreasury(UiRect& side) {
  UiRect& well = Panel("Bank", side).rect();
  well.Put({0.5f, 0}, {0.5f, 0}, {0, 12}, {196, 94});
  Section(well, "Kasa", "Treasury", 12, 6, 160);
  const auto line = [&well](const char* name, std::string_view picture, float y, Color color) {
    UiImage& icon = UiKit::Img("Icon", well);
    icon.sprite = Sprites::Load(picture);
    icon.keepsAspect = true;
    Box(icon.rect(), 12, y, 24, 24);
    UiLabel& label = Label(name, well, "", 16, color);
    label.style.minSize = 9;
    Box(label.rect(), 44, y, -8, 24);
    return Ref<UiLabel>(label);
  };
  gold_ = line("BankGoldText", "Icons/gold", 30, UiKit::Title);
  pearl_ = line("BankPearlText", "Icons/pearl", 60, UiKit::Text);
}

void GuildPanelUI::BuildPages(UiRect& side, UiRect& guild) {
  pages_.Clear();
  size_t place = 0;
  const auto add = [&]<class PageUI>(const char* name, std::string text, std::string_view icon) {
    UiButton& tab = UiKit::Tab(name, side, std::move(text), {*this, [this, place] { pages_.Show(place); }});
    Box(tab.rect(), 12, 210 + 44 * static_cast<float>(place), -12, 40);
    auto& label = *tab.object().GetBelow<UiLabel>(Object::Which::All);
    label.style.align.side = TextSide::Left;
    label.rect().Stretch(44, 0, 8, 0);
    UiImage& picture = HudUi::Img("Icon", tab.rect(), icon, {});
    picture.keepsAspect = true;
    picture.rect().Put({0, 0.5f}, {0, 0.5f}, {10, 0}, {26, 26});
    UiRect& area = UiRect::Add(guild, "Page").Stretch(kSideWidth + 10, 0, 0, 0);
    auto& page = area.object().Add<PageUI>();
    page.Build(area);
    pages_.Add(tab, page);
    ++place;
    return Ref<UiButton>(tab);
  };
  add.template operator()<GuildGeneralPageUI>("Tab_General", HudUi::L("Genel", "General"),
                                              "Icons/icon_guild");
  const Ref<UiButton> members = add.template operator()<GuildMembersPageUI>(
      "Tab_Members", HudUi::L("Üyeler", "Members"), "Icons/icon_user");
  NewsDot::AddTo(members->rect(), HasGuildApplications);
  add.template operator()<IslandPageUI>("Tab_Islands", HudUi::L("Adalar", "Islands"), "Icons/icon_map");
  add.template operator()<GuildBankPageUI>("Tab_Taxes", HudUi::L("Kasa", "Treasury"), "Icons/icon_market");
  add.template operator()<GuildAlliancePageUI>("Tab_Alliance", HudUi::L("İttifak", "Alliances"),
                                               "Icons/act_board");
}

// ---- What it shows

void GuildPanelUI::OnOpened() {
  seenEdition_ = -1;
  pages_.Show(0);
}

void GuildPanelUI::ShowNow() {
  const auto* own = OfOwnShip<PlayerGuildOnline>();
  const bool isMember = own && own->guildId > 0;
  search_->object().SetActive(!isMember);
  guild_->object().SetActive(isMember);
  if (!isMember) return search_->Refresh();
  ShowSide();
  pages_.Refresh();
}

void GuildPanelUI::ShowSide() {
  const auto& own = *OfOwnShip<PlayerGuildOnline>();
  const auto& books = *OfOwnShip<PlayerGuildBooksOnline>();
  name_->text = Format("{0} [{1}]", own.guildName.Get(), own.guildTag.Get());
  rank_->text = FormatOrRaw(L("GUILD_STATUS", "Statü: {0}"), GuildRankName(own.guildRank));
  members_->text = FormatOrRaw(L("GUILD_MEMBERS_COUNT", "Üyeler: {0}/75"), books.guildMemberCount.Get());
  const std::string& date = books.guildCreateDate;
  date_->text = FormatOrRaw(L("GUILD_DATE", "Tarih: {0}"), date.empty() ? "-" : date);
  gold_->text = Grouped(books.guildBankGold);
  pearl_->text = Grouped(books.guildBankPearl);
}

// Its lists are asked for again soon after something has changed. That somebody has signed out changes
// nothing, so it is noticed a little later.
void GuildPanelUI::Tick() {
  constexpr double kSoon = 1, kLater = 10;
  const auto* own = OfOwnShip<PlayerGuildOnline>();
  const auto* books = OfOwnShip<PlayerGuildBooksOnline>();
  if (!own || !books || own->guildId < 1) return;
  const double waited = Clock::Current().UnscaledTime() - asked_;
  if (waited < (books->guildEdition == seenEdition_ ? kLater : kSoon)) return;
  asked_ += waited;
  seenEdition_ = books->guildEdition;
  AskGuild<&PlayerGuildOnline::CmdRequestMemberList>();
  AskGuild<&PlayerGuildOnline::CmdRequestLogs>();
  AskGuild<&PlayerGuildOnline::CmdRequestOwnedIslands>();
}
