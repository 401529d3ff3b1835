#include <array>

#include "common/localization/HudUi.h"
#include "common/windows/HudBarFill.h"
#include "common/windows/HudElements.h"
#include "common/windows/KitWindow.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/TooltipUI.h"
#include "common/windows/WindowDrag.h"
#include "engine/Input.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "gallery/Pages.h"
#include "game/hud/BootCover.h"
#include "game/hud/TalismanChannelCountdownUI.h"
#include "game/hud/TopPanelUI.h"
#include "game/server/view/RestartCountdownUI.h"
#include "game/server/view/RestartWarningUI.h"
#include "game/travel/view/HuntMapLeaveButtonUI.h"
#include "game/travel/view/MapTitleUI.h"

namespace {

constexpr TextAlign kLeft = {TextSide::Left, TextHeight::Middle},
                    kCenter = {TextSide::Center, TextHeight::Middle};

// ---- Every control in every state

class ControlsWindow : public KitWindow {
 protected:
  TitlePair Title() const override { return {"Denetimler", "Controls"}; }
  Vec2 Size() const override { return {900, 660}; }

  void BuildContent(UiRect& body) override {
    BuildButtons(Box(Panel("Buttons", body).rect(), 0, 0, 0, 248));
    BuildFields(Box(Panel("Fields", body).rect(), 0, 256, 430, 0));
    BuildChoices(Box(Panel("Choices", body).rect(), 438, 256, 0, 190));
    BuildList(Box(Panel("List", body).rect(), 438, 454, 0, 0));
  }

 private:
  void BuildButtons(UiRect& panel) {
    constexpr std::array<const char*, 5> kStates = {"normal", "hovered", "pressed", "selected", "disabled"};
    const std::array variants = {HudUi::L("Kapat", "Close"), HudUi::L("Satın Al", "Buy"),
                                 HudUi::L("Vazgeç", "Cancel"), HudUi::L("Kabul Et", "Accept")};
    for (int column = 0; column < 5; ++column) {
      const float x = 14 + 174 * static_cast<float>(column);
      Box(Label("State", panel, kStates[static_cast<size_t>(column)], 12, UiKit::Sub, kCenter).rect(), x, 10,
          156, 18);
      for (int row = 0; row < 4; ++row) {
        UiButton& button =
            UiKit::Btn("Button", panel, variants[static_cast<size_t>(row)], static_cast<UiKit::Variant>(row));
        Box(button.rect(), x, 36 + 50 * static_cast<float>(row), 156, 38);
        states_.emplace_back(button, column);
      }
    }
  }

  static UiTextField& AddField(UiRect& panel, float y, const char* caption, std::string_view text) {
    Box(Label("Caption", panel, caption, 14, UiKit::Text).rect(), 14, y, 140, 36);
    UiTextField& field = UiTextField::Add(panel, "Field");
    field.placeholder->text = "Kaptan adı";
    field.SetSilently(text);
    UiKit::StyleInput(&field);
    Box(field.rect(), 160, y, -14, 36);
    return field;
  }

  void BuildFields(UiRect& panel) {
    AddField(panel, 14, "Empty", "");
    AddField(panel, 60, "Text", "Şimşek Ömer");
    chosen_ = AddField(panel, 106, "Selection", "Gül Denizi Fatihi");
    UiTextField& password = AddField(panel, 152, "Password", "");
    password.isPassword = true;
    password.SetSilently("geheim12");
    AddField(panel, 198, "Disabled", "Kein Zugriff").isInteractable = false;
    AddField(panel, 244, "Long", "Schiffsgestaltungen und Ausrüstungsgegenstände für Kapitäne");
    Box(Label("Caption", panel, "Drop-down", 14, UiKit::Text).rect(), 14, 290, 140, 36);
    UiDropdown& dropdown = UiDropdown::Add(panel, "Language");
    dropdown.SetOptions(
        {"Türkçe", "English", "Português", "Deutsch", "Italiano", "Français", "Español", "Română"});
    dropdown.SetSilently(3);
    dropdown.mostRows = 4;
    UiKit::StyleDropdown(&dropdown);
    Box(dropdown.rect(), 160, 290, -14, 36);
    open_ = dropdown;
  }

