#include "game/hud/TopBarDrawers.h"

#include <algorithm>
#include <array>

#include "base/Log.h"
#include "base/Numbers.h"
#include "common/localization/HudUi.h"
#include "common/windows/HudElements.h"
#include "common/windows/KitWindow.h"
#include "common/windows/MobileControls.h"
#include "common/windows/NewsDot.h"
#include "common/windows/ScreenOrder.h"
#include "common/windows/TooltipUI.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Scene.h"

namespace {

struct EntryDefinition {
  std::string_view name, turkish, english, icon;
};
struct MenuDefinition {
  std::string_view turkish, english, icon;
  std::array<EntryDefinition, 7> entries;  // the last ones may be empty
  // One with a single entry opens it directly.
  constexpr bool HasDrawer() const { return !entries[1].name.empty(); }
};

constexpr std::array kMenus = {
    MenuDefinition{"Sosyal",
                   "Social",
                   "icon_guild",
                   {{{"GuildButton", "Filo", "Fleet", "icon_guild"},
                     {"GroupButton", "Grup", "Group", "GroupButton"},
                     {"FriendsButton", "Arkadaşlar", "Friends", "icon_user"},
                     {"CaptainProfileButton", "Kaptan Profili", "Captain Profile", "icon_user"},
                     {"DuelButton", "Düello", "Duel", "act_attack"},
                     {"ChatButton", "Sohbet", "Chat", "icon_chat"},
                     {"InviteButton", "Davet", "Invite", "InviteButton"}}}},
    MenuDefinition{"Gemi",
                   "Ship",
                   "icon_shippanel",
                   {{{"ShipPanelButton", "Gemi Paneli", "Ship Panel", "icon_shippanel"},
                     {"MojoButton", "Mojo", "Mojo", "icon_mojo"},
                     {"EquipmentLoadoutButton", "Düzenler", "Setups", "icon_shippanel"},
                     {"WorkshopButton", "Atölye", "Workshop", "icon_shippanel"},
                     {"TitlesButton", "Unvanlar", "Titles", "icon_trophy"}}}},
    MenuDefinition{"Görevler",
                   "Quests",
                   "icon_quest",
                   {{{"HarborButton", "Liman", "Harbor", "icon_map"},
                     {"QuestButton", "Görevler", "Quests", "icon_quest"},
                     {"LogbookButton", "Seyir Defteri", "Logbook", "icon_logbook"},
                     {"TrophyButton", "Kupa Odası", "Trophies", "icon_trophy"},
                     {"WeeklyContractsButton", "Haftalık Kontratlar", "Weekly Contracts", "icon_quest"}}}},
    MenuDefinition{
        "Market", "Market", "icon_market", {{{"MarketButton", "Market", "Market", "icon_market"}}}},
    MenuDefinition{"Etkinlik",
                   "Events",
                   "EventPuzzleButton",
                   {{{"EventPuzzleButton", "Bulmaca", "Puzzle", "EventPuzzleButton"},
                     {"LoginBonusButton", "Giriş Ödülü", "Login Bonus", "LoginBonusButton"},
                     {"WarBoardButton", "Savaş Panosu", "War Board", "WarBoardButton"}}}},
    MenuDefinition{"Sıralama",
                   "Ranking",
                   "icon_ranking",
                   {{{"RankingButton", "Sıralama", "Ranking", "icon_ranking"},
                     {"SeasonLeagueButton", "Sezon Ligi", "Season League", "icon_ranking"}}}},
    MenuDefinition{"Menü",
                   "Menu",
                   "icon_settings",
                   {{{"CaptainGuideButton", "Kaptan Rehberi", "Captain Guide", "icon_quest"},
                     {"SettingsButton", "Ayarlar", "Settings", "icon_settings"},
                     {"AdminButton", "Yönetici", "Admin", "icon_admin"},
                     {"LogoutButton", "Çıkış", "Logout", "icon_logout"}}}},
};

constexpr Vec2 kMenuSize = {126, 34};
constexpr float kButtonGap = 6, kFarGap = 14, kRowTop = 8, kMoneyWidth = 456;
constexpr float kOpenSeconds = 1.0f / 6;
constexpr Color kRest = {1, 1, 1, 1}, kLit = {1.25f, 1.3f, 1.4f, 1};

bool IsInMenus(std::string_view entry) {
  return std::ranges::any_of(kMenus, [entry](const MenuDefinition& menu) {
    return std::ranges::count(menu.entries, entry, &EntryDefinition::name) > 0;
  });
}

float RowHeight() {
  return MobileControls::Enabled() ? 50 : 34;
}
float DrawerWidth() {
  return MobileControls::Enabled() ? 210 : 168;
}

// Each as large as it is, and those that are not seen leave no gap.
void PlaceInARow(UiRect& parent, float side) {
  UiGroup& group = parent.object().Add<UiGroup>();
  group.direction = UiGroup::Direction::Row;
  group.spacing = kButtonGap;
  group.alignment = {side, 0.5f};
  group.setsWidth = group.setsHeight = group.stretchesWidth = group.stretchesHeight = false;
}

void AddIcon(UiRect& parent, std::string_view name, float x, float size) {
  UiImage& icon = HudUi::Img("Icon", parent, "Icons/" + std::string(name), {});
  icon.keepsAspect = true;
  icon.rect().Put({0, 0.5f}, {0, 0.5f}, {x, 0}, {size, size});
}

}  // namespace

