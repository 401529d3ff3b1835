#include "game/economy/view/MojoWindowV2.h"

#include <algorithm>
#include <array>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/BonusMapDatabase.h"
#include "common/content/Catalogue.h"
#include "common/content/MojoRewardDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/ItemNameLocalizer.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "common/windows/LogbookPanelUI.h"
#include "common/windows/MobileControls.h"
#include "common/windows/RestsUntilAnswered.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/TooltipUI.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/economy/MojoDataOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/hud/TopBarDrawers.h"
#include "game/npc/PlayerBonusMapOnline.h"

namespace {

constexpr std::array kDraws = {1, 5, 25, 100};
constexpr double kSecondsToConfirm = 6;

std::string NameOf(const MojoRewardEntry& row) {
  if (row.displayNameOverride.empty()) {
    switch (row.rewardType) {
      case MojoRewardType::Gold:
        return HudUi::L("Altın", "Gold");
      case MojoRewardType::Pearl:
        return HudUi::L("İnci", "Pearl");
      case MojoRewardType::MojoDeck:
        return HudUi::L("Mojo Güvertesi (7 gün)", "Mojo Deck (7 days)");
      default:
        break;
    }
  }
  return ItemNameLocalizer::LocalizeName(MojoDataOnline::NameOf(row));
}

// Pictures of goods are named by their ids.
std::string IconOf(const MojoRewardEntry& row) {
  if (!row.iconOverride.empty()) return row.iconOverride;
  switch (row.rewardType) {
    case MojoRewardType::Gold:
      return "Icons/gold";
    case MojoRewardType::Pearl:
      return "Icons/pearl";
    case MojoRewardType::MojoDeck:
      return "Icons/mojo_deck";
    default:
      return "Icons/" + row.GoodsId();
  }
}

std::string AmountOf(const MojoRewardEntry& row) {
  const bool isMoney = row.rewardType == MojoRewardType::Gold || row.rewardType == MojoRewardType::Pearl;
  const int64_t least = isMoney ? row.minAmount : row.minCount, most = isMoney ? row.maxAmount : row.maxCount;
  if (row.rewardType == MojoRewardType::MojoDeck) return "";
  return " x" + Grouped(least) + (least == most ? "" : "-" + Grouped(most));
}

size_t GroupOf(const MojoRewardEntry& row) {
  switch (row.rewardType) {
    case MojoRewardType::Ammo:
      return 0;
    case MojoRewardType::Harpoon:
      return 1;
    case MojoRewardType::Item:
      return ContentOf<BonusMapDatabase>().IndexOfPieceItem(row.itemAsset) < 0 ? 1 : 2;
    default:
      return 3;
  }
}

}  // namespace

// ---- Amounts

std::optional<PrizeCount> PrizeCount::Read(std::string_view text) {
  text = Trim(text);
  PrizeCount count;
  if (text.starts_with('x')) {
    count.before = "x";
    text.remove_prefix(1);
  }
  const size_t end = std::min(text.find(' '), text.size());
  std::string digits(text.substr(0, end));
  std::erase_if(digits, [](char each) { return each == '.' || each == ','; });
  const auto value = ParseInt64(digits);
  if (!value) return std::nullopt;
  count.value = *value;
  count.after = text.substr(end);
  return count;
}

std::string PrizeCount::Text() const {
  return before + Grouped(value) + after;
}

void MojoWindowV2::Collect(std::vector<Prize>& earned, std::string_view line) {
  if (line.empty()) return;
  const size_t bar = std::min(line.find('|'), line.size());
  const std::string_view sent = line.substr(0, bar);
  Prize prize = {.name = ItemNameLocalizer::LocalizeName(sent),
                 .icon = {},
                 .amount = std::string(line.substr(std::min(bar + 1, line.size()))),
                 .count = {}};
  const auto& rows = ContentOf<MojoRewardDefinition>().rewards;
  const auto row = std::ranges::find_if(
      rows, [sent](const MojoRewardEntry& each) { return MojoDataOnline::NameOf(each) == sent; });
  if (row != rows.end()) {
    prize.name = NameOf(*row);
    prize.icon = IconOf(*row);
    if (row->rewardType == MojoRewardType::MojoDeck)
      prize.amount = LocalizationManager::L("MOJO_REWARD_MOJODECK_DURATION", prize.amount);
  }
  prize.count = PrizeCount::Read(prize.amount);
  const auto before = std::ranges::find_if(earned, [&prize](const Prize& each) {
    return each.name == prize.name && each.count && prize.count && each.count->IsLike(*prize.count);
  });
  if (before == earned.end()) return earned.push_back(std::move(prize));
  before->count->value = SaturatingAdd(before->count->value, prize.count->value);
  before->amount = before->count->Text();
}

