#include "game/progression/view/FirstStepsTracker.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/content/NpcNames.h"
#include "common/localization/HudUi.h"
#include "common/maps/HarborZone.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "common/windows/MobileControls.h"
#include "common/windows/UIAudioManager.h"
#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/hud/CaptainGuideWindow.h"
#include "game/platform/SettingsControlsUI.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/social/SocialNet.h"

namespace {

constexpr Vec2 kSize = {290, 78};
constexpr float kMargin = 12, kTitle = 30;

struct Step {
  std::string_view turkish, english;
  bool (*isDone)();
};

constexpr std::string_view kNextLevel = "Görevlerle XP topla, sınavı geç ve 2. seviyeye çık.";
constexpr std::string_view kFirstHunt = "Görevler: \"İlk Av\" görevini al ve Red Korsar'ı batır.";
constexpr Step kSteps[] = {
    {"Gemi → Gemi Paneli → Depo: bir top kuşan.", "Ship → Ship Panel → Depot: equip a cannon.",
     [] {
       const auto* cannons = OfOwnShip<PlayerCannonInventoryOnline>();
       return cannons && cannons->TotalEquipped() > 0;
     }},
    {"Depoda bir yelken kuşan — gemin hızlanır.", "Equip a sail in the depot to sail faster.",
     [] {
       const auto* sails = OfOwnShip<PlayerShipInventoryOnline>();
       return sails && sails->TotalEquipped() > 0;
     }},
    {kFirstHunt, "Quests: accept \"First Hunt\" and sink Red Korsar.",
     [] {
       const auto* quests = OfOwnShip<PlayerQuestOnline>();
       return quests && quests->IsQuestCompleted("lv1_quest1");
     }},
    {"Zıpkın panelinden bir zıpkın seç — canavarlar zıpkınla avlanır.",
     "Pick a harpoon in the harpoon panel — monsters are hunted with harpoons.",
     [] {
       const auto* harpoons = OfOwnShip<PlayerHarpoonOnline>();
       return harpoons && harpoons->GetCount(harpoons->selectedHarpoonId.Get()) > 0;
     }},
    {kNextLevel, "Earn quest XP, pass the test and reach level 2.",
     [] {
       const auto* level = OfOwnShip<PlayerLevelOnline>();
       return level && level->currentLevel > 1;
     }},
    {"Üst bardan bir arkadaş ekle ya da bir gruba katıl.", "Add a friend or join a group from the top bar.",
     [] { return SocialNet::FriendCount() + SocialNet::GroupCount() > 0; }},
};

std::string WayToNextLevel(const Step& next) {
  const auto* level = OfOwnShip<PlayerLevelOnline>();
  const auto* quests = OfOwnShip<PlayerQuestOnline>();
  if (level->questXp < level->GetRequiredXpForCurrentLevel()) return HudUi::L(next.turkish, next.english);
  return quests->IsQuestActive("lv1_test")
             ? HudUi::L("Sınav başladı! Hedefini aşağıda görüyorsun.",
                        "The trial has begun! You see its goal below.")
             : HudUi::L("XP'n tamam! Şimdi sınavı başlat: geçersen 2. seviyedesin.",
                        "You have the XP! Now start the trial: pass it and you are level 2.");
}

// The step itself, or what must come before it.
std::string Advice(const Step& next) {
  constexpr float kHurt = 0.45f;
  const auto withKey = [](const std::string& words, std::string_view action) {
    return MobileControls::Enabled()
               ? ReplaceAll(words, " ({0})", "")
               : Format(words, SettingsControlsUI::KeyToDisplay(SettingsControlsUI::GetSavedKey(action)));
  };
  const auto* hull = OfOwnShip<PlayerStatsOnline>();
  const auto* quests = OfOwnShip<PlayerQuestOnline>();
  if (!hull || !quests) return {};
  const bool isInHarbour = HarborZone::Contains(hull->object());
  if (hull->IsAfloat() && static_cast<float>(hull->currentHp) < kHurt * static_cast<float>(hull->maxHp)) {
    // The same key would stop it.
    if (OfOwnShip<PlayerRepairOnline>()->isRepairing) return HudUi::L("Tamir Sürüyor", "Repairing");
    return withKey(isInHarbour ? HudUi::L("Gövden hasarlı: burada tamir et ({0}).",
                                          "Your hull is damaged: repair here ({0}).")
                               : HudUi::L("Gövden hasarlı: uzaklaş ve tamir et ({0}).",
                                          "Your hull is damaged: sail away and repair ({0})."),
                   "Repair");
  }
  if (next.turkish == kNextLevel) return WayToNextLevel(next);
  if (next.turkish != kFirstHunt || !quests->IsQuestActive("lv1_quest1"))
    return HudUi::L(next.turkish, next.english);
  if (isInHarbour)
    return MobileControls::Enabled()
               ? HudUi::L("Suya dokun ve limandan açıl.", "Tap the water and leave the harbor.")
               : HudUi::L("Suya tıkla ve limandan açıl.", "Click on the water and leave the harbor.");
  if (MobileControls::Enabled())
    return HudUi::L("Red Korsar gemisine dokun, yaklaş ve saldır.",
                    "Tap a Red Korsar ship, sail close and attack.");
  return withKey(HudUi::L("Red Korsar gemisine tıkla, yaklaş ve saldır ({0}).",
                          "Click a Red Korsar ship, sail close and attack ({0})."),
                 "Attack");
}

}  // namespace