// ---- Building

TopBarDrawers& TopBarDrawers::AddTo(UiRect& bar) {
  UiCanvas::PutAbove(bar.object(), ScreenOrder::TopBar);
  auto& drawers = bar.object().Add<TopBarDrawers>();

  UiImage& blocker = HudUi::Img("TopBarDrawerBlocker", *bar.Parent(), "", {0, 0, 0, 0}, false, true);
  blocker.rect().Stretch();
  UiCanvas::PutAbove(blocker.object(), ScreenOrder::OpenMenus - 1);
  blocker.object().Add<UiButton>().onClick.Subscribe(drawers, [&drawers] { drawers.CloseAll(); });
  blocker.object().Add<TakesEscape>().onEscape.Subscribe(drawers, [&drawers] { drawers.CloseAll(); });
  blocker.object().SetActive(false);
  drawers.blocker_ = blocker.object();
  // The signs beside the menus open windows too.
  KitWindow::Opened().Subscribe(drawers, [&drawers] { drawers.CloseAll(); });

  constexpr auto kCount = static_cast<float>(kMenus.size());
  UiRect& row = UiRect::Add(bar, "DrawerButtons");
  row.Put({0.5f, 0.5f}, {0.5f, 0.5f}, {0, 1},
          {kCount * (kMenuSize.x + kButtonGap) - kButtonGap, kMenuSize.y});
  drawers.row_ = row;
  PlaceInARow(row, 0.5f);
  for (int i = 0; i < static_cast<int>(kMenus.size()); ++i) drawers.BuildMenu(row, i);
  UiRect& beside = UiRect::Add(row, "Beside").Put({1, 0.5f}, {0, 0.5f}, {kFarGap, 0}, {});
  beside.object().Add<UiLayoutItem>().isIgnored = true;
  PlaceInARow(beside, 0);
  drawers.beside_ = beside;
  MobileControls::ModeChanged().Subscribe(drawers, [&drawers] { drawers.SizeForHand(); });
  drawers.SizeForHand();
  return drawers;
}

void TopBarDrawers::SizeForHand() const {
  const bool isTouch = MobileControls::Enabled();
  const auto grow = [isTouch](UiButton& button) {
    button.target->pointerMargins =
        isTouch ? std::array{-3.0f, -26.0f, -3.0f, -12.0f} : std::array<float, 4>{};
  };
  for (const Menu& menu : menus_) {
    grow(*menu.button);
    menu.drawer->sizeDelta.x = DrawerWidth();
    for (const Ref<UiButton>& row : menu.rows) {
      row->rect().sizeDelta = {DrawerWidth() - 14, RowHeight() - 2};
      const float icon = isTouch ? 30 : 22;
      row->object().Find("Icon")->Get<UiRect>()->sizeDelta = {icon, icon};
      UiLabel& label = *row->object().Find("Label")->Get<UiLabel>();
      label.style.size = isTouch ? 19 : 15;
      label.rect().Stretch(icon + (isTouch ? 16 : 14), 0, 6, 0);
    }
  }
  for (const auto& sign : beside_->object().children()) grow(*sign->Get<UiButton>());
}

