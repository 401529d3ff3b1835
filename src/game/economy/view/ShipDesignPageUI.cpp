#include "game/economy/view/ShipDesignPageUI.h"

#include "base/Format.h"
#include "common/content/Catalogue.h"
#include "common/localization/HudUi.h"
#include "common/localization/ShipSkinNames.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "common/windows/IconAutoFit.h"
#include "common/windows/TooltipUI.h"
#include "engine/Scene.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/ShipSkinBonusManager.h"
#include "game/economy/MarketItemTexts.h"
#include "game/economy/view/EliteBar.h"
#include "game/economy/view/ShipPanelUI.h"

namespace {

bool IsSpecial(const ShipSkinDefinition& skin) {
  return skin.skinCategory == ShipSkinCategory::Special;
}

std::string HowToGet(const ShipSkinDefinition& skin, int32_t eliteLevel) {
  const int32_t level = skin.requiredEliteLevel;
  std::string text = eliteLevel >= level
                         ? "<color=#9fe08a>" + HudUi::L("Açık", "Unlocked") + "</color>"
                         : "<color=#f0c66b>" +
                               Format(HudUi::L("Elite {0} gerekli — {1} EP", "Requires Elite {0} — {1} EP"),
                                      level, Grouped(PlayerStatsOnline::GetRequiredPointForLevel(level))) +
                               "</color>";
  if (level == 15)
    text += "\n" + HudUi::L("Bu seviyeye ulaşınca unvan: Elit Efsanesi",
                            "Reaching this level also gives the title: Elite Legend");
  if (level == 10)
    text += "\n" + HudUi::L("Bu seviyeye ulaşınca unvan: Efsanevi Elit",
                            "Reaching this level also gives the title: Legendary Elite");
  if (level == 5)
    text += "\n" + HudUi::L("Bu seviyeye ulaşınca unvan: Elit Denizci",
                            "Reaching this level also gives the title: Elite Sailor");
  return text + "\n" +
         HudUi::L(
             "<size=85%><color=#a9b6cc>Elit puanı (EP) NPC ve oyuncuları vurarak kazanılır.</color></size>",
             "<size=85%><color=#a9b6cc>Elite points (EP) are earned by hitting NPCs and "
             "players.</color></size>");
}

}  // namespace

std::string ShipDesignPageUI::ShortBonus(const ShipSkinDefinition& skin) {
  if (skin.bonusHp > 0)
    return (IsSpecial(skin) ? HudUi::L("Elit +", "Elite +") : "+") + Grouped(skin.bonusHp) + " " +
           HudUi::L("Can", "HP");
  if (const auto others = MarketItemTexts::SkinBonuses(skin, true); !others.empty()) return others.front();
  return IsSpecial(skin) ? HudUi::L("Elit canı korunur", "Keeps Elite HP") : "";
}

std::string ShipDesignPageUI::Description(const ShipSkinDefinition& skin, int32_t eliteLevel) {
  std::string text;
  const auto add = [&text](const std::string& line) { text += line + "\n"; };
  const std::string hp = "+" + Grouped(skin.bonusHp) + " ";
  const std::vector<std::string> others = MarketItemTexts::SkinBonuses(skin);
  if (IsSpecial(skin) && skin.bonusHp > 0) {
    add(hp + HudUi::L("gövde canı, elit canının ÜSTÜNE", "hull HP ON TOP of your Elite HP"));
    add(HudUi::L("Senin için toplam: +", "Total for you: +") +
        Grouped(ShipSkinBonusManager::TotalHpBonus(&skin, eliteLevel)) + " " + HudUi::L("can", "HP"));
  } else if (IsSpecial(skin)) {
    add(others.empty()
            ? HudUi::L("Sadece görünüm: elit canın aynen korunur", "Cosmetic only: your Elite HP is kept")
            : HudUi::L("Elit canı korunur", "Keeps Elite HP"));
  } else if (skin.bonusHp > 0) {
    add(hp + HudUi::L("gövde canı", "hull HP"));
  }
  for (const std::string& bonus : others) add(bonus);
  add(text.empty()
          ? HudUi::L("Başlangıç gemisi — ek bonusu yok.", "Starter ship — no extra bonus.")
          : HudUi::L(
                "<size=85%><color=#a9b6cc>Bonus, bu tasarım seçiliyken geçerlidir.</color></size>",
                "<size=85%><color=#a9b6cc>The bonus applies while this design is selected.</color></size>"));
  if (skin.skinCategory == ShipSkinCategory::Elite) return text + "\n" + HowToGet(skin, eliteLevel);
  text.pop_back();
  return text;
}

// ---- The page