  static void BuildChoices(UiRect& panel) {
    for (int i = 0; i < 4; ++i) {
      const float x = 14 + 104 * static_cast<float>(i);
      UiToggle& toggle = UiToggle::Add(panel, "Toggle");
      UiKit::Set(toggle.object().Get<UiImage>(), "toggle_box", false);
      UiKit::Set(dynamic_cast<UiImage*>(toggle.mark.Get()), "toggle_check", false);
      toggle.SetSilently(i % 2 == 1);
      toggle.isInteractable = i < 2;
      Box(toggle.rect(), x, 14, 26, 26);
      Box(Label("Caption", panel, i % 2 == 1 ? "on" : "off", 14, UiKit::Text).rect(), x + 34, 14, 60, 26);
    }
    for (int i = 0; i < 3; ++i) {
      const float y = 54 + 30 * static_cast<float>(i);
      UiSlider& slider = UiSlider::Add(panel, "Slider");
      slider.SetSilently(0.5f * static_cast<float>(i));
      UiKit::StyleSlider(&slider);
      Box(slider.rect(), 14, y, 300, 20);
      Box(Label("Value", panel, std::to_string(50 * i) + " %", 14, UiKit::Text).rect(), 330, y, 80, 20);
    }
    for (int i = 0; i < 3; ++i) {
      UiImage& tab = Panel("Tab", panel, i == 1 ? "tab_on" : "tab");
      Box(tab.rect(), 14 + 134 * static_cast<float>(i), 144, 128, 34);
      const std::array names = {HudUi::L("Toplar", "Cannons"), HudUi::L("Yelkenler", "Sails"),
                                HudUi::L("Korsanlar", "Pirates")};
      UiLabel& label = Label("Label", tab.rect(), names[static_cast<size_t>(i)], 15,
                             i == 1 ? UiKit::Title : UiKit::Text, kCenter);
      label.style.bold = i == 1;
      label.rect().Stretch(4, 0, 4, 0);
    }
  }

  static void BuildList(UiRect& panel) {
    UiScroll& scroll = UiKit::Scroll("Rows", panel);
    scroll.rect().Stretch(6, 6, 6, 6);
    Vertical(*scroll.content, 4);
    for (int i = 1; i <= 12; ++i) {
      UiRect& row = Row(*scroll.content, 34);
      Box(Label("Name", row, "Kaptan " + std::to_string(i), 14, UiKit::Text, kLeft).rect(), 12, 0, 200, 0);
      UiLabel& gold = Label("Gold", row, std::to_string(i * 12345), 14, UiKit::Title,
                            {TextSide::Right, TextHeight::Middle});
      gold.style.evenDigits = true;
      gold.rect().Stretch(200, 0, 12, 0);
    }
  }

  void OnOpened() override {
    for (const auto& [button, state] : states_) {
      if (state == 1 || state == 2) Send(button->object(), &HandlesHover::OnPointerEnter, PointerEvent{});
      if (state == 2) Send(button->object(), &HandlesPress::OnPointerDown, PointerEvent{});
      if (state == 4) button->isInteractable = false;
    }
    chosen_->Activate();
    chosen_->SelectPart(4, 10);
    open_->Open();
  }

  std::vector<std::pair<Ref<UiButton>, int>> states_;
  Ref<UiTextField> chosen_;
  Ref<UiDropdown> open_;
};

// ---- Every feature of texts

class TextsWindow : public KitWindow {
 protected:
  TitlePair Title() const override { return {"Yazılar · Şimşek Ömer’in Gemisi", "Texts"}; }
  Vec2 Size() const override { return {1200, 760}; }

  void BuildContent(UiRect& body) override {
    BuildLanguages(Box(Panel("Languages", body).rect(), 0, 0, 580, 330));
    BuildTags(Box(Panel("Tags", body).rect(), 588, 0, 0, 330));
    BuildPlaces(Box(Panel("Places", body).rect(), 0, 338, 580, 0));
    BuildLooks(Box(Panel("Looks", body).rect(), 588, 338, 0, 0));
  }

