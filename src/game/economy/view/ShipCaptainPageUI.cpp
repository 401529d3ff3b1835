#include "game/economy/view/ShipCaptainPageUI.h"

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/Databases.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ShipSkinNames.h"
#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/accounts/FlagDatabase.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/accounts/view/CaptainPicture.h"
#include "game/accounts/view/FlagWindow.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/MarketRules.h"
#include "game/economy/view/EliteBar.h"
#include "game/economy/view/ShipPanelUI.h"
#include "game/hud/ShipPreview.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/progression/view/NextGoal.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/store/PlayerPremiumOnline.h"
#include "game/store/view/RedeemPanelUI.h"

// ---- Structure

void ShipCaptainPageUI::Build(UiRect& page, UiRect&) {
  const auto card = [&](const char* name, float x, float width) -> UiRect& {
    return KitWindow::Box(UiKit::Img(name, page, "card").rect(), x, 0, width, 0);
  };
  BuildCaptain(card("Captain", 0, 300));
  BuildShip(card("Ship", 308, 374));
  BuildDetails(card("Details", 690, 0));
}

void ShipCaptainPageUI::BuildCaptain(UiRect& card) {
  KitWindow::Section(card, "Kaptan", "Captain", 16, 10, -16);
  UiButton& frame =
      UiKit::Btn("Portrait", card, "", UiKit::Variant::Normal, {*this, [this] { portrait_->Choose(); }});
  UiKit::Set(frame.object().Get<UiImage>(), "well");
  frame.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -38}, {250, 250});
  portrait_ = CaptainPicture::AddTo(frame.rect());
  UiButton& choose = UiKit::Btn("ChoosePortrait", card, HudUi::L("Kaptan Portresi", "Captain Portrait"),
                                UiKit::Variant::Normal, {*this, [this] { portrait_->Choose(); }});
  KitWindow::Box(choose.rect(), 25, 296, -25, 40);

  UiTextField& name = UiTextField::Add(card, "CaptainName");
  UiKit::StyleInput(&name);
  name.limit = 16;
  name.label->style.size = 17;
  name.label->style.align = kCentred;
  KitWindow::Box(name.rect(), 16, 374, -16, 42);
  name_ = name;
  name.onChange.Subscribe(*this, [this](const std::string&) { ShowName(); });
  UiButton& save = UiKit::Btn("SaveName", card, HudUi::L("Kaydet", "Save"), UiKit::Variant::Success,
                              {*this, [this] { SaveName(); }}, 16);
  KitWindow::Box(save.rect(), 16, 424, -16, 44);
  save_ = save;
  UiButton& code =
      UiKit::Btn("RedeemCode", card, HudUi::L("Kod Kullan", "Redeem Code"), UiKit::Variant::Primary,
                 {*this, [this] { RedeemPanelUI::OpenIn(object().scene()); }}, 16);
  KitWindow::Box(code.rect(), 16, 532, -16, 46);
}

void ShipCaptainPageUI::BuildShip(UiRect& card) {
  KitWindow::Section(card, "Gemi", "Ship", 16, 10, -16);
  UiRect& stage = UiKit::Img("Stage", card, "well").rect();
  KitWindow::Box(stage, 16, 38, -16, 392);
  ship_ = ShipPreview::AddTo(stage, "Ships/skin_1");
  UiLabel& design = UiKit::Txt("Design", card, "", 18, UiKit::Title, kCentred);
  design.style.bold = true;
  KitWindow::Box(design.rect(), 16, 438, -16, 32);
  design_ = design;

  UiButton& flag = UiKit::Btn("ChooseFlag", card, " ", UiKit::Variant::Normal,
                              {*this, [this] { FlagWindow::OpenIn(object().scene()); }});
  KitWindow::Box(flag.rect(), 16, 478, -16, 46);
  UiImage& picture = UiKit::Img("Flag", flag.rect());
  picture.keepsAspect = true;
  picture.rect().Put({0, 0.5f}, {0, 0.5f}, {12, 0}, {44, 30});
  flag_ = picture;
  flagName_ = *flag.object().GetBelow<UiLabel>(Object::Which::All);
  UiButton& change = UiKit::Btn(
      "ChangeDesign", card, HudUi::L("Tasarımlar", "Designs"), UiKit::Variant::Primary,
      {*this, [this] { object().scene().First<ShipPanelUI>()->ShowPage(ShipPanelUI::Page::Designs); }}, 16);
  KitWindow::Box(change.rect(), 16, 532, -16, 46);
}

void ShipCaptainPageUI::BuildDetails(UiRect& card) {
  constexpr int kLines = 8;
  constexpr float kPitch = 48, kBelow = 38 + kPitch * kLines;
  KitWindow::Section(card, "Bilgiler", "Details", 16, 10, -16);
  for (int i = 0; i < kLines; ++i) {
    UiRect& row = UiKit::Img("Line", card, "well").rect();
    KitWindow::Box(row, 16, 38 + kPitch * static_cast<float>(i), -16, kPitch - 6);
    UiLabel& label = UiKit::Txt("Text", row, "", 15, UiKit::Text);
    label.style.minSize = 10;
    label.rect().Stretch(12, 0, 8, 0);
    details_.push_back(label);
  }
  KitWindow::Section(card, "Elit", "Elite", 16, kBelow + 8, -16);
  EliteBar& elite = EliteBar::AddTo(card);
  KitWindow::Box(elite.rect(), 16, kBelow + 36, -16, 34);
  elite_ = elite;
  for (float y = kBelow + 80; next_.size() < 3; y += 24) {
    UiLabel& line = UiKit::Txt("Next", card, "", 13, UiKit::Text);
    line.style.minSize = 9;
    KitWindow::Box(line.rect(), 18, y, -16, 22);
    next_.push_back(line);
  }
}