// ---- Costs and odds

std::string MojoWindowV2::CostText(int32_t mojo, int32_t draws) {
  if (mojo >= draws)
    return Format(HudUi::L("{0} Mojo kullanılır · inci harcanmaz", "Uses {0} Mojo · no pearls"), draws);
  return "<color=#FF9A6A>" +
         Format(HudUi::L("Yetersiz Mojo → maliyet: {0} İnci", "Not enough Mojo → cost: {0} Pearl"),
                Grouped(draws * MojoDataOnline::PearlCostPerUse)) +
         "</color>";
}

std::vector<int32_t> MojoWindowV2::PercentsOf(const std::vector<int64_t>& weights) {
  int64_t total = 0;
  for (const int64_t weight : weights) total += weight;
  std::vector<int32_t> percents(weights.size());
  if (total < 1) return percents;
  std::vector<size_t> byRemainder;
  int32_t missing = 100;
  for (size_t i = 0; i < weights.size(); ++i) {
    percents[i] = static_cast<int32_t>(100 * weights[i] / total);
    missing -= percents[i];
    byRemainder.push_back(i);
  }
  std::ranges::stable_sort(byRemainder, std::greater(), [&](size_t i) { return 100 * weights[i] % total; });
  for (int32_t i = 0; i < missing; ++i) ++percents[byRemainder[i]];
  return percents;
}

std::string MojoWindowV2::Odds() {
  std::vector<int64_t> weights(4);
  std::vector<std::string> others;
  for (const MojoRewardEntry& row : ContentOf<MojoRewardDefinition>().rewards) {
    const size_t group = GroupOf(row);
    weights[group] += std::max(0, row.weight);
    const std::string name = group == 3 ? NameOf(row) : std::string();
    if (!name.empty() && std::ranges::find(others, name) == others.end()) others.push_back(name);
  }
  const std::vector<int32_t> percents = PercentsOf(weights);
  const std::string names[] = {
      HudUi::L("Elit Cephane ", "Elite Ammo "), HudUi::L("Aksiyon İtemleri ", "Action Items "),
      HudUi::L("Harita Parçaları ", "Map Pieces "), HudUi::L("Diğerleri ", "Others ")};
  std::string text;
  constexpr std::string_view kSquares[] = {"#FF6A5A", "#5AB4FF", "#E8C070", "#BBBBBB"};
  for (size_t i = 0; i < weights.size(); ++i)
    text += Format("<color={0}>■</color> ", kSquares[i]) + names[i] + "<color=#FFD27A>" +
            HudUi::Percent(std::to_string(percents[i])) + "</color>\n";
  std::string list;
  for (const std::string& name : others) list += (list.empty() ? "" : ", ") + name;
  if (!list.empty()) text += "<size=85%><color=#8FA3BF>(" + list + ")</color></size>\n";
  return text + "<size=85%><color=#8FA3BF>" +
         (MobileControls::Enabled() ? HudUi::L("Ayrıntı için basılı tut", "Hold for details")
                                    : HudUi::L("Ayrıntı için üstüne gel", "Hover for details")) +
         "</color></size>";
}

std::string MojoWindowV2::OddsOfEach() {
  const auto& rows = ContentOf<MojoRewardDefinition>().rewards;
  int64_t total = 0;
  for (const MojoRewardEntry& row : rows) total += std::max(0, row.weight);
  std::string text;
  for (const MojoRewardEntry& row : rows) {
    if (row.weight < 1) continue;
    const double percent = 100.0 * row.weight / static_cast<double>(total);
    text += (text.empty() ? "" : "\n") + HudUi::Percent(Decimal(percent, percent < 1 ? "0.##" : "0.#")) +
            "  " + NameOf(row) + AmountOf(row);
  }
  return text;
}

// ---- Structure