 private:
  static void BuildLanguages(UiRect& panel) {
    constexpr std::array<std::array<const char*, 2>, 8> kTexts = {
        {{"Türkçe", "Açık artırmayı kazandın! Gemi üç gün içinde limana ulaşır, İnci’ni öğüt."},
         {"English", "You won the auction! The ship reaches the harbour within three days."},
         {"Português", "Você venceu o leilão! O navio chega ao porto em três dias, capitão."},
         {"Deutsch",
          "Du hast die Versteigerung gewonnen! Das Schiff läuft in drei Tagen ein, größer als je."},
         {"Italiano", "Hai vinto l’asta! La nave arriverà in porto entro tre giorni, perché è già partita."},
         {"Français", "Vous avez gagné l’enchère ! Le navire entre au port dans trois jours, à l’œil nu."},
         {"Español", "¡Has ganado la subasta! El barco llegará al puerto en tres días, señor capitán."},
         {"Română", "Ai câștigat licitația! Nava ajunge în port în trei zile, căpitane, și știe drumul."}}};
    for (size_t i = 0; i < kTexts.size(); ++i) {
      const float y = 8 + 39 * static_cast<float>(i);
      Box(Label("Language", panel, kTexts[i][0], 12, UiKit::Sub, kLeft).rect(), 12, y, 90, 36);
      UiLabel& text = Label("Text", panel, kTexts[i][1], 14, UiKit::Text, kLeft);
      text.style.wraps = true;
      Box(text.rect(), 100, y, -10, 36);
    }
  }

  static void BuildTags(UiRect& panel) {
    constexpr const char* kText =
        "Plain, <b>bold</b>, <s>struck</s>, <size=130%>large</size>, <size=10>small</size>, "
        "<color=#FFD27A>gold</color> and "
        "<color=red>red</color>.\n"
        "<link=\"Ömer\"><color=#4FC3F7>Ömer</color></link>: <noparse>I write <b>tags</b> & "
        "<size=99></noparse>\n"
        "From <mark=#3399FF55>here to there</mark> is marked.\n"
        "<mspace=0.6em>12-pounder  400  2,5\n24-pounder 1100 11,0</mspace>\n"
        "Elite 1<pos=30%>+500<pos=50%>Elite 2<pos=80%>+1000\n"
        "· … — – − → • ∞ ▼ ■ □ × ✓";
    UiLabel& text = Label("Tags", panel, kText, 15, UiKit::Text, {TextSide::Left, TextHeight::Top});
    text.style.wraps = true;
    text.style.lineSpacing = 30;
    text.rect().Stretch(14, 10, 14, 12);
  }

  static void BuildPlaces(UiRect& panel) {
    for (int i = 0; i < 12; ++i) {
      const auto column = static_cast<float>(i % 3), row = static_cast<float>(i / 3);
      UiImage& card = Panel("Card", panel, "card");
      Box(card.rect(), 10 + 188 * column, 10 + 96 * row, 182, 90);
      UiLabel& text = Label("Text", card.rect(), "", 14, UiKit::Text,
                            {static_cast<TextSide>(i % 3), static_cast<TextHeight>(i / 3)});
      text.rect().Stretch(10, 8, 10, 8);
      text.text = std::array{"Top", "Middle", "Bottom", "Glyphs"}[static_cast<size_t>(i / 3)];
      if (i / 3 == 3) continue;
      text.text += "\nğüşıöç";
    }
  }

  static void BuildLooks(UiRect& panel) {
    float y = 10;
    const auto add = [&](std::string text, float size, float height, float width = -14) -> UiLabel& {
      UiLabel& label = Label("Look", panel, std::move(text), size, UiKit::Text, kLeft);
      Box(label.rect(), 14, y, width, height);
      y += height + 4;
      return label;
    };
    UiLabel& logo = add("Corvane", 44, 56);
    logo.style.font = Fonts::Load(Fonts::kTitles);
    logo.color = Color::Hex(0xFFF3CF);
    logo.lowerColor = Color::Hex(0xC58F36);
    logo.outlineWidth = 1.5f;
    logo.outline = Color::Hex(0x050A16);
    UiLabel& name = add("Şimşek Ömer  12.450 / 20.000", 14, 24);
    name.outlineWidth = 0.8f;
    name.outline = Color::Hex(0x050A16);
    UiLabel& note = add("12 with a shadow of ink: 1.234.567", 12, 20);
    note.shadowOffset = {0, -0.9f};
    note.shadow = Color::Hex(0x050A16);
    for (const float size : {12.0f, 14.0f, 15.0f, 17.0f, 21.0f}) {
      add("Ausrüstung · Gemi · 0123456789 at " + std::to_string(static_cast<int>(size)), size, size * 1.5f);
    }
    add("An ellipsis ends what is too long for its place", 15, 22, 300);
    UiLabel& cut = add("Cut off: what is too long for its place", 15, 22, 260);
    cut.style.overflow = TextOverflow::Cut;
    UiLabel& small = add("Shrinks until it fits: Schiffsgestaltungen", 15, 22, 260);
    small.style.minSize = 9;
    UiLabel& even = add("11:11:11", 21, 26);
    even.style.evenDigits = true;
  }
};

template <class Window>
void Show(Scene& scene) {
  UiCanvas& canvas = UiCanvas::AddOverScreen(scene, "Hud");
  UiImage& sea = UiRect::Add(canvas.rect(), "Sea").Stretch().object().Add<UiImage>();
  sea.color = Color::Hex(0x1B4A6B);
  scene.Add(std::string(ClassName<Window>())).template Add<Window>().Open();
}

}  // namespace

