#include "game/hud/LogbookWindowV2.h"

#include <algorithm>
#include <vector>

#include "base/Format.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/windows/KeepWriting.h"
#include "engine/Scene.h"
#include "game/hud/TopBarDrawers.h"

namespace {

using Kind = LogbookWindowV2::Kind;

struct KindLook {
  Kind kind;
  std::string_view turkish, english;
  Color color;
};
constexpr KindLook kLooks[] = {{Kind::All, "Tümü", "All", {}},
                               {Kind::Combat, "Savaş", "Combat", {0.95f, 0.45f, 0.40f, 1}},
                               {Kind::Trade, "Ticaret", "Trade", {1.00f, 0.82f, 0.45f, 1}},
                               {Kind::Reward, "Ödüller", "Rewards", {0.50f, 0.92f, 0.60f, 1}},
                               {Kind::Other, "Diğer", "Other", {0.55f, 0.68f, 0.86f, 1}}};

// Parts of words, in small letters. The first kind that has one in the notice takes it.
struct KindWords {
  Kind kind;
  std::vector<std::string_view> words;
};
const KindWords kWords[] = {
    {Kind::Combat, {"batır",    "battı",   "batık",    "hasar",   "öldür",   "dalga",   "saldır", "sunk",
                    "sank",     "attac",   "damage",   "wave",    "versenk", "schaden", "angeg",  "angreif",
                    "angriff",  "greif",   "beschuss", "welle",   "afund",   "dano",    " onda ", "ondas",
                    "atac",     "ataque",  "affond",   "danni",   "ondat",   "coulé",   "dégâts", "attaqu",
                    "vague",    "hundi",   "daño",     "oleada",  "scufund", "daune",   "valul",  "valuri",
                    "defeated", "besiegt", "derrot",   "sconfit", "vaincu",  "învins"}},
    {Kind::Trade,
     {"depoya", "satın", "bakiye",   "market", "pazar",   "purchase", "bought", "buy ",   "funds",
      "afford", "kauf",  "guthaben", "markt",  "leisten", "compr",    "saldo",  "mercad", "acquist",
      "mercat", "achat", " achet",   "achète", "solde",   "marché",   "cumpăr", "piaț",   "sold ins"}},
    {Kind::Reward, {"ödül",     "bonus",      "kazandı",    "birleşti", "sandık",    "reward",     "earned",
                    " won ",    "won:",       "you got",    "prize",    "belohnung", "gewinn",     "gewonnen",
                    "bekommst", "ersteigert", "truhe",      "ganho",    "venceu",    "recompensa", "prêmio",
                    "baú",      "ricompensa", "premio",     " premi ",  "premii",    "premiu",     "vinto",
                    "ottenuto", "forziere",   "récompense", "gagn",     "gains",     "coffre",     "ganad",
                    "ganaste",  "ganó",       "cofre",      "câștig",   "recompens", "cufăr"}}};

}  // namespace

LogbookWindowV2& LogbookWindowV2::AddTo(Scene& scene) {
  Object& object = scene.Add("Logbook");
  auto& logbook = object.Add<LogbookPanelUI>();
  auto& window = object.Add<LogbookWindowV2>();
  logbook.changed.Subscribe(window, [&window] { window.isDirty_ = true; });
  TopBarDrawers::Offer("LogbookButton", {window, [&window] { window.Toggle(); }});
  return window;
}

Kind LogbookWindowV2::Classify(std::string_view message) {
  const std::string text = ToLower(message);
  if (text.find("\n-") != text.npos) return Kind::Trade;  // "\n-500 gold", whatever it was paid for
  for (const KindWords& each : kWords) {
    if (std::ranges::any_of(each.words,
                            [&](std::string_view word) { return text.find(word) != std::string::npos; }))
      return each.kind;
  }
  return text.find('+') == text.npos ? Kind::Other : Kind::Reward;  // "+500 gold"
}

// ---- Layout

void LogbookWindowV2::BuildContent(UiRect& body) {
  constexpr float kLeft = 190;
  UiRect& column = Panel("Filters", body).rect();
  Box(column, 0, 0, kLeft - 10, 0);
  BuildFilters(column);

  UiTextField& search = UiTextField::Add(body, "Search");
  UiKit::StyleInput(&search);
  Box(search.rect(), kLeft, 0, 0, 34);
  search.placeholder->text = HudUi::L("Kayıtlarda ara...", "Search entries...");
  search.onChange.Subscribe(*this, [this](const std::string&) { ShowOthers(); });
  KeepWriting(search);
  search_ = search;

  UiRect& well = Panel("List", body).rect();
  Box(well, kLeft, 42, 0, -30);
  UiScroll& scroll = UiKit::Scroll("Entries", well);
  scroll.rect().Stretch(6, 6, 4, 6);
  list_ = scroll.content;
  Vertical(*list_, 2);

  UiLabel& footer = Label("Footer", body, "", 12, UiKit::Sub, {TextSide::Right, TextHeight::Middle});
  footer.rect().anchorMin = {0, 0};
  footer.rect().anchorMax = {1, 0};
  footer.rect().SetOffsets({kLeft, 0}, {-4, 24});
  footer_ = footer;
}

