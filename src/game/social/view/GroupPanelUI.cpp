#include "game/social/view/GroupPanelUI.h"

#include "base/Format.h"
#include "common/Captain.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/KeepWriting.h"
#include "engine/Scene.h"
#include "game/hud/TopBarDrawers.h"
#include "game/social/SocialNet.h"

namespace {

constexpr float kRow = 40, kList = 90, kBelow = kList + kRow * GroupManager::MaxMembers + 16;

}  // namespace

GroupPanelUI& GroupPanelUI::AddTo(Scene& scene) {
  auto& window = scene.Add("GroupPanelUI").Add<GroupPanelUI>();
  TopBarDrawers::Offer("GroupButton", {window, [&window] { window.Toggle(); }});
  TopBarDrawers::Explain(
      "GroupButton", L("GROUP_BUTTON_TITLE", "Grup"),
      L("GROUP_BUTTON_TIP", "Arkadaşlarınla grup kur — batırma BP'si aynı haritadaki üyelerle paylaşılır."));
  return window;
}

void GroupPanelUI::AskForNews() {
  SocialNet::Send(GroupOp::Refresh);
}

void GroupPanelUI::BuildContent(UiRect& body) {
  who_ = AddField(body, L("GROUP_SEARCH_PH", "Ara: ID ya da nick"), 146, [this] { Invite(); });
  UiButton& invite = UiKit::Btn("Invite", body, L("GROUP_INVITE_BTN", "+ Davet Et"), UiKit::Variant::Success,
                                {*this, [this] { Invite(); }});
  invite.rect().Put({1, 1}, {1, 1}, {}, {138, 38});
  KeepWriting(*who_, invite);
  AddStatus(body, 42);
  UiLabel& count = Section(body, "Grup", "Group", 6, kList - 22, 300);
  count_ = count;

  UiRect& well = Panel("Members", body).rect();
  Box(well, 0, kList, 0, kRow * GroupManager::MaxMembers + 8);
  for (size_t i = 0; i < members_.size(); ++i) {
    UiRect& row = Panel("Member", well, "card").rect();
    Box(row, 4, 4 + kRow * static_cast<float>(i), -4, kRow - 2);
    Member& member = members_[i];
    static_cast<Person&>(member) = AddPerson(row, 42);
    member.remove = AddRemove(
        row, {*this, [&member] { SocialNet::Send(GroupOp::Kick, std::to_string(member.account)); }});
  }
  UiLabel& nobody =
      Label("Nobody", well,
            L("GROUP_EMPTY",
              "Henüz bir grupta değilsin.\nYukarıya bir oyuncunun ID'sini ya da nickini yazıp davet et."),
            15, UiKit::Sub, {TextSide::Center, TextHeight::Middle});
  nobody.style.wraps = true;
  nobody.rect().Stretch(16, 8, 16, 8);
  nobody_ = nobody;

  hint_ = Note(body,
               L("GROUP_HINT",
                 "Aynı haritadaki grup üyeleri batırma BP'sini eşit paylaşır. Altın ve inci kişiseldir.\n"
                 "Birçok geminin ödülünü onu batıran alır."),
               kBelow, 80);
  UiButton& leave = UiKit::Btn("Leave", body, L("GROUP_LEAVE", "Gruptan Ayrıl"), UiKit::Variant::Danger,
                               {*this, [] { SocialNet::Send(GroupOp::Leave); }});
  leave.rect().Put({1, 0}, {1, 0}, {0, 6}, {170, 38});
  leave_ = leave;
}

void GroupPanelUI::Invite() {
  if (std::string who = Take(*who_); !who.empty()) SocialNet::Send(GroupOp::Invite, std::move(who));
}

void GroupPanelUI::ShowNow() {
  const int32_t count = SocialNet::GroupCount();
  count_->text = FormatOrRaw(L("GROUP_TITLE", "GRUP ({0}/{1})"), count, GroupManager::MaxMembers);
  leave_->object().SetActive(count > 0);
  Box(hint_->rect(), 6, kBelow, count > 0 ? -182 : -6, 80);
  nobody_->object().SetActive(count == 0);
  for (size_t i = 0; i < members_.size(); ++i) ShowMember(i);
}

void GroupPanelUI::ShowMember(size_t place) {
  const GroupStateMsg& group = SocialNet::Now().Group;
  Member& member = members_[place];
  const bool isThere = place < group.ids.size();
  member.row->object().SetActive(isThere);
  if (!isThere) return;
  member.account = group.ids[place];
  const bool isOwn = member.account == Captain::Own().account, isLeader = member.account == group.leader;
  member.name->text = NameText(group.names[place], member.account, isLeader ? "#FFD873" : "",
                               isOwn ? " · " + L("GROUP_YOU", "sen") : "");
  const std::string& map = group.maps[place];
  const std::string where = !group.online[place] ? L("GROUP_OFFLINE", "Çevrimdışı")
                            : map.empty()        ? std::string()
                                                 : MapText(map);
  member.place->text = (isLeader ? L("GROUP_LEADER", "Lider") + "  " : "") + where;
  member.place->color = group.online[place] ? UiKit::Text : UiKit::Sub;
  member.remove->object().SetActive(SocialNet::IAmLeader() && !isOwn);
}