void ShowControls(Scene& scene) {
  Show<ControlsWindow>(scene);
}
void ShowTexts(Scene& scene) {
  Show<TextsWindow>(scene);
}

void ShowNotices(Scene& scene) {
  UiRect& hud = UiCanvas::AddOverScreen(scene, "Hud").rect();
  UiRect::Add(hud, "Sea").Stretch().object().Add<UiImage>().color = Color::Hex(0x1B5A7B);
  RewardMessageUI& notices = RewardMessageUI::AddTo(hud);
  notices.ShowNpcReward("Kara Martı", false, 1'234'567, 0, 20);
  notices.ShowSimple("Die Versteigerung endet in fünf Minuten, und dein Gebot ist nicht mehr das höchste.");

  for (int i = 0; i < 3; ++i) {
    UiImage& trough = HudUi::Img("Bar", hud, "bar_trough", {}, true);
    trough.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 160 + 40.0f * static_cast<float>(i)}, {300, 32});
    const std::array colors = {Color::Hex(0x2FA84F), Color::Hex(0xD8972F), Color::Hex(0x3C82D8)};
    UiImage& fill = HudUi::Img("Fill", trough.rect(), "bar_fill_v2", colors[static_cast<size_t>(i)], true);
    fill.rect().Put({0, 0.5f}, {0, 0.5f}, {4, 0}, {0, 24});
    fill.filled = 0.15f + 0.4f * static_cast<float>(i);
    fill.object().Add<HudBarFill>().Init(292);
    UiLabel& text = HudUi::Txt("Value", trough.rect(), "HP: 8.450 / 10.000", 14, HudUi::TextColor, kCenter);
    text.rect().Stretch();
    text.outlineWidth = 0.8f;
    text.outline = Color::Hex(0x050A16);
  }

  for (const bool isPinned : {false, true}) {
    UiImage& panel = UiKit::Img("Panel", hud, "win_bg", true);
    panel.rect().Put({1, 0}, {1, 0}, {-60, isPinned ? 60.0f : 240.0f}, {300, 160});
    ScreenPin& pin = ScreenPin::Attach(panel.rect(), isPinned ? "pinned" : "free");
    if (isPinned) pin.ToggleLock();
  }

  TooltipUI& tooltip = TooltipUI::AddTo(hud);
  tooltip.showDelay = 0;
  Input::Current().mouse = Input::Current().screenSize * 0.25f;
  tooltip.RequestShow(
      "Yanan Gülle",
      "Hasar: 120\nMenzil: 11,5\nDüşmanın yelkenlerini on saniye boyunca yakar ve gemiyi yavaşlatır.");
}

// Everything that the play screen may say over the sea, at once.
void ShowWarnings(Scene& scene) {
  UiRect& hud = UiCanvas::AddOverScreen(scene, "Hud").rect();
  UiRect::Add(hud, "Sea").Stretch().object().Add<UiImage>().color = Color::Hex(0x1B9AA8);
  MapTitleUI::AddTo(hud).ShowMap("3/1", true);
  // Moved apart: in the game they follow each other.
  const auto moveTo = [](Component& notice, float y) {
    notice.object().Get<UiRect>()->anchoredPosition.y = y;
  };
  HuntMapLeaveButtonUI& leave = HuntMapLeaveButtonUI::AddTo(hud);
  leave.SetVisible(true);
  moveTo(leave, 180);
  TalismanChannelCountdownUI& talisman = TalismanChannelCountdownUI::AddTo(hud);
  talisman.Show(12);
  moveTo(talisman, -80);
  RestartCountdownUI& countdown = RestartCountdownUI::AddTo(hud);
  countdown.Show(60);
  moveTo(countdown, 20);
  RestartWarningUI::AddTo(hud).Show("⚠️ Sunucu 5 dakika sonra yeniden başlıyor!");
  TopPanelUI::AddTo(hud).StartLogoutCountdown();
}

void ShowCover(Scene&) {
  BootCover::Boot(Program::Current());
}