MojoWindowV2& MojoWindowV2::AddTo(Scene& scene) {
  auto& window = scene.Add("MojoWindowV2").Add<MojoWindowV2>();
  TopBarDrawers::Offer("MojoButton", {window, [&window] { window.Toggle(); }});
  MojoDataOnline::RewardsWon().Subscribe(window, [&window](const std::vector<std::string>& lines) {
    std::vector<Prize> drawn;
    for (const std::string& line : lines) {
      Collect(window.earned_, line);
      Collect(drawn, line);
    }
    window.ShowEarned();
    std::string text = HudUi::L("Aruba Kazanı", "Aruba Cauldron") + HudUi::Colon();
    for (const Prize& prize : drawn) text += "\n  + " + prize.name + " " + prize.amount;
    LogbookPanelUI::Write(text);
  });
  return window;
}

void MojoWindowV2::BuildContent(UiRect& body) {
  UiRect& cauldron = Panel("Cauldron", body, "card").rect();
  Box(cauldron, 0, 0, 310, 0);
  BuildCauldron(cauldron);
  UiRect& earned = Panel("Earned", body).rect();
  Box(earned, 318, 0, 400, 0);
  BuildEarned(earned);
  UiRect& maps = Panel("BonusMaps", body, "card").rect();
  Box(maps, 726, 0, 0, 0);
  BuildMaps(maps);
}

void MojoWindowV2::BuildCauldron(UiRect& card) {
  Section(card, "Aruba Kazanı", "Aruba Cauldron", 16, 10, -16);
  UiRect& emblem = Panel("Emblem", card).rect();
  Box(emblem, 16, 36, -16, 200);
  UiImage& art = HudUi::Img("Art", emblem, "Icons/mojo_art", {});
  art.keepsAspect = true;
  art.rect().Stretch(20, 10, 20, 10);
  const auto money = [&](const char* name, const char* icon, float down) {
    UiImage& picture = HudUi::Img("Icon", card, "", {});
    picture.sprite = Sprites::Load(icon);
    picture.keepsAspect = true;
    Box(picture.rect(), 16, down, 28, 28);
    UiLabel& label = Label(name, card, "", 17, UiKit::Text);
    Box(label.rect(), 52, down, -16, 28);
    return Ref<UiLabel>(label);
  };
  mojo_ = money("Mojo", "Icons/mojo", 248);
  pearl_ = money("Pearl", "Icons/pearl", 282);
  Section(card, "Adet", "Amount", 16, 326, -16);
  counts_.clear();
  for (size_t i = 0; i < kDraws.size(); ++i) {
    UiButton& count = UiKit::Tab("Count", card, "x" + std::to_string(kDraws[i]),
                                 {*this, [this, i] { SetDraws(kDraws[i]); }}, 16);
    Box(count.rect(), 16 + 71 * static_cast<float>(i), 350, 65, 42);
    counts_.push_back(count);
  }
  UiLabel& cost = Label("Cost", card, "", 15, UiKit::Sub, kCentred);
  cost.style.wraps = true;
  Box(cost.rect(), 16, 402, -16, 56);
  cost_ = cost;
  UiButton& use = UiKit::Btn("Use", card, HudUi::L("Kazanı Kullan", "Use Cauldron"), UiKit::Variant::Success,
                             {*this, [this] { Use(); }}, 18);
  use.rect().anchorMin = {0, 0};
  use.rect().anchorMax = {1, 0};
  use.rect().SetOffsets({16, 16}, {-16, 68});
  RestsUntilAnswered::On(use);
  useLabel_ = *use.object().GetBelow<UiLabel>(Object::Which::All);
}

void MojoWindowV2::BuildEarned(UiRect& well) {
  Section(well, "Kazanılanlar", "Earned", 14, 10, 250);
  UiButton& clear = UiKit::Btn("Clear", well, HudUi::L("Temizle", "Clear"), UiKit::Variant::Normal,
                               {*this,
                                [this] {
                                  earned_.clear();
                                  ShowEarned();
                                }},
                               14);
  clear.rect().Put({1, 1}, {1, 1}, {-8, -4}, {104, 34});
  UiScroll& scroll = UiKit::Scroll("Prizes", well);
  scroll.rect().Stretch(8, 8, 6, 42);
  Cells(*scroll.content, 4, {86, 112}, 6);
  grid_ = scroll.content;
  UiLabel& nothing = Label(
      "Nothing", well,
      HudUi::L("Kazanı kullan, çıkan ödüller burada toplanır.", "Use the cauldron — rewards pile up here."),
      15, UiKit::Sub, kCentred);
  nothing.style.wraps = true;
  nothing.rect().Stretch(40, 20, 40, 20);
  nothingYet_ = nothing;
  ShowEarned();
}