FirstStepsTracker& FirstStepsTracker::AddTo(UiRect& column) {
  UiRect& place = UiRect::Add(column, "FirstSteps").Put({1, 1}, {1, 1}, {}, kSize);
  place.object().Add<UiLayoutItem>();
  auto& tracker = place.object().Add<FirstStepsTracker>();
  UiButton& box = HudUi::Btn("FirstStepsBox", place, "chip", {1, 1, 1, 0.92f},
                             {tracker, [&tracker] {
                                if (auto* guide = tracker.scene().First<CaptainGuideWindow>())
                                  guide->Toggle();
                              }});
  box.rect().Stretch();
  tracker.box_ = box.rect();
  UiLabel& title = HudUi::Txt("Title", box.rect(), "", 15, HudUi::Gold);
  title.style.bold = true;
  title.style.minSize = 11;
  title.rect().Put({0, 1}, {0, 1}, {12, -7}, {kSize.x - 52, 20});
  tracker.title_ = title;
  UiLabel& step = HudUi::Txt("Step", box.rect(), "", 13, HudUi::TextColor, {TextSide::Left, TextHeight::Top});
  step.style.wraps = true;
  step.rect().Stretch(kMargin, 6, kMargin, kTitle);
  tracker.step_ = step;
  UiImage& close = UiKit::Img("Close", box.rect(), "close", true);
  close.mode = SpriteMode::Simple;
  close.rect().Put({1, 1}, {1, 1}, {-7, -7}, {18, 18});
  close.pointerMargins = {-10, -10, -10, -10};
  auto& button = close.object().Add<UiButton>();
  button.target = close;
  button.onClick.Subscribe(tracker, [&tracker] { tracker.Dismiss(); });
  tracker.Show(false);
  return tracker;
}

void FirstStepsTracker::Show(bool isShown) {
  box_->object().SetActive(isShown);
  Sibling<UiLayoutItem>()->isIgnored = !isShown;
}

void FirstStepsTracker::OnFrame() {
  const double now = Clock::Current().RealTime();
  if (now < nextCheck_) return;
  nextCheck_ = now + 1;
  Check();
}

void FirstStepsTracker::Check() {
  constexpr double kSettles = 5;  // a new captain is given cannons and sails: no step of his own
  const double now = Clock::Current().RealTime();
  const int32_t account = Captain::Own().account;
  Show(false);
  if (account < 1) return;
  if (const std::string key = Format("VYK.FirstSteps.{0}", account); key != key_) {
    key_ = key;
    doneHideAt_ = -1;
    heardFrom_ = now + kSettles;
  }
  if (Program::Current().preferences.GetInt(key_) == 1) return;
  if (const auto* level = OfOwnShip<PlayerLevelOnline>(); level && level->currentLevel > 2) return Dismiss();

  const auto done =
      static_cast<int>(std::ranges::count_if(kSteps, [](const Step& step) { return step.isDone(); }));
  if (now > heardFrom_ && done > lastDone_) UIAudioManager::PlayOpen();
  lastDone_ = done;
  const Step* next = std::ranges::find_if(kSteps, [](const Step& step) { return !step.isDone(); });
  title_->text = Format(HudUi::L("İlk Adımlar ({0}/{1})", "First Steps ({0}/{1})"), done, std::size(kSteps));
  if (next != std::end(kSteps)) {
    step_->text = NpcNames::DisplayInText(Advice(*next)) + "  <color=#8FA3BF><size=85%>" +
                  HudUi::L("(rehberi aç)", "(open the guide)") + "</size></color>";
  } else {
    constexpr double kFarewell = 8;
    if (doneHideAt_ < 0) doneHideAt_ = now + kFarewell;
    if (now > doneHideAt_) return Dismiss();
    step_->text =
        HudUi::L("Hepsi tamam! Artık denizler senin, kaptan.", "All done! The seas are yours, captain.");
  }
  Show(true);
  const float text = step_->PreferredHeight(kSize.x - 2 * kMargin);
  Sibling<UiRect>()->SetSize({kSize.x, std::max(kSize.y, kTitle + text + 8)});
}

void FirstStepsTracker::Dismiss() {
  Show(false);
  Program::Current().preferences.SetInt(key_, 1);
}
