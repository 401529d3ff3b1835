#include "game/social/view/GuildMembersPageUI.h"

#include "base/Format.h"
#include "common/Captain.h"
#include "common/localization/HudUi.h"
#include "common/windows/HudElements.h"
#include "common/windows/KitLayer.h"
#include "common/windows/TooltipUI.h"
#include "game/social/view/OwnGuild.h"

namespace {

constexpr Color kOnline = Color::Hex(0x5BD06A), kOffline = Color::Hex(0x53617D);

// With his number: a payment asks for it. `words` stand before it, below the name.
void AddCaptain(UiRect& row, const GuildMemberSnapshot& captain, const std::string& words, float left,
                float right) {
  UiLabel& name = UiKit::Txt("Name", row, captain.playerName, 15, UiKit::Text);
  name.style.readsTags = false;
  name.style.minSize = 11;
  KitWindow::Box(name.rect(), left, 3, -right, 21);
  UiLabel& about =
      UiKit::Txt("Level", row,
                 Format("{0}{1} · #{2}", words, Format(HudUi::L("Seviye {0}", "Level {0}"), captain.level),
                        captain.accountId),
                 12, UiKit::Sub);
  about.style.minSize = 9;
  KitWindow::Box(about.rect(), left, 23, -right, 16);
}

// At so many units from the row's right end.
UiButton& AddButton(UiRect& row, const char* name, std::string text, UiKit::Variant variant, float right,
                    float width, const std::string& hint, std::function<void()> onClick) {
  UiButton& button = UiKit::Btn(name, row, std::move(text), variant, {row.object(), std::move(onClick)}, 13);
  button.rect().Put({1, 0.5f}, {1, 0.5f}, {-right, 0}, {width, 36});
  if (!hint.empty()) button.object().Add<ItemTooltipTrigger>().SetContent(hint, "");
  return button;
}

void AddApplication(UiRect& list, const GuildMemberSnapshot& applicant) {
  constexpr float kChoiceWidth = 72;
  UiRect& row = KitWindow::Row(list, 44, "tab");
  AddCaptain(row, applicant, "", 12, 2 * kChoiceWidth + 20);
  const int32_t id = applicant.accountId;
  for (UiButton* button :
       {&AddButton(row, "Accept", HudUi::L("Kabul Et", "Accept"), UiKit::Variant::Success, kChoiceWidth + 12,
                   kChoiceWidth, "", [id] { AskGuild<&PlayerGuildOnline::CmdAcceptApplication>(id); }),
        &AddButton(row, "Reject", HudUi::L("Reddet", "Decline"), UiKit::Variant::Danger, 6, kChoiceWidth, "",
                   [id] { AskGuild<&PlayerGuildOnline::CmdRejectApplication>(id); })})
    button->isInteractable = OwnGuildRank() > GuildRank::Member;
}

}  // namespace

void GuildMembersPageUI::Build(UiRect& page) {
  const std::string nobody = HudUi::L("Henüz kimse yok.", "Nobody yet.");
  members_.Build(AddListCard(page, "Üyeler", "Members", 0, 400), nobody);
  applications_.Build(AddListCard(page, "Başvurular", "Applications", 410, 0), nobody);
  for (auto* list : {&members_, &applications_}) list->RestAfterClicks();
}

void GuildMembersPageUI::AddMember(UiRect& list, const GuildMemberSnapshot& member) {
  const GuildRank own = OwnGuildRank();
  const bool isOwn = member.accountId == Captain::Own().account;
  UiRect& row = KitWindow::Row(list, 44, isOwn ? "tab_on" : "tab");
  UiImage& light = UiKit::Img("StatusIcon", row);
  light.sprite = HudUi::Sprite("Combat/pip");
  light.color = member.isOnline ? kOnline : kOffline;
  light.rect().Put({0, 0.5f}, {0, 0.5f}, {9, 0}, {14, 14});
  const std::string rank = GuildRankName(member.rank);
  AddCaptain(row, member,
             (member.rank == GuildRank::Member ? rank : Format("<color=#F2DB99>{0}</color>", rank)) + " · ",
             32, 104);
  if (isOwn) return;

  UiButton& kick = AddButton(row, "KickButton", "", UiKit::Variant::Danger, 6, 36,
                             HudUi::L("Filodan at", "Kick"), [this, member] { AskToKick(member); });
  UiKit::Set(kick.object().Get<UiImage>(), "close", false);
  kick.isInteractable = own > GuildRank::Member && member.rank < own;
  if (own != GuildRank::Leader || member.rank == GuildRank::Leader) return;
  const bool rises = member.rank == GuildRank::Member;
  AddButton(row, "RankButton", rises ? "▲" : "▼", UiKit::Variant::Normal, 62, 36,
            rises ? HudUi::L("Yardımcı yap", "Make officer") : HudUi::L("Üye yap", "Make member"),
            [id = member.accountId, rises] {
              AskGuild<&PlayerGuildOnline::CmdChangeMemberRank>(
                  id, static_cast<int32_t>(rises ? GuildRank::Officer : GuildRank::Member));
            });
}

void GuildMembersPageUI::AskToKick(const GuildMemberSnapshot& member) {
  KitLayer::Ask(*Sibling<UiRect>()->Parent(), HudUi::L("Filodan at", "Kick"),
                Format(HudUi::L("<b>{0}</b> filodan atılsın mı?", "Kick <b>{0}</b> out of the guild?"),
                       WithoutTags(member.playerName)),
                HudUi::L("Filodan at", "Kick"), UiKit::Variant::Danger,
                {*this, [id = member.accountId] { AskGuild<&PlayerGuildOnline::CmdKickMember>(id); }});
}

void GuildMembersPageUI::Refresh() {
  const auto* own = OfOwnShip<PlayerGuildOnline>();
  if (!own) return;
  const int rank = static_cast<int>(OwnGuildRank());
  members_.Show(own->members, rank,
                [this](UiRect& list, const GuildMemberSnapshot& member) { AddMember(list, member); });
  applications_.Show(own->applications, rank, AddApplication);
}