void TopBarDrawers::BuildMenu(UiRect& row, int index) {
  const MenuDefinition& definition = kMenus[static_cast<size_t>(index)];
  UiButton& button = HudUi::Btn("Group_" + std::string(definition.english), row, "Kit/btn",
                                {0.62f, 0.72f, 0.90f, 0.55f}, {*this, [this, index] { Click(index); }});
  button.rect().sizeDelta = kMenuSize;
  AddIcon(button.rect(), definition.icon, 8, 24);
  UiLabel& label =
      HudUi::Txt("Label", button.rect(), HudUi::L(definition.turkish, definition.english), 14, HudUi::Gold);
  label.style.minSize = 10;
  label.rect().Stretch(36, 0, definition.HasDrawer() ? 18 : 6, 0);
  Menu& menu = menus_.emplace_back();
  menu.button = button;
  if (definition.HasDrawer()) {
    UiLabel& caret =
        HudUi::Txt("Caret", button.rect(), "▼", 9, HudUi::SubText, {TextSide::Center, TextHeight::Middle});
    caret.rect().Put({1, 0.5f}, {1, 0.5f}, {-5, 0}, {14, 20});
  }
  NewsDot::AddTo(button.rect(), [this, index] {
    return std::ranges::any_of(menus_[static_cast<size_t>(index)].rows, [](const auto& entry) {
      const auto* news = entry->object().template GetBelow<NewsDot>(Object::Which::All);
      return news && news->IsNeeded();
    });
  });
  BuildDrawer(menu, index);
}

void TopBarDrawers::BuildDrawer(Menu& menu, int index) {
  UiImage& drawer = HudUi::Img("Drawer", menu.button->rect(), "Kit/win_bg", {}, true, true);
  drawer.rect().Put({0.5f, 0}, {0.5f, 1}, {0, -6}, {});
  drawer.object().Add<UiMask>();
  menu.drawer = drawer.rect();
  menu.fade = drawer.object().Add<UiFade>();
  for (const EntryDefinition& entry : kMenus[static_cast<size_t>(index)].entries) {
    if (entry.name.empty()) break;
    UiButton& row =
        HudUi::Btn(std::string(entry.name), drawer.rect(), "", {1, 1, 1, 0}, {*this, [this] { CloseAll(); }});
    row.colors.hovered = {0.55f, 0.75f, 1, 0.18f};
    row.colors.pressed = {0.55f, 0.75f, 1, 0.30f};
    row.rect().Put({0.5f, 1}, {0.5f, 1}, {}, {});
    AddIcon(row.rect(), entry.icon, 6, 0);
    HudUi::Txt("Label", row.rect(), HudUi::L(entry.turkish, entry.english), 0, HudUi::TextColor)
        .style.minSize = 10;
    row.object().SetActive(false);
    menu.rows.emplace_back(row);
  }
  SetOpen(menu, 0);
}

UiButton* TopBarDrawers::Find(std::string_view entry) {
  const auto* drawers = Scene::Current().First<TopBarDrawers>(Object::Which::All);
  if (!drawers) return nullptr;
  for (const Menu& menu : drawers->menus_) {
    for (const Ref<UiButton>& row : menu.rows) {
      if (row->object().name() == entry) return row.Get();
    }
  }
  return nullptr;
}

UiButton* TopBarDrawers::Offer(std::string_view entry, OwnedCall onClick, std::function<bool()> hasNews) {
  if (!IsInMenus(entry)) LogError("[TopBarDrawers] No menu has an entry {}", entry);
  UiButton* row = Find(entry);
  if (!row) return nullptr;
  row->onClick.Subscribe(*onClick.owner, std::move(onClick.call));
  row->object().SetActive(true);
  if (hasNews) NewsDot::AddTo(row->rect(), std::move(hasNews));
  return row;
}

void TopBarDrawers::Explain(std::string_view entry, std::string title, std::string tip) {
  UiButton* row = Find(entry);
  if (!row) return;
  auto& trigger = row->object().Add<ItemTooltipTrigger>();
  trigger.SetContent(std::move(title), std::move(tip));
  trigger.beside = row->rect().Parent();
}