void LogbookWindowV2::BuildFilters(UiRect& column) {
  Section(column, "Filtre", "Filter", 12, 8, 160);
  float down = 34;
  for (const auto& [kind, turkish, english, color] : kLooks) {
    UiButton& tab = UiKit::Tab("Filter" + std::string(english), column, HudUi::L(turkish, english),
                               {*this,
                                [this, kind = kind] {
                                  filter_ = kind;
                                  ShowOthers();
                                }},
                               14);
    Box(tab.rect(), 6, down, -6, 34);
    down += 38;
    filters_[kind] = {tab, UiKit::Counter(tab), color};
  }
}

// ---- What it shows

void LogbookWindowV2::Tick() {
  if (isDirty_) Rebuild();
}

void LogbookWindowV2::ShowOthers() {
  StartAtTop(*list_);
  Rebuild();
}

void LogbookWindowV2::Rebuild() {
  isDirty_ = false;
  Clear(*list_);
  auto& logbook = *Sibling<LogbookPanelUI>();
  const std::string_view wanted = Trim(search_->text());
  std::map<Kind, int> counts;
  int shown = 0;
  std::optional<UtcTime> lastDay;
  for (const LogbookPanelUI::LogEntry& entry : logbook.GetEntriesNewestFirst()) {
    if (!ContainsIgnoreCase(entry.message, wanted)) continue;
    const Kind kind = Classify(entry.message);
    ++counts[Kind::All];
    ++counts[kind];
    if (filter_ != Kind::All && filter_ != kind) continue;
    const UtcTime day = std::chrono::floor<std::chrono::days>(entry.time);
    if (day != lastDay) AddDay(day);
    lastDay = day;
    AddEntry(entry, kind);
    ++shown;
  }
  if (shown == 0) {
    Label("Nothing", Block(*list_, 60), HudUi::L("Kayıt yok.", "No entries."), 14, UiKit::Sub,
          {TextSide::Center, TextHeight::Middle})
        .rect()
        .Stretch();
  }
  for (const auto& [kind, filter] : filters_) {
    UiKit::Choose(filter.tab.Get(), kind == filter_);
    filter.count->text = std::to_string(counts[kind]);
  }
  footer_->text = Format(HudUi::L("{0} kayıt gösteriliyor · en fazla {1} kayıt saklanır",
                                  "Showing {0} entries · up to {1} kept"),
                         shown, logbook.maxPersistedEntries);
}

void LogbookWindowV2::AddDay(UtcTime day) {
  const UtcTime today = std::chrono::floor<std::chrono::days>(LogbookPanelUI::LocalNow());
  const std::string name = day == today                          ? HudUi::L("Bugün", "Today")
                           : day == today - std::chrono::days(1) ? HudUi::L("Dün", "Yesterday")
                                                                 : FormatTime(day, "dd.MM.yyyy");
  Heading(*list_, name);
}

void LogbookWindowV2::AddEntry(const LogbookPanelUI::LogEntry& entry, Kind kind) {
  constexpr float kLeft = 92, kWidth = 518;
  UiRect& row = Row(*list_, 30, "tab");
  UiImage& mark = UiKit::Img("Kind", row);
  mark.color = filters_.at(kind).color;
  mark.rect().anchorMin = {0, 0};
  mark.rect().anchorMax = {0, 1};
  mark.rect().SetOffsets({1, 1}, {4, -1});
  Box(Label("Time", row, FormatTime(entry.time, "HH:mm:ss"), 13, UiKit::Sub).rect(), 12, 0, 74, 30);
  UiLabel& message = Label("Message", row, entry.message, 14, UiKit::Text);
  message.style.readsTags = false;
  message.style.wraps = true;
  message.style.overflow = TextOverflow::Shown;
  message.rect().Stretch(kLeft, 0, 10, 0);
  row.object().Get<UiLayoutItem>()->preferred.y = std::max(30.0f, message.PreferredHeight(kWidth) + 10);
}