void MojoWindowV2::BuildMaps(UiRect& card) {
  Section(card, "Bonus Haritalar", "Bonus Maps", 16, 10, -16);
  maps_.clear();
  float down = 36;
  const int32_t count = std::min(ContentOf<BonusMapDatabase>().Count(), PlayerBonusMapOnline::MaxMaps);
  for (int32_t map = 0; map < count; ++map, down += 122) maps_.push_back(BuildMap(card, map, down));
  Section(card, "Kazandan çıkma şansı", "Cauldron odds", 16, down + 8, -16);
  UiLabel& odds = Label("Odds", card, Odds(), 15, UiKit::Text, {TextSide::Left, TextHeight::Top});
  odds.style.wraps = true;
  odds.style.minSize = 11;
  Box(odds.rect(), 16, down + 34, -16, -10);
  odds.isPointerTarget = true;
  odds.object().Add<ItemTooltipTrigger>().SetContent(
      HudUi::L("Kazandan çıkma şansı (ödül başına)", "Cauldron odds (per reward)"), OddsOfEach());
}

MojoWindowV2::MapRow MojoWindowV2::BuildMap(UiRect& card, int32_t map, float down) {
  const BonusMapDatabase::MapDef& definition = *ContentOf<BonusMapDatabase>().Get(map);
  UiImage& row = Panel("Map", card);
  Box(row.rect(), 16, down, -16, 114);
  row.isPointerTarget = true;
  row.object().Add<ItemTooltipTrigger>().SetContent(PlayerBonusMapOnline::MapName(map),
                                                    PlayerBonusMapOnline::HelpText(map));
  UiImage& icon = UiKit::Img("Icon", row.rect());
  icon.sprite = Sprites::Load(definition.mapIcon);
  icon.keepsAspect = true;
  Box(icon.rect(), 10, 16, 70, 70);
  Box(Label("Name", row.rect(), PlayerBonusMapOnline::MapName(map), 16, UiKit::Title).rect(), 90, 8, -40, 24);
  UiButton& help = UiKit::Btn("Help", row.rect(), "?", UiKit::Variant::Normal,
                              {*this,
                               [map] {  // a tap is too short for the hint
                                 if (MobileControls::Enabled())
                                   RewardMessageUI::Notify(PlayerBonusMapOnline::HelpText(map));
                               }},
                              15);
  help.rect().Put({1, 1}, {1, 1}, {-8, -8}, {26, 26});
  help.target->pointerMargins = {-12, -12, -8, -8};
  help.object().GetBelow<UiLabel>(Object::Which::All)->color = UiKit::Title;
  UiLabel& pieces = Label("Pieces", row.rect(), "", 14, UiKit::Text);
  Box(pieces.rect(), 90, 33, -10, 20);
  UiRect& track = Panel("Track", row.rect(), "track").rect();
  Box(track, 90, 57, -12, 10);
  UiRect& progress = Panel("Progress", track, "handle").rect();
  progress.Stretch();
  UiLabel& maps = Label("Maps", row.rect(), "", 13, UiKit::Sub, {TextSide::Left, TextHeight::Top});
  maps.style.wraps = true;
  maps.style.minSize = 10;
  Box(maps.rect(), 90, 73, -8, 38);
  return {pieces, maps, progress};
}

// ---- What it shows

void MojoWindowV2::SetDraws(int32_t draws) {
  draws_ = draws;
  payPearlsUntil_ = 0;  // that was for another price
  ShowNow();
}

void MojoWindowV2::ShowNow() {
  const auto* wallet = OfOwnShip<PlayerWalletOnline>();
  const int32_t mojo = wallet ? wallet->mojo : 0;
  if (mojo == 0 && lastMojo_ > 0) {
    RewardMessageUI::Notify(HudUi::L("Mojon bitti — bundan sonraki kazan kullanımları İnci harcar.",
                                     "You are out of Mojo — further cauldron uses will spend Pearl."));
  }
  if (wallet) lastMojo_ = mojo;
  mojo_->text = "Mojo: <color=#FFD27A>" + Grouped(mojo) + "</color>";
  pearl_->text = HudUi::L("İnci: ", "Pearl: ") + "<color=#CFE6FF>" +
                 Grouped(wallet ? wallet->pearl.Get() : 0) + "</color>";
  cost_->text = CostText(mojo, draws_);
  for (size_t i = 0; i < counts_.size(); ++i) UiKit::Choose(counts_[i].Get(), kDraws[i] == draws_);
  ShowUseLabel();
  ShowMaps();
}