UiButton* TopBarDrawers::AddBeside(std::string name, std::string_view icon, OwnedCall onClick) {
  const auto* drawers = Scene::Current().First<TopBarDrawers>(Object::Which::All);
  if (!drawers) return nullptr;
  UiButton& button = HudUi::Btn(std::move(name), *drawers->beside_, "", {1, 1, 1, 1}, std::move(onClick));
  button.rect().sizeDelta = {kMenuSize.y + 4, kMenuSize.y + 4};
  auto& picture = *button.object().Get<UiImage>();
  picture.sprite = Sprites::Load(icon);
  picture.keepsAspect = true;
  button.colors.hovered = {1, 0.9f, 0.6f, 1};
  button.colors.pressed = {0.8f, 0.8f, 0.8f, 1};
  drawers->SizeForHand();
  return &button;
}

bool TopBarDrawers::Press(std::string_view entry) {
  UiButton* row = Find(entry);
  if (!row || !row->object().IsActiveSelf()) return false;
  row->Press();
  return true;
}

// ---- Opening and closing

void TopBarDrawers::Click(int index) {
  const Menu& menu = menus_[static_cast<size_t>(index)];
  const bool wasOpen = current_ == index;
  CloseAll();
  if (menu.rows.size() == 1) return menu.rows.front()->Press();
  if (wasOpen) return;
  current_ = index;
  blocker_->SetActive(true);
  Sibling<UiCanvas>()->order = ScreenOrder::OpenMenus;
}

void TopBarDrawers::CloseAll() {
  current_ = kNone;
  blocker_->SetActive(false);
  Sibling<UiCanvas>()->order = ScreenOrder::TopBar;
}

void TopBarDrawers::SetOpen(Menu& menu, float open) {
  menu.open = open;
  float rows = 0;
  for (const Ref<UiButton>& row : menu.rows) {
    row->rect().anchoredPosition.y = -kRowTop - RowHeight() * rows;
    rows += row->object().IsActiveSelf();
  }
  const float share = UiKit::EaseOut(open);
  menu.drawer->sizeDelta.y = share * (RowHeight() * rows + 2 * kRowTop);
  menu.fade->alpha = share;
  menu.fade->acceptsInput = menu.fade->blocksPointer = open > 0.95f;
  menu.drawer->object().SetActive(open > 0.001f);
  // One at the edge of the screen stays on it.
  const UiRect& button = menu.button->rect();
  menu.drawer->anchoredPosition.x = 0;
  const float right = button.FromScreen(menu.drawer->ScreenArea().max).x,
              edge = button.FromScreen(Input::Current().screenSize).x - kButtonGap;
  menu.drawer->anchoredPosition.x = std::min(0.0f, edge - right);
}

void TopBarDrawers::PlaceRow() {
  const float room = row_->Parent()->Size().x;
  float needed = row_->sizeDelta.x + kFarGap;
  for (const auto& sign : beside_->object().children())
    if (sign->IsActiveSelf()) needed += sign->Get<UiRect>()->sizeDelta.x + kButtonGap;
  const float scale = std::min(MobileControls::Enabled() ? 1.25f : 1.0f, (room - kMoneyWidth) / needed);
  row_->object().SetLocalScale({scale, scale});
  row_->anchoredPosition.x = std::max(0.0f, kMoneyWidth + (row_->sizeDelta.x * scale - room) / 2);
}

void TopBarDrawers::OnFrame() {
  PlaceRow();
  const float step = Clock::Current().UnscaledStep();
  for (int i = 0; i < static_cast<int>(menus_.size()); ++i) {
    Menu& menu = menus_[static_cast<size_t>(i)];
    const bool isCurrent = i == current_;
    menu.button->object().SetActive(
        std::ranges::any_of(menu.rows, [](const auto& row) { return row->object().IsActiveSelf(); }));
    menu.button->target->color =
        Mix(menu.button->target->color, isCurrent ? kLit : kRest, Clamp01(step * 14));
    const float open = MoveTowards(menu.open, isCurrent ? 1.0f : 0.0f, step / kOpenSeconds);
    if (open > 0 || menu.open > 0) SetOpen(menu, open);
  }
}
