#include "game/social/view/FriendPanelUI.h"

#include <algorithm>

#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/windows/KeepWriting.h"
#include "engine/Scene.h"
#include "game/hud/TopBarDrawers.h"
#include "game/social/FriendManager.h"
#include "game/social/SocialNet.h"

FriendPanelUI& FriendPanelUI::AddTo(Scene& scene) {
  auto& window = scene.Add("FriendPanelUI").Add<FriendPanelUI>();
  TopBarDrawers::Offer("FriendsButton", {window, [&window] { window.Toggle(); }});
  TopBarDrawers::Explain("FriendsButton", HudUi::L("Arkadaşlar", "Friends"),
                         HudUi::L("Arkadaşlarını ekle, kim çevrimiçi gör, fısılda ya da gruba davet et.",
                                  "Add friends, see who is online, whisper or invite them to your group."));
  return window;
}

void FriendPanelUI::AskForNews() {
  SocialNet::SendFriend(FriendOp::Refresh);
}

void FriendPanelUI::BuildContent(UiRect& body) {
  constexpr float kList = 90, kHint = 44;
  who_ = AddField(body, HudUi::L("Ekle: ID ya da nick", "Add: ID or nickname"), 146, [this] { Add(); });
  UiButton& add = UiKit::Btn("Add", body, HudUi::L("+ Ekle", "+ Add"), UiKit::Variant::Success,
                             {*this, [this] { Add(); }});
  add.rect().Put({1, 1}, {1, 1}, {}, {138, 38});
  KeepWriting(*who_, add);
  AddStatus(body, 42);
  count_ = Section(body, "Arkadaşlar", "Friends", 6, kList - 22, 300);

  UiRect& well = Panel("Friends", body).rect();
  Box(well, 0, kList, 0, -kHint);
  UiScroll& scroll = UiKit::Scroll("List", well);
  scroll.rect().Stretch(4, 4, 4, 4);
  Vertical(*scroll.content, 4, 0);
  list_ = scroll.content;
  friends_.clear();
  UiLabel& nobody =
      Label("Nobody", well,
            HudUi::L("Arkadaş listen boş.\nYukarıya bir oyuncunun ID'sini ya da nickini yazıp ekle.",
                     "Your friend list is empty.\nType a player's ID or nickname above to add them."),
            15, UiKit::Sub, {TextSide::Center, TextHeight::Middle});
  nobody.style.wraps = true;
  nobody.rect().Stretch(16, 8, 16, 8);
  nobody_ = nobody;
  UiLabel& hint =
      Label("Hint", body,
            HudUi::L("Arkadaşın oyuna girince haber alırsın. Ekleme için oyuncunun çevrimiçi olması gerekir.",
                     "You are notified when a friend logs in. The player must be online to be added."),
            13, UiKit::Sub, {TextSide::Center, TextHeight::Middle});
  hint.style.wraps = true;
  hint.rect().anchorMin = {0, 0};
  hint.rect().anchorMax = {1, 0};
  hint.rect().SetOffsets({8, 0}, {-8, kHint - 4});
}

FriendPanelUI::Friend FriendPanelUI::BuildFriend(size_t place) {
  constexpr float kButton = 100;
  UiRect& row = Row(*list_, 38);
  const auto button = [&](const char* name, const std::string& text, float x,
                          std::function<void()> onClick) -> UiButton& {
    UiButton& made = UiKit::Btn(name, row, text, UiKit::Variant::Normal, {*this, std::move(onClick)}, 13);
    made.rect().Put({1, 0.5f}, {1, 0.5f}, {-x, 0}, {kButton, 30});
    return made;
  };
  Friend made;
  static_cast<Person&>(made) = AddPerson(row, 42 + 2 * kButton + 16);
  made.invite = button("Invite", HudUi::L("Davet", "Invite"), 42, [this, place] {
    // With the sign, or whoever calls himself by that number would be asked.
    SocialNet::Send(GroupOp::Invite, Format("#{0}", friends_[place].account));
  });
  made.whisper = button("Whisper", HudUi::L("Fısılda", "Whisper"), 48 + kButton, [place] {
    const auto& names = SocialNet::Now().Friends.names;
    if (place < names.size()) SocialNet::Now().WhisperWanted.Raise(names[place]);
  });
  AddRemove(row, {*this, [this, place] {
                    SocialNet::SendFriend(FriendOp::Remove, std::to_string(friends_[place].account));
                  }});
  return made;
}

void FriendPanelUI::Add() {
  if (std::string who = Take(*who_); !who.empty()) SocialNet::SendFriend(FriendOp::Add, std::move(who));
}

void FriendPanelUI::ShowNow() {
  const auto count = static_cast<size_t>(SocialNet::FriendCount());
  count_->text =
      Format(HudUi::L("ARKADAŞLAR ({0}/{1})", "FRIENDS ({0}/{1})"), count, FriendManager::MaxFriends);
  nobody_->object().SetActive(count == 0);
  while (friends_.size() < count) friends_.push_back(BuildFriend(friends_.size()));
  for (size_t i = 0; i < friends_.size(); ++i) {
    friends_[i].row->object().SetActive(i < count);
    if (i < count) ShowFriend(i);
  }
}

void FriendPanelUI::ShowFriend(size_t place) {
  const FriendStateMsg& known = SocialNet::Now().Friends;
  Friend& row = friends_[place];
  const bool isOnline = known.online[place];
  const std::string& map = known.maps[place];
  row.account = known.ids[place];
  row.name->text = NameText(known.names[place], row.account);
  row.name->color = isOnline ? UiKit::Text : UiKit::Sub;
  row.place->text = !isOnline     ? HudUi::L("Çevrimdışı", "Offline")
                    : map.empty() ? HudUi::L("Çevrimiçi", "Online")
                                  : MapText(map);
  row.place->color = isOnline ? UiKit::Text : UiKit::Sub;
  row.whisper->isInteractable = row.invite->isInteractable = isOnline;
}
