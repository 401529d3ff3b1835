#include "game/social/view/GuildAlliancePageUI.h"

#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/windows/KeepWriting.h"
#include "game/social/view/OwnGuild.h"

namespace {

constexpr Color kEnemy = {1, 0.35f, 0.3f, 1}, kFriend = {0.45f, 0.9f, 0.45f, 1};

void AddTag(UiRect& list, const std::string& tag, Color color) {
  UiRect& row = KitWindow::Row(list, 40, "tab");
  UiLabel& label = UiKit::Txt("Tag", row, "[" + tag + "]", 16, color);
  label.style.readsTags = false;
  label.style.bold = true;
  label.rect().Stretch(14, 0, 46, 0);
  if (OwnGuildRank() == GuildRank::Member) return;
  UiButton& remove =
      UiKit::Btn("Remove", row, "", UiKit::Variant::Normal,
                 {row.object(), [tag] { AskGuild<&PlayerGuildOnline::CmdRemoveRelation>(tag); }});
  UiKit::Set(remove.object().Get<UiImage>(), "close", false);
  remove.rect().Put({1, 0.5f}, {1, 0.5f}, {-9, 0}, {26, 26});
}

}  // namespace

void GuildAlliancePageUI::Build(UiRect& page) {
  constexpr float kWidth = 243, kGap = 10;
  const std::string nobody = HudUi::L("Henüz kimse yok.", "Nobody yet.");
  enemies_.Build(AddListCard(page, "Düşmanlar", "Enemies", 0, kWidth), nobody);
  friends_.Build(AddListCard(page, "Dostlar", "Allies", kWidth + kGap, kWidth), nobody);
  for (auto* list : {&enemies_, &friends_}) list->RestAfterClicks();
  BuildRelations(KitWindow::Box(UiKit::Img("Relations", page, "card").rect(), 2 * (kWidth + kGap), 0, 0, 0));
}

void GuildAlliancePageUI::BuildRelations(UiRect& card) {
  KitWindow::Section(card, "İlişki kur", "Set relation", 14, 8, -14);
  tag_ = UiKit::Input("RelationTagInput", card, HudUi::L("Filo tagı", "Guild tag"));
  KitWindow::Box(tag_->rect(), 14, 34, -14, 38);
  forOfficers_ = {tag_};
  const auto add = [&](const char* name, std::string text, UiKit::Variant variant, float y,
                       void (*send)(std::string)) {
    UiButton& button =
        UiKit::Btn(name, card, std::move(text), variant, {*this, [this, send] {
                                                            std::string tag(Trim(tag_->text()));
                                                            tag_->SetSilently("");
                                                            if (!tag.empty()) send(std::move(tag));
                                                          }});
    KitWindow::Box(button.rect(), 14, y, -14, 36);
    KeepWriting(*tag_, button);
    forOfficers_.push_back(button);
  };
  add("FriendButton", HudUi::L("Dost", "Ally"), UiKit::Variant::Success, 82,
      [](std::string tag) { AskGuild<&PlayerGuildOnline::CmdSetRelation>(std::move(tag), true); });
  add("EnemyButton", HudUi::L("Düşman", "Enemy"), UiKit::Variant::Danger, 124,
      [](std::string tag) { AskGuild<&PlayerGuildOnline::CmdSetRelation>(std::move(tag), false); });
  add("NeutralAddButton", HudUi::L("Tarafsız yap", "Set neutral"), UiKit::Variant::Normal, 166,
      [](std::string tag) { AskGuild<&PlayerGuildOnline::CmdRemoveRelation>(std::move(tag)); });
  UiLabel& note = UiKit::Txt("Note", card,
                             HudUi::L("İki filo birbirini dost olarak eklerse müttefik olur.",
                                      "Two guilds are allied when each has named the other as an ally."),
                             14, UiKit::Sub, {TextSide::Left, TextHeight::Top});
  note.style.wraps = true;
  note.style.minSize = 11;
  KitWindow::Box(note.rect(), 14, 218, -14, 120);
}

void GuildAlliancePageUI::Refresh() {
  const auto* books = OfOwnShip<PlayerGuildBooksOnline>();
  if (!books) return;
  const GuildRank rank = OwnGuildRank();
  const auto show = [rank](RecordList<std::string>& list, const std::vector<std::string>& tags, Color color) {
    list.Show(tags, static_cast<int>(rank),
              [color](UiRect& content, const std::string& tag) { AddTag(content, tag, color); });
  };
  show(enemies_, books->enemyTags, kEnemy);
  show(friends_, books->friendTags, kFriend);
  for (const Ref<UiControl>& control : forOfficers_) control->isInteractable = rank > GuildRank::Member;
}