// ---- What it shows

void ShipCaptainPageUI::Refresh() {
  if (!OfOwnShip<PlayerShipProfileOnline>()) return;
  ShowName();
  portrait_->Refresh();
  ShowShip();
  ShowDetails();
  elite_->Show();
  ShowWhatComesNext();
}

void ShipCaptainPageUI::SaveName() {
  constexpr double kAnswerComes = 1;
  auto* profile = OfOwnShip<PlayerShipProfileOnline>();
  if (!profile) return;
  profile->ToServer<&PlayerShipProfileOnline::CmdChangePlayerName>(name_->text());
  // Taken or refused: the field shows what the captain is called.
  After(kAnswerComes, [this] {
    if (!name_->HasKeyboard()) shownName_.clear();
  });
}

void ShipCaptainPageUI::ShowName() {
  const auto* own = OfOwnShip<PlayerShipProfileOnline>();
  if (!own) return;  // the line has ended while the player writes
  const PlayerShipProfileOnline& profile = *own;
  const bool mayChange = profile.IsNameChangeCooldownOver();
  // What the player is writing stays.
  if (!name_->HasKeyboard() && shownName_ != profile.playerName.Get()) {
    shownName_ = profile.playerName;
    name_->SetSilently(shownName_);
  }
  name_->isInteractable = mayChange;
  save_->isInteractable = mayChange && Trim(name_->text()) != profile.playerName.Get();
  save_->object().GetBelow<UiLabel>()->text =
      mayChange ? HudUi::L("Kaydet", "Save")
                : VipRotation::Format(std::chrono::minutes(profile.GetRemainingCooldownMinutes()));
}

void ShipCaptainPageUI::ShowShip() {
  const auto* skins = OfOwnShip<PlayerShipSkinOnline>();
  const ShipSkinDefinition* skin = skins ? skins->GetSelectedSkin() : nullptr;
  design_->text =
      skin ? ShipSkinNames::Localized(skin->skinName) : L("UI_SHIP_DESIGN_DEFAULT", "Gemi tasarımı");
  if (skin && shownLook_ != skin->model3D) {
    shownLook_ = skin->model3D;
    ship_->Show(shownLook_);
  }
  const std::string code = OfOwnShip<PlayerShipProfileOnline>()->flagCode;
  flag_->sprite = FlagDatabase::Get(code);
  flag_->SetEnabled(flag_->sprite != nullptr);
  flagName_->text =
      FlagDatabase::IsValid(code) ? FlagDatabase::Name(code) : HudUi::L("Bayrak seç", "Choose flag");
}

void ShipCaptainPageUI::ShowDetails() {
  const auto& profile = *OfOwnShip<PlayerShipProfileOnline>();
  const auto* premium = OfOwnShip<PlayerPremiumOnline>();
  const auto* level = OfOwnShip<PlayerLevelOnline>();
  const auto* stats = OfOwnShip<PlayerStatsOnline>();
  const auto* guild = OfOwnShip<PlayerGuildOnline>();
  const auto* ranking = OfOwnShip<PlayerRankingStatsOnline>();
  const int32_t required = level ? level->GetRequiredXpForCurrentLevel() : 0;
  const std::string xp = level ? Grouped(level->questXp) : "-";
  const std::string texts[] = {
      Format(L("UI_USER_ID_LABEL", "Kullanıcı ID: {0}"), profile.accountId.Get()),
      Format(L("UI_REGISTER_DATE_LABEL", "Kayıt süresi: {0}"), profile.registerDateText.Get()),
      Format(L("UI_PREMIUM_LABEL", "Premium: {0}"),
             premium && premium->IsPremium() ? FormatTime(FromUnixSeconds(premium->premiumExpireUnix),
                                                          "dd.MM.yyyy", Clock::Current().localZone)
                                             : "-"),
      Format(L("UI_LEVEL_LABEL", "Seviye: {0}"), level ? std::to_string(level->currentLevel) : "-"),
      required > 0 ? Format(L("UI_XP_LABEL", "XP: {0} / {1}"), xp, Grouped(required))
                   : Format(L("UI_XP_MAX_LABEL", "XP: {0} / MAX"), xp),
      Format(L("UI_EP_LABEL", "EP: {0}"), stats ? Grouped(stats->elitePoint) : "-"),
      Format(L("UI_BP_REQUIRED_LABEL", "BP: {0} / {1}"), ranking ? Grouped(ranking->battlePoint) : "-",
             ranking ? Grouped(BattleRankDatabase::GetGoal(ranking->battlePoint)) : "-"),
      Format(L("UI_FLEET_LABEL", "Filo: {0}"),
             guild && guild->guildId > 0 ? WithoutTags(guild->guildName.Get()) : "-")};
  for (size_t i = 0; i < details_.size(); ++i) details_[i]->text = texts[i];
}

void ShipCaptainPageUI::ShowWhatComesNext() {
  auto line = next_.begin();
  for (const auto& goal : {NextGoal::Ship(), NextGoal::Deck(), NextGoal::BattleRank()})
    if (goal) (*line++)->text = goal->Text();
  for (; line != next_.end(); ++line) (*line)->text = "";
}
