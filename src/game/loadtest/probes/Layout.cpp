// Measures the play screen on whatever screen the bot has: which panels leave it or lie over each other,
// which buttons the pointer does not reach, whether the names of columns and rows stand on their lines; then
// the same for every window. It judges nothing: a fault is a row whose key ends in capitals.
#include <set>

#include "base/Numbers.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/maps/OwnShip.h"
#include "common/windows/KitWindow.h"
#include "engine/CommandLine.h"
#include "engine/Input.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/hud/SeaMapCoordinateOverlay.h"
#include "game/hud/TopBarDrawers.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/sea/ScreenFrameManager.h"
#include "render/Camera.h"
#include "ui/UiControl.h"
#include "ui/UiLabel.h"

namespace {

using Bot = LoadTestMode::Bot;

constexpr float kBeyond = 4;  // pixels that may lie beside the screen
constexpr std::string_view kCoordinates = "SeaMapCoordinateOverlay";

std::string Text(const Rect& area) {
  return fmt::format("({:.0f}; {:.0f})-({:.0f}; {:.0f})", area.min.x, area.min.y, area.max.x, area.max.y);
}

// How far it lies beside the screen, both sides together.
Vec2 Overshoot(const Rect& area) {
  const Vec2 screen = Input::Current().screenSize;
  const auto beyond = [](float low, float high, float most) {
    return std::max(0.0f, -low) + std::max(0.0f, high - most);
  };
  return {beyond(area.min.x, area.max.x, screen.x), beyond(area.min.y, area.max.y, screen.y)};
}
bool IsOffScreen(Vec2 overshoot) {
  return overshoot.x > kBeyond || overshoot.y > kBeyond;
}

bool IsOnScreenCanvas(const Object& element) {
  const auto* canvas = element.GetUpwards<UiCanvas>();
  return canvas && canvas->Root().kind == UiCanvas::Kind::OverScreen;
}

// All that is painted over the sea at this moment.
class Painted {
 public:
  Painted() {
    Interface::Current().VisitGraphics([this](const UiGraphic& graphic, const UiSurroundings& at) {
      constexpr float kLeastAlpha = 0.02f;
      if (graphic.color.a * at.alpha <= kLeastAlpha || !IsOnScreenCanvas(graphic.object())) return;
      Rect area = at.toPixels.Around(Rect::FromSize(-(at.pivot * at.size), at.size));
      if (at.clip) area = area.Intersection(*at.clip);
      if (area.Width() >= 1 && area.Height() >= 1) graphics_.emplace_back(&graphic.object(), area);
    });
  }

  std::optional<Rect> BoundsOf(const Object& object) const {
    std::optional<Rect> bounds;
    for (const auto& [graphic, area] : graphics_) {
      if (graphic != &object && !graphic->IsBelow(object)) continue;
      bounds = bounds ? Rect{{std::min(bounds->min.x, area.min.x), std::min(bounds->min.y, area.min.y)},
                             {std::max(bounds->max.x, area.max.x), std::max(bounds->max.y, area.max.y)}}
                      : area;
    }
    return bounds;
  }

  // The panels of the screen that have something to see.
  std::set<Object*> Panels() const {
    std::set<Object*> panels;
    for (const auto& [graphic, area] : graphics_) {
      const Object& screen = graphic->GetUpwards<UiCanvas>()->Root().object();
      Object* top = graphic;
      while (top->parent() && top->parent() != &screen) top = top->parent();
      if (top->name() != kCoordinates) panels.insert(top);
    }
    return panels;
  }