void MojoWindowV2::ShowUseLabel() {
  const bool isAsking = Clock::Current().UnscaledTime() < payPearlsUntil_;
  useLabel_->text = isAsking ? Format(HudUi::L("İnci ile kullan ({0})", "Use with Pearl ({0})"),
                                      Grouped(draws_ * MojoDataOnline::PearlCostPerUse))
                             : HudUi::L("Kazanı Kullan", "Use Cauldron");
}

void MojoWindowV2::Use() {
  const auto* wallet = OfOwnShip<PlayerWalletOnline>();
  auto* cauldron = OfOwnShip<MojoDataOnline>();
  if (!wallet || !cauldron) return;
  const double now = Clock::Current().UnscaledTime();
  const bool paysPearls = wallet->mojo < draws_;
  if (!paysPearls || now < payPearlsUntil_) {
    payPearlsUntil_ = 0;
    cauldron->ToServer<&MojoDataOnline::CmdUseMojoKazan>(draws_, paysPearls);
    return ShowUseLabel();
  }
  payPearlsUntil_ = now + kSecondsToConfirm;
  const std::string cost = Grouped(draws_ * MojoDataOnline::PearlCostPerUse);
  RewardMessageUI::Notify(
      wallet->mojo < 1
          ? Format(HudUi::L("Mojon bitti! Bu kullanım {0} İnci harcar. Onaylamak için tekrar bas.",
                            "You are out of Mojo! This use spends {0} Pearl. Press again to confirm."),
                   cost)
          : Format(HudUi::L("Mojon yetmiyor ({0}/{1}). Bu kullanım Mojo yerine {2} İnci harcar. Onaylamak "
                            "için tekrar bas.",
                            "Not enough Mojo ({0}/{1}). This use spends {2} Pearl instead of Mojo. Press "
                            "again to confirm."),
                   wallet->mojo.Get(), draws_, cost));
  ShowUseLabel();
}

void MojoWindowV2::ShowEarned() {
  if (!grid_) return;
  Clear(*grid_);
  nothingYet_->object().SetActive(earned_.empty());
  for (const Prize& prize : earned_) {
    UiImage& tile = Panel("Reward", *grid_, "card");
    tile.isPointerTarget = true;
    tile.object().Add<ItemTooltipTrigger>().SetContent(prize.name, "");
    if (!prize.icon.empty()) {
      UiImage& icon = UiKit::Img("Icon", tile.rect());
      icon.sprite = Sprites::Load(prize.icon);
      icon.keepsAspect = true;
      Box(icon.rect(), 10, 8, -10, 66);
    }
    UiLabel& count = Label("Count", tile.rect(), prize.amount.empty() ? prize.name : prize.amount, 15,
                           UiKit::Title, kCentred);
    count.style.minSize = 9;
    Box(count.rect(), 3, 80, -3, 26);
  }
}

void MojoWindowV2::ShowMaps() {
  const auto* items = OfOwnShip<PlayerItemInventoryOnline>();
  const auto* runs = OfOwnShip<PlayerBonusMapOnline>();
  for (int32_t map = 0; map < static_cast<int32_t>(maps_.size()); ++map) {
    const BonusMapDatabase::MapDef& definition = *ContentOf<BonusMapDatabase>().Get(map);
    const int32_t pieces = items ? items->GetItemAmount(definition.pieceItemId) : 0;
    maps_[map].pieces->text =
        Format(HudUi::L("Parça: {0} / {1}", "Pieces: {0} / {1}"), pieces, definition.piecesRequired);
    const float share =
        Clamp01(static_cast<float>(pieces) / static_cast<float>(std::max(1, definition.piecesRequired)));
    maps_[map].progress->anchorMax.x = share;
    maps_[map].progress->object().SetActive(share > 0);
    std::string text =
        Format(HudUi::L("Harita: {0}", "Maps: {0}"), items ? items->GetItemAmount(definition.mapItemId) : 0);
    if (runs && runs->dailyLimit > 0)
      text += " · " + Format(HudUi::L("Bugün {0}/{1}", "Today {0}/{1}"), runs->TotalRunsToday(),
                             runs->dailyLimit.Get());
    if (const int32_t wave = runs ? runs->StateOf(map).pausedWave : 0; wave > 0)
      text += "\n" + Format(HudUi::L("Dalga {0}/{1} bekliyor", "Wave {0}/{1} paused"), wave,
                            definition.waves.size());
    maps_[map].maps->text = text;
  }
}