void ShipDesignPageUI::Build(UiRect& page, UiRect&) {
  const std::string names[] = {HudUi::L("Elit", "Elite"), HudUi::L("Özel Tasarımlar", "Special Designs")};
  for (int i = 0; i < 2; ++i) {
    UiButton& tab = UiKit::Tab("DesignKind", page, names[i],
                               {*this, [this, i] { ShowCategory(static_cast<ShipSkinCategory>(i)); }});
    KitWindow::Box(tab.rect(), 206 * static_cast<float>(i), 0, 200, 36);
    tabs_[static_cast<size_t>(i)] = tab;
  }
  EliteBar& elite = EliteBar::AddTo(page);
  KitWindow::Box(elite.rect(), 430, 3, -6, 30);
  elite_ = elite;
  UiRect& well = UiKit::Img("Well", page, "well").rect();
  KitWindow::Box(well, 0, 42, 0, 0);
  UiScroll& scroll = UiKit::Scroll("Designs", well);
  scroll.rect().Stretch(8, 8, 6, 8);
  KitWindow::Cells(*scroll.content, 5, {186, 196});
  grid_ = scroll.content;
  ShowCategory(ShipSkinCategory::Elite);
}

void ShipDesignPageUI::ShowCategory(ShipSkinCategory category) {
  category_ = category;
  shown_.clear();
  KitWindow::StartAtTop(*grid_);
  for (size_t i = 0; i < tabs_.size(); ++i) UiKit::Choose(tabs_[i].Get(), i == static_cast<size_t>(category));
  Refresh();
}

void ShipDesignPageUI::Refresh() {
  const auto* skins = OfOwnShip<PlayerShipSkinOnline>();
  const auto* stats = OfOwnShip<PlayerStatsOnline>();
  if (!skins || !stats) return;
  if (wanted_ == skins->selectedSkinId) {
    wanted_ = kNone;
    return scene().First<ShipPanelUI>()->ShowPage(ShipPanelUI::Page::General);
  }
  elite_->Show();
  const std::string state =
      Format("{0} {1} {2} {3}", static_cast<int>(HudUi::Lang()), skins->selectedSkinId.Get(),
             stats->eliteLevel.Get(), skins->unlockedSpecialSkins.Size());
  if (state == shown_) return;
  shown_ = state;
  grid_->object().DestroyChildren();
  for (const ShipSkinDefinition& skin : ContentOf<Catalogue<ShipSkinDefinition>>()) {
    if (skin.skinCategory == category_ && (!IsSpecial(skin) || skins->HasSpecialSkin(skin.skinId)))
      AddCard(*skins, skin, stats->eliteLevel);
  }
}

void ShipDesignPageUI::AddCard(const PlayerShipSkinOnline& skins, const ShipSkinDefinition& skin,
                               int32_t eliteLevel) {
  const bool isLocked = !skins.MayWear(skin), isWorn = skin.skinId == skins.selectedSkinId;
  const std::string name = ShipSkinNames::Localized(skin.skinName), bonus = ShortBonus(skin);
  const std::string id = "Design_" + std::to_string(skin.skinId);
  const auto putOn = [this, skinId = skin.skinId] {
    if (auto* own = OfOwnShip<PlayerShipSkinOnline>())
      own->ToServer<&PlayerShipSkinOnline::CmdSelectSkin>(skinId);
    wanted_ = skinId;
  };
  UiRect& card = isLocked ? UiKit::Img(id, *grid_, "card", true).rect()
                          : UiKit::Tab(id, *grid_, "", {*this, putOn}).rect();
  UiKit::Set(card.object().Get<UiImage>(), isWorn ? "tab_on" : "card");
  card.object().Add<ItemTooltipTrigger>().SetContent(name, Description(skin, eliteLevel));
  UiRect& well = UiKit::Img("Well", card, "well").rect();
  KitWindow::Box(well, 8, 8, -8, 128);
  UiImage& picture = UiKit::Img("Picture", well);
  picture.sprite = IconAutoFit::GetTrimmedSprite(Sprites::Load(skin.buttonIcon));
  picture.keepsAspect = true;
  picture.rect().Stretch(8, 8, 8, 8);
  UiLabel& text = UiKit::Txt("Name", card, name, 15,
                             isWorn     ? UiKit::Title
                             : isLocked ? UiKit::Sub
                                        : UiKit::Text,
                             kCentred);
  if (!bonus.empty()) text.text += "\n<size=85%><color=#9fe08a>" + bonus + "</color></size>";
  text.style.minSize = 10;
  text.style.bold = isWorn;
  KitWindow::Box(text.rect(), 6, 140, -6, 48);
  if (!isLocked) return;
  picture.color = {1, 1, 1, 0.35f};
  UiImage& lock = HudUi::Img("Lock", well, "Icons/icon_lock", {});
  lock.keepsAspect = true;
  lock.rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, {0, 16}, {40, 40});
  UiLabel& needed =
      UiKit::Txt("Needed", well,
                 "Elite " + std::to_string(skin.requiredEliteLevel) + "\n<size=85%>" +
                     Format(HudUi::L("{0} EP", "{0} EP"),
                            Grouped(PlayerStatsOnline::GetRequiredPointForLevel(skin.requiredEliteLevel))) +
                     "</size>",
                 15, UiKit::Text, kCentred);
  KitWindow::Box(needed.rect(), 4, 78, -4, 44);
}