 private:
  std::vector<std::pair<Object*, Rect>> graphics_;
};

// ---- Panels

struct Group {
  std::string path;
  Rect area;
};

// What fills most of the screen, or only holds others together, counts by its parts.
void Collect(const Painted& painted, const Object& object, int depth, std::vector<Group>& groups) {
  constexpr int kDeepest = 3;
  constexpr float kMostOfTheScreen = 0.6f;
  if (!object.IsActive() || object.name() == kCoordinates) return;
  const auto bounds = painted.BoundsOf(object);
  if (!bounds) return;
  const Vec2 screen = Input::Current().screenSize;
  const bool isLarge = bounds->Width() * bounds->Height() >= kMostOfTheScreen * screen.x * screen.y;
  const bool isOnlyARow = depth == 1 && !object.Get<UiGraphic>();
  if (depth > kDeepest || (!isLarge && !isOnlyARow)) return groups.push_back({object.PathInTree(), *bounds});
  for (const auto& child : object.children()) Collect(painted, *child, depth + 1, groups);
}

// Of the smaller one, in percent. 0 where they only touch, or one is a part of the other.
float OverlapOf(const Group& a, const Group& b) {
  const Rect both = a.area.Intersection(b.area);
  const auto size = [](const Rect& area) { return std::max(1.0f, area.Width() * area.Height()); };
  const float share = both.Width() > 2 && both.Height() > 2
                          ? both.Width() * both.Height() / std::min(size(a.area), size(b.area))
                          : 0;
  const bool isPart = a.path.starts_with(b.path + '/') || b.path.starts_with(a.path + '/');
  return share < 0.05f || isPart ? 0 : share * 100;
}

void MeasurePanels(Bot& bot, const std::string& tag) {
  const Painted painted;
  std::vector<Group> groups;
  for (const UiCanvas* canvas : Scene::Current().All<UiCanvas>()) {
    if (!canvas->IsRoot() || canvas->kind != UiCanvas::Kind::OverScreen || !canvas->IsEnabled()) continue;
    for (const auto& child : canvas->object().children()) Collect(painted, *child, 1, groups);
  }
  int offScreen = 0, overlaps = 0;
  for (size_t i = 0; i < groups.size(); ++i) {
    const auto& [path, area] = groups[i];
    bot.Row(tag + "_group", "{} {}", path, Text(area));
    if (const Vec2 out = Overshoot(area); IsOffScreen(out)) {
      ++offScreen;
      bot.Row(tag + "_OFFSCREEN", "{} {} out x={:.0f} y={:.0f}", path, Text(area), out.x, out.y);
    }
    for (size_t j = i + 1; j < groups.size(); ++j) {
      const float percent = OverlapOf(groups[i], groups[j]);
      if (percent <= 0) continue;
      ++overlaps;
      bot.Row(tag + "_OVERLAP", "{} x {} {:.0f}%", path, groups[j].path, percent);
    }
  }
  bot.Row(tag + "_summary", "groups={} offscreen={} overlaps={}", groups.size(), offScreen, overlaps);
}

// ---- Buttons

// Whether a click on the middle of each control reaches it. Null: of the whole screen.
void TryClicks(Bot& bot, const std::string& tag, const Object* scope) {
  int hit = 0, missed = 0;
  const Rect screen = {{}, Input::Current().screenSize};
  for (const UiControl* control : Scene::Current().All<UiControl>()) {
    const Object& element = control->object();
    if ((scope && &element != scope && !element.IsBelow(*scope)) || !control->AcceptsInput() ||
        !IsOnScreenCanvas(element) || (control->target && control->target->color.a <= 0.02f))
      continue;
    const Rect area = control->rect().ScreenArea();
    const Vec2 middle = area.Center();
    // What was scrolled away is reached by scrolling.
    const auto* mask = element.GetUpwards<UiMask>();
    const bool isScrolledAway = mask && !mask->object().Get<UiRect>()->ScreenArea().Contains(middle);
    if (area.Width() < 4 || area.Height() < 4 || isScrolledAway) continue;
    if (!screen.Contains(middle)) {
      ++missed;
      bot.Row(tag + "_CLICK_OFFSCREEN", "{} {}", element.PathInTree(), Text(area));
      continue;
    }
    const auto hits = Interface::Current().HitsAt(middle);
    if (!hits.empty() && (hits[0] == &element || hits[0]->IsBelow(element))) {
      ++hit;
      continue;
    }
    ++missed;
    bot.Row(tag + "_CLICK_MISS", "{} at {:.0f};{:.0f} -> {}", element.PathInTree(), middle.x, middle.y,
            hits.empty() ? "nothing" : hits[0]->PathInTree());
  }
  bot.Row(tag + "_clicks", "ok={} miss={}", hit, missed);
}

// ---- The names of the sea's columns and rows

void MeasureCoordinates(Bot& bot, const std::string& tag) {
  const auto* overlay = Scene::Current().First<SeaMapCoordinateOverlay>();
  const Camera* camera = Camera::Main();
  const OnlineSeaMap* sea = OnlineSeaMap::Instance();
  if (!overlay || !camera || !sea) return bot.Row(tag + "_coords", "overlay/map/camera missing");
  const Rect view = camera->PixelView();
  std::vector<Rect> names[2];
  const auto measure = [&](int strip, const char* key, const auto& lineOf) {
    int inside = 0, outside = 0;
    float worst = 0;
    for (const UiLabel* label :
         overlay->object().Find(strip == 0 ? "Columns" : "Rows")->GetAllBelow<UiLabel>()) {
      const Rect area = label->rect().ScreenArea();
      const Vec2 middle = area.Center(), line = camera->ToScreen(lineOf(label->text));
      worst = std::max(worst, std::abs(strip == 0 ? middle.x - line.x : middle.y - line.y));
      ++(view.Contains(middle) ? inside : outside);
      names[strip].push_back(area);
    }
    bot.Row(tag + key, "labels on screen={} worst error px={:.0f} inside={} OUTSIDE={}", names[strip].size(),
            worst, inside, outside);
  };
  measure(0, "_coords_top", [&](const std::string& name) {
    return Vec2{sea->GetWorldXForColumn(ParseInt(name).value_or(0)), camera->SeenGround().max.y};
  });
  measure(1, "_coords_left", [&](const std::string& name) {
    return Vec2{camera->SeenGround().min.x, sea->GetWorldYForRowIndex(OnlineSeaMap::RowToIndex(name))};
  });
  int crossings = 0;
  for (const Rect& column : names[0])
    crossings += static_cast<int>(
        std::ranges::count_if(names[1], [&column](const Rect& row) { return column.Overlaps(row); }));
  bot.Row(tag + "_corner", "top/left labels drawn on top of each other={}", crossings);
}

// ---- The parts

void DescribeScreen(Bot& bot) {
  const Vec2 screen = Input::Current().screenSize;
  bot.Row("uw_screen", "{:.0f}x{:.0f} aspect={:.3f}", screen.x, screen.y, screen.x / screen.y);
  for (const UiCanvas* canvas : Scene::Current().All<UiCanvas>(Object::Which::All)) {
    if (!canvas->IsRoot() || canvas->kind != UiCanvas::Kind::OverScreen) continue;
    const Vec2 size = canvas->rect().Size();
    bot.Row("uw_canvas", "{} active={} scale={:.3f} size={:.0f}x{:.0f}", canvas->object().PathInTree(),
            canvas->object().IsActive() && canvas->IsEnabled(), canvas->ScaleFactor(), size.x, size.y);
  }
  const Camera& camera = *Camera::Main();
  const Vec2 ship = OfOwnShip<MapLocationOnline>()->object().position().Flat(), seen = camera.ToScreen(ship);
  bot.Row("uw_camera", "rect={}-{} ortho={:.2f} ship on screen={:.0f};{:.0f} click->world error={:.3f}",
          camera.view.min, camera.view.max, camera.size, seen.x, seen.y,
          Distance(ship, camera.ToGround(seen)));
}

Routine TryFrames(Bot& bot) {
  const int before = ScreenFrameManager::Chosen();
  const auto options = ScreenFrameManager::Options();
  for (int frame = 0; frame < std::ssize(options); ++frame) {
    ScreenFrameManager::ApplyFrame(frame);
    co_await RealSeconds{1};
    MeasureCoordinates(bot, fmt::format("uw_frame{}", frame));
    co_await bot.Shot(fmt::format("uw_frame{}_{}.png", frame, options[static_cast<size_t>(frame)].Size()));
  }
  ScreenFrameManager::ApplyFrame(before);
  co_await RealSeconds{0.5};
}

struct Entry {
  const char *name, *button;
};
constexpr Entry kWindows[] = {{"settings", "SettingsButton"},
                              {"market", "MarketButton"},
                              {"logbook", "LogbookButton"},
                              {"ship", "ShipPanelButton"},
                              {"ranking", "RankingButton"},
                              {"guild", "GuildButton"},
                              {"mojo", "MojoButton"},
                              {"quest", "QuestButton"},
                              {"trophy", "TrophyButton"},
                              {"castle", "CastleButton"},
                              {"items", "ItemPanelButton"},
                              {"invite", "InviteButton"},
                              {"loginbonus", "LoginBonusButton"},
                              {"workshop", "WorkshopButton"},
                              {"season", "SeasonLeagueButton"},
                              {"profile", "CaptainProfileButton"},
                              {"group", "GroupButton"},
                              {"friends", "FriendsButton"},
                              {"duel", "DuelButton"},
                              {"setups", "EquipmentLoadoutButton"},
                              {"titles", "TitlesButton"},
                              {"harbor", "HarborButton"},
                              {"contracts", "WeeklyContractsButton"},
                              {"warboard", "WarBoardButton"},
                              {"guide", "CaptainGuideButton"}};

bool Press(const char* name) {
  if (TopBarDrawers::Press(name)) return true;
  const Object* button = Seen::Find(name);
  if (button) button->Get<UiButton>()->Press();
  return button != nullptr;
}

Routine TryWindow(Bot& bot, Entry entry, int& pictures) {
  const std::string tag = fmt::format("uw_{}", entry.name);
  const std::set<Object*> before = Painted().Panels();
  if (!Press(entry.button)) {
    bot.Row(tag + "_missing", "{}", true);
    co_return;
  }
  co_await RealSeconds{1.2};
  const Painted painted;
  std::vector<Ref<Object>> opened;
  for (Object* panel : painted.Panels()) {
    if (!before.contains(panel)) opened.emplace_back(*panel);
  }
  if (opened.empty()) {
    bot.Row(tag + "_opened", "nothing new visible");
    co_return;
  }
  for (const auto& panel : opened) {
    const Rect area = *painted.BoundsOf(*panel);
    const Vec2 out = Overshoot(area);
    bot.Row(tag + "_panel", "{} {}{}", panel->PathInTree(), Text(area),
            IsOffScreen(out) ? fmt::format(" OFFSCREEN x={:.0f} y={:.0f}", out.x, out.y) : "");
  }
  for (const auto& panel : opened) TryClicks(bot, tag, panel.Get());
  co_await bot.Shot(fmt::format("uw_{}_{}.png", ++pictures, entry.name));
  for (KitWindow* window : Scene::Current().All<KitWindow>()) window->Close();
  if (std::ranges::any_of(opened, [](const auto& panel) { return panel && panel->IsActive(); }))
    Press(entry.button);
  co_await RealSeconds{0.9};
}

}  // namespace

Routine ProbeLayout(Bot& bot) {
  co_await RealSeconds{12};  // by then all has come that opens by itself
  CloseWelcome();
  co_await RealSeconds{1};
  DescribeScreen(bot);
  MeasureCoordinates(bot, "uw_hud");
  MeasurePanels(bot, "uw_hud");
  TryClicks(bot, "uw_hud", nullptr);
  co_await bot.Shot("uw_0_hud.png");
  co_await TryFrames(bot);
  int pictures = 0;
  if (!Program::Current().commandLine.Has("-uwframesonly")) {
    for (const Entry& entry : kWindows) co_await TryWindow(bot, entry, pictures);
  }
  bot.Row("uw_done", "{}", true);
}
