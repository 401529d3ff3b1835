#include "game/social/view/DuelPanelUI.h"

#include <utility>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "engine/Scene.h"
#include "game/hud/TopBarDrawers.h"
#include "game/social/DuelManager.h"
#include "game/social/SocialNet.h"

DuelPanelUI& DuelPanelUI::AddTo(Scene& scene) {
  auto& window = scene.Add("DuelPanelUI").Add<DuelPanelUI>();
  TopBarDrawers::Offer("DuelButton", {window, [&window] { window.Toggle(); }});
  TopBarDrawers::Explain(
      "DuelButton", HudUi::L("Düello", "Duel"),
      HudUi::L("Bir oyuncuya 1'e 1 düello teklif et — kayıpsız ya da bahisli kayıplı.",
               "Challenge a player to a 1v1 duel — lossless or a lossy duel with a stake."));
  return window;
}

void DuelPanelUI::BuildContent(UiRect& body) {
  constexpr int kStakeDigits = 7;
  who_ = AddField(body, HudUi::L("Rakip: ID ya da nick", "Opponent: ID or nickname"), 0);
  const auto tab = [&](const char* name, const std::string& text, bool isLossy) -> UiButton& {
    UiButton& made = UiKit::Tab(name, body, text, {*this, [this, isLossy] { Choose(isLossy); }});
    constexpr float kHalfGap = 3;
    made.rect().anchorMin = {isLossy ? 0.5f : 0, 1};
    made.rect().anchorMax = {isLossy ? 1 : 0.5f, 1};
    made.rect().SetOffsets({isLossy ? kHalfGap : 0, -82}, {isLossy ? 0 : -kHalfGap, -46});
    return made;
  };
  lossless_ = tab("Lossless", HudUi::L("Kayıpsız", "Lossless"), false);
  lossy_ = tab("Lossy", HudUi::L("Kayıplı", "Lossy"), true);

  UiRect& well = Panel("Rules", body).rect();
  Box(well, 0, 88, 0, -70);
  UiRect& stakes = Box(UiRect::Add(well, "Stakes"), 14, 10, -14, 38);
  Label("Stake", stakes, HudUi::L("Bahis (altın):", "Stake (gold):"), 15, UiKit::Text)
      .rect()
      .Stretch(0, 0, 240, 0);
  UiTextField& stake = UiTextField::Add(stakes, "Stake");
  UiKit::StyleInput(&stake);
  stake.rect().Put({1, 0.5f}, {1, 0.5f}, {}, {230, 36});
  stake.isWholeNumber = true;
  stake.limit = kStakeDigits;
  stake.placeholder->text = "0";
  stake_ = stake;
  stakes_ = stakes;
  UiLabel& rules = Label("Text", well, "", 14, UiKit::Text, {TextSide::Left, TextHeight::Top});
  rules.style.wraps = true;
  rules.style.minSize = 11;
  rules_ = rules;

  AddStatus(body, 374);
  UiButton& invites = UiKit::Btn(
      "Invites", body, HudUi::L("Davet açık", "Invites on"), UiKit::Variant::Normal,
      {*this,
       [] { SocialNet::SendDuel(DuelOp::SetInvites, SocialNet::Now().DuelInvitesOff ? "on" : "off"); }},
      13);
  invites.rect().Put({0, 0}, {0, 0}, {}, {150, 40});
  invites_ = invites;
  UiKit::Btn("Challenge", body, HudUi::L("Meydan Oku", "Challenge"), UiKit::Variant::Success,
             {*this, [this] { Challenge(); }}, 17)
      .rect()
      .Put({1, 0}, {1, 0}, {}, {240, 40});
  Choose(isLossy_);
}

void DuelPanelUI::OnOpened() {
  SocialWindow::OnOpened();
  wasFighting_ = SocialNet::Now().Duel.active;
}

// Whose challenge is accepted has to see the sea. The duel's bar would lie over the button that closes this.
void DuelPanelUI::Tick() {
  SocialWindow::Tick();
  const bool wasFighting = std::exchange(wasFighting_, SocialNet::Now().Duel.active);
  if (wasFighting_ && !wasFighting) Close();
}

void DuelPanelUI::Choose(bool isLossy) {
  isLossy_ = isLossy;
  UiKit::Choose(lossless_.Get(), !isLossy);
  UiKit::Choose(lossy_.Get(), isLossy);
  stakes_->object().SetActive(isLossy);
  Box(rules_->rect(), 14, isLossy ? 56 : 12, -14, -10);
  rules_->text = Rules(isLossy);
}

std::string DuelPanelUI::Rules(bool isLossy) {
  using Duels = DuelManager;
  constexpr int kMinutes = static_cast<int>(Duels::DurationSeconds / 60);
  constexpr int kReach = static_cast<int>(Duels::MaxChallengeDistance);
  if (isLossy)
    return Format(
        HudUi::L(
            "<b>Kayıplı:</b> gerçek savaş — kaybeden batar, pes eden de batar. İkiniz de aynı bahsi ortaya "
            "koyarsınız, kazanan hepsini alır (en fazla {0}; bahis için iki taraf da en az {3}. seviye "
            "olmalı, "
            "kişi başı günde en fazla {4} altın). Kazanan ayrıca +{1} altın ödül alır.\n\nAynı haritada ve "
            "en "
            "fazla {5} birim yakında olmalısınız; PvE haritasında da yalnız birbirinize saldırabilirsiniz. "
            "Düelloda görünmezlik kullanılamaz. Süre {2} dakika — biten olmazsa berabere, bahis iade. "
            "Haritadan "
            "ayrılan ya da çıkan kaybeder; başkası batırırsa berabere. Düello BP ve ödül avı saymaz.",
            "<b>Lossy:</b> a real fight — the loser sinks, and so does whoever surrenders. You both put up "
            "the "
            "same stake, the winner takes it all (max {0}; both players must be at least level {3} to stake, "
            "at "
            "most {4} gold per player per day). The winner also earns +{1} gold.\n\nYou must be on the same "
            "map "
            "and within {5} units; on PvE maps you can attack only each other. No invisibility during a "
            "duel. "
            "Time limit {2} minutes — a draw refunds the stakes. Leaving the map or logging out loses; if "
            "someone else sinks a duellist, it is a draw. Duels give no BP and do not count for bounties."),
        Grouped(Duels::MaxStake), Grouped(Duels::LossyReward), kMinutes, Duels::MinStakeLevel,
        Grouped(Duels::MaxStakePerDay), kReach);
  return Format(
      HudUi::L(
          "<b>Kayıpsız:</b> kimse batmaz. Canı 1'e inen kaybeder; bitince yalnız rakibin verdiği hasar geri "
          "verilir. Kazanan +{0} altın ödül alır (en az {5} sn süren, kaybedenin de hasar verdiği ve iki "
          "tarafın "
          "en az {4}. seviye olduğu düellolarda).\n\nAynı haritada ve en fazla {6} birim yakında "
          "olmalısınız; PvE "
          "haritasında da yalnız birbirinize saldırabilirsiniz. Düelloda görünmezlik kullanılamaz. Süre {1} "
          "dakika — biten olmazsa berabere. Ödül aynı ikiliye günde {2}, kişiye günde {3} kez verilir.",
          "<b>Lossless:</b> nobody sinks. Whoever drops to 1 HP loses; afterwards only the damage dealt by "
          "the "
          "opponent is restored. The winner earns +{0} gold (if the duel lasted at least {5} s, the loser "
          "also "
          "dealt damage and both are at least level {4}).\n\nYou must be on the same map and within {6} "
          "units; on "
          "PvE maps you can attack only each other. No invisibility during a duel. Time limit {1} minutes — "
          "otherwise a draw. Rewards are limited to {2} per pair and {3} per player each day."),
      Grouped(Duels::LosslessReward), kMinutes, Duels::PairRewardsPerDay, Duels::WinRewardsPerDay,
      Duels::MinRewardLevel, static_cast<int>(Duels::MinRewardSeconds), kReach);
}

void DuelPanelUI::Challenge() {
  const std::string who(Trim(who_->text()));
  const int64_t stake = isLossy_ ? ParseInt64(stake_->text()).value_or(0) : 0;
  if (!who.empty()) SocialNet::SendDuel(DuelOp::Challenge, who, isLossy_, stake);
}

// The server's answer changes it, not the click.
void DuelPanelUI::ShowNow() {
  const bool areOff = SocialNet::Now().DuelInvitesOff;
  invites_->object().GetBelow<UiLabel>()->text =
      areOff ? HudUi::L("Davet kapalı", "Invites off") : HudUi::L("Davet açık", "Invites on");
  UiKit::StyleButton(invites_.Get(), areOff ? UiKit::Variant::Danger : UiKit::Variant::Success);
}
