#include "game/islands/view/GuildTowerManagePanelUI.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/IslandTowerDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/ServerTextTranslator.h"
#include "common/windows/IconAutoFit.h"
#include "common/windows/RestsUntilAnswered.h"
#include "engine/Clock.h"
#include "game/hud/CooldownLabel.h"
#include "game/islands/IslandManager.h"
#include "game/social/view/OwnGuild.h"

namespace {

constexpr Color kGreen = {0.45f, 0.85f, 0.5f, 1}, kRed = {0.95f, 0.45f, 0.42f, 1},
                kAmber = {0.98f, 0.76f, 0.35f, 1}, kBlue = {0.45f, 0.75f, 1, 1};
constexpr float kLeftWidth = 340, kRightWidth = 374, kTop = 96;

UiLabel& AddText(UiRect& card, const char* name, float y, float height, float size, Color color,
                 bool wraps = false) {
  UiLabel& label = UiKit::Txt(name, card, "", size, color, kCentred);
  label.style.minSize = 10;
  label.style.wraps = wraps;
  KitWindow::Box(label.rect(), 12, y, -12, height);
  return label;
}

// What it is at the left, how much at the right.
UiLabel& AddStat(UiRect& card, std::string what, float y) {
  KitWindow::Box(UiKit::Txt("Label", card, std::move(what), 15, UiKit::Sub).rect(), 20, y, 150, 24);
  UiLabel& value = UiKit::Txt("Value", card, "-", 16, UiKit::Text, {TextSide::Right, TextHeight::Middle});
  value.style.bold = true;
  value.style.minSize = 10;
  KitWindow::Box(value.rect(), 150, y, -20, 24);
  return value;
}

SpritePtr IconOf(const IslandTowerDefinition& tower) {
  return IconAutoFit::GetTrimmedSprite(Sprites::Load(tower.towerIcon));
}

std::string Seconds(float seconds) {
  return Decimal(seconds, "0.0") + HudUi::L(" sn", " s");
}

// "29:05", "1:02:05"
std::string TimeLeft(int64_t seconds) {
  return seconds < 3600 ? Format("{0:D2}:{1:D2}", seconds / 60, seconds % 60)
                        : CooldownLabel::Format(seconds);
}

int64_t SecondsToBuild(const GuildTowerSlotSnapshot& slot) {
  return std::max<int64_t>(
      0, ToWhole<int64_t>(std::ceil(slot.buildFinishTime - Clock::Current().NetworkTime())));
}

// The chosen tower's value, and how it differs from that of the tower that stands there, if any.
template <class Value, class Text>
std::string Compared(const IslandTowerDefinition& tower, const IslandTowerDefinition* now,
                     Value IslandTowerDefinition::*value, Text text, bool moreIsBetter) {
  const Value more = now ? tower.*value - now->*value : 0;
  if (std::abs(more) <= static_cast<Value>(0.01)) return text(tower.*value);
  return Format("{0} <color={1}><size=80%>({2}{3})</size></color>", text(tower.*value),
                (more > 0) == moreIsBetter ? "#73D980" : "#F2736B", more > 0 ? "+" : "−",
                text(std::abs(more)));
}

}  // namespace

std::string GuildTowerManagePanelUI::IslandName(const OwnedIslandInfo& island) {
  return HudUi::L("Ada ", "Island ") + Format("{0}/{1}", island.mapNumber, island.mapLayer);
}

// ---- Building

void GuildTowerManagePanelUI::Build(UiRect& area) {
  KitWindow::Box(UiKit::Img("Frame", area, "card").rect(), 0, 0, 0, 0);
  UiKit::Btn("BackButton", area, "‹  " + HudUi::L("Adalar", "Islands"), UiKit::Variant::Normal,
             {*this, [this] { Close(); }}, 14)
      .rect()
      .Put({0, 1}, {0, 1}, {14, -12}, {120, 34});
  title_ = AddText(area, "Title", 14, 30, 20, UiKit::Title);
  title_->style.bold = true;
  message_ = AddText(area, "Message", 52, 38, 14, UiKit::Text, true);
  BuildCurrent(KitWindow::Box(UiKit::Img("Card_Current", area, "card").rect(), 12, kTop, kLeftWidth, -12));
  BuildTarget(
      KitWindow::Box(UiKit::Img("Card_Target", area, "card").rect(), 12 + kLeftWidth + 12, kTop, -12, -12));
  area.object().Add<TakesEscape>().onEscape.Subscribe(*this, [this] { Close(); });
  PlayerGuildOnline::TowerActionAnswered().Subscribe(*this, [this](bool isDone, const std::string& answer) {
    constexpr double kSeconds = 6;
    message_->text = ServerTextTranslator::Translate(answer);
    message_->color = isDone ? kGreen : kRed;
    messageUntil_ = Clock::Current().UnscaledTime() + kSeconds;
  });
  Close();
}

void GuildTowerManagePanelUI::BuildCurrent(UiRect& card) {
  KitWindow::Section(card, "Mevcut kule", "Current tower", 14, 8, -14);
  UiRect& well = UiKit::Img("IconWell", card, "well").rect();
  well.Put({0.5f, 1}, {0.5f, 1}, {0, -34}, {124, 124});
  UiImage& icon = UiKit::Img("Icon", well);
  icon.keepsAspect = true;
  icon.rect().Stretch(6, 6, 6, 6);
  icon_ = icon;
  name_ = AddText(card, "Name", 164, 30, 21, UiKit::Title);
  name_->style.bold = true;
  status_ = AddText(card, "Status", 194, 22, 13, UiKit::Sub);
  status_->style.bold = true;
  bar_ = ProgressBar::AddTo(card);
  KitWindow::Box(bar_->rect(), 20, 222, -20, 24);
  health_ = UiKit::Txt("Value", bar_->rect(), "", 13, UiKit::Text, kCentred);
  health_->style.bold = true;
  health_->outlineWidth = 0.8f;
  health_->rect().Stretch();
  damage_ = AddStat(card, HudUi::L("Hasar", "Damage"), 256);
  reload_ = AddStat(card, HudUi::L("Atış süresi", "Reload"), 284);
  repairCost_ = AddText(card, "RepairCost", 314, 56, 14, UiKit::Sub, true);
  repair_ =
      UiKit::Btn("RepairButton", card, HudUi::L("Tamir Et", "Repair"), UiKit::Variant::Success,
                 {*this, [this] { AskGuild<&PlayerGuildOnline::CmdRepairGuildTower>(island_, slot_); }}, 16);
  RestsUntilAnswered::On(*repair_);
  repair_->rect().Put({0.5f, 0}, {0.5f, 0}, {0, 14}, {kLeftWidth - 40, 40});
}

void GuildTowerManagePanelUI::BuildTarget(UiRect& card) {
  caption_ = KitWindow::Section(card, "Kule inşa et", "Build a tower", 14, 8, -14);
  tileRow_ = KitWindow::Box(UiRect::Add(card, "Tiles"), 14, 34, -14, 96);
  targetName_ = AddText(card, "Name", 136, 28, 19, UiKit::Title);
  targetName_->style.bold = true;
  targetHealth_ = AddStat(card, HudUi::L("Can", "HP"), 168);
  targetDamage_ = AddStat(card, HudUi::L("Hasar", "Damage"), 196);
  targetReload_ = AddStat(card, HudUi::L("Atış süresi", "Reload"), 224);

  UiRect& costs = KitWindow::Box(UiKit::Img("Cost", card, "well").rect(), 14, 258, -14, 54);
  const auto cost = [&costs](float place, std::string_view icon) {
    UiRect& column = UiRect::Add(costs, "Column");
    column.anchorMin = {place / 3, 0};
    column.anchorMax = {(place + 1) / 3, 1};
    column.SetOffsets({4, 2}, {-4, -2});
    if (icon.empty()) {
      KitWindow::Box(UiKit::Txt("Caption", column, HudUi::L("Süre", "Time"), 12, UiKit::Sub, kCentred).rect(),
                     0, 4, 0, 18);
    } else {
      UiImage& picture = UiKit::Img("Icon", column);
      picture.sprite = Sprites::Load(icon);
      picture.keepsAspect = true;
      picture.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -3}, {20, 20});
    }
    UiLabel& value = UiKit::Txt("Value", column, "-", 15, UiKit::Text, kCentred);
    value.style.bold = true;
    value.style.minSize = 9;
    KitWindow::Box(value.rect(), 0, 25, 0, 22);
    return Ref<UiLabel>(value);
  };
  gold_ = cost(0, "Icons/gold");
  pearl_ = cost(1, "Icons/pearl");
  minutes_ = cost(2, "");
  hint_ = AddText(card, "Hint", 316, 54, 14, UiKit::Sub, true);
  build_ = UiKit::Btn(
      "BuildButton", card, HudUi::L("İnşa Et", "Build"), UiKit::Variant::Primary,
      {*this, [this] { AskGuild<&PlayerGuildOnline::CmdBuildOrChangeGuildTower>(island_, slot_, chosen_); }},
      16);
  RestsUntilAnswered::On(*build_);
  build_->rect().Put({0.5f, 0}, {0.5f, 0}, {0, 14}, {kRightWidth - 40, 40});
}

// ---- Asking

void GuildTowerManagePanelUI::Open(const OwnedIslandInfo& island, int32_t slotIndex) {
  island_ = island.islandId;
  slot_ = slotIndex;
  chosen_ = -1;
  messageUntil_ = 0;
  title_->text = Format("{0}  ·  {1}{2}", IslandName(island), HudUi::L("Yuva ", "Slot "), slotIndex);
  if (auto* own = OfOwnShip<PlayerGuildOnline>()) own->towerSlot = {};
  object().SetActive(true);
  Ask();
}

void GuildTowerManagePanelUI::Ask() {
  constexpr double kUsually = 10, kAtItsEnd = 3;
  const auto* slot = Slot();
  nextRequest_ = Clock::Current().UnscaledTime() +
                 (slot && slot->isBuilding && SecondsToBuild(*slot) == 0 ? kAtItsEnd : kUsually);
  AskGuild<&PlayerGuildOnline::CmdRequestGuildTowerSlotInfo>(island_, slot_);
}

const GuildTowerSlotSnapshot* GuildTowerManagePanelUI::Slot() const {
  const auto* own = OfOwnShip<PlayerGuildOnline>();
  return own && own->towerSlot.islandId == island_ && own->towerSlot.slotIndex == slot_ ? &own->towerSlot
                                                                                        : nullptr;
}

// ---- What it shows

void GuildTowerManagePanelUI::Refresh() {
  const auto* own = OfOwnShip<PlayerGuildOnline>();
  const auto* islands = IslandManager::Instance();
  if (!own || !islands || !islands->IsIslandOwnedByGuild(island_, own->guildId)) return Close();
  const double now = Clock::Current().UnscaledTime();
  if (now > messageUntil_) message_->text.clear();
  const GuildTowerSlotSnapshot* known = Slot();
  if (now > nextRequest_) Ask();
  const GuildTowerSlotSnapshot slot = known ? *known : GuildTowerSlotSnapshot{.towerTier = -1};
  if (std::ranges::find(slot.availableTiers, chosen_) == slot.availableTiers.end())
    chosen_ = DefaultSelection(slot);
  ShowCurrent(slot);
  BuildTiles(slot);
  ShowTarget(slot);
  if (known) return;
  name_->text = HudUi::L("Yükleniyor...", "Loading...");
  for (const Ref<UiLabel>& unknown : {status_, health_, repairCost_, targetName_}) unknown->text.clear();
}

// The next better one; where there is none, any other.
int32_t GuildTowerManagePanelUI::DefaultSelection(const GuildTowerSlotSnapshot& slot) {
  int32_t next = -1, other = -1;
  for (const int32_t tier : slot.availableTiers) {
    if (tier > slot.towerTier && (next < 0 || tier < next)) next = tier;
    if (other < 0 && tier != slot.towerTier) other = tier;
  }
  if (!slot.hasTower) return slot.availableTiers.empty() ? -1 : slot.availableTiers.front();
  return next >= 0 ? next : other;
}

void GuildTowerManagePanelUI::ShowCurrent(const GuildTowerSlotSnapshot& slot) {
  const auto* tower =
      slot.hasTower || slot.isBuilding ? IslandManager::GetTowerDataDefinition(slot.towerTier) : nullptr;
  icon_->sprite = tower ? IconOf(*tower) : Sprites::Load("Icons/castle_slot");
  const bool stands = tower && !slot.isBuilding && slot.currentHp > 0,
             isOfficer = OwnGuildRank() > GuildRank::Member;
  icon_->color.a = stands ? 1 : 0.45f;
  name_->text = tower ? tower->towerName : HudUi::L("Boş Yuva", "Empty Slot");
  damage_->text = tower ? Grouped(tower->damage) : "-";
  reload_->text = tower ? Seconds(tower->reloadTime) : "-";
  repair_->object().SetActive(stands);
  repair_->isInteractable = isOfficer && !slot.isRepairing && !slot.underAttack && slot.repairGoldCost > 0;

  float full = 0;
  const auto show = [this](std::string status, Color color, std::string words) {
    status_->text = std::move(status);
    status_->color = color;
    repairCost_->text = std::move(words);
  };
  if (slot.isBuilding) {
    const auto left = SecondsToBuild(slot);
    full =
        1 - static_cast<float>(left) / static_cast<float>(tower ? std::max(1, tower->buildMinutes * 60) : 1);
    health_->text = left > 0 ? TimeLeft(left) : HudUi::L("Tamamlanıyor...", "Finishing...");
    show(HudUi::L("İNŞA EDİLİYOR", "UNDER CONSTRUCTION"), kAmber,
         HudUi::L("İnşa bitince kule adada belirir.", "The tower appears on the island when finished."));
  } else if (!tower) {
    health_->text = "-";
    show(HudUi::L("KULE YOK", "NO TOWER"), UiKit::Sub,
         HudUi::L("Sağdan bir kule seçip inşa et.", "Pick a tower on the right and build it."));
  } else {
    full = static_cast<float>(slot.currentHp) / static_cast<float>(std::max(1, slot.maxHp));
    health_->text = Format("{0} / {1}", Grouped(slot.currentHp), Grouped(slot.maxHp));
    if (!stands) {
      show(HudUi::L("YIKILDI", "DESTROYED"), kRed,
           HudUi::L("Adada başka bir kule inşa edilince ya da sunucu yeniden başlayınca geri gelir.",
                    "It is rebuilt when another tower is built on the island, or when the server restarts."));
    } else if (slot.isRepairing) {
      show(HudUi::L("TAMİR EDİLİYOR", "REPAIRING"), kBlue,
           Format(HudUi::L("Her {1} sn'de +{0} can", "+{0} HP every {1} s"), Grouped(slot.repairHpPerTick),
                  slot.repairTickSeconds));
    } else if (slot.underAttack) {
      show(HudUi::L("SALDIRI ALTINDA", "UNDER ATTACK"), kRed,
           HudUi::L("Saldırı altındaki kule tamir edilemez.", "A tower under attack cannot be repaired."));
    } else if (slot.repairGoldCost < 1) {
      show(HudUi::L("AKTİF", "ACTIVE"), kGreen, HudUi::L("Kule tam canlı.", "Tower is at full HP."));
    } else {
      show(HudUi::L("AKTİF", "ACTIVE"), kGreen,
           Format(HudUi::L("Tamir bedeli: {0} altın (filo kasası)", "Repair: {0} gold (guild treasury)"),
                  Grouped(slot.repairGoldCost)) +
               (isOfficer ? ""
                          : "\n" + HudUi::L("Yalnız subay ve lider tamir başlatabilir.",
                                            "Only officers and the leader can repair.")));
    }
  }
  const bool isHalf = full > 0.25f && full <= 0.5f;
  bar_->Show(full, slot.isBuilding || isHalf ? kAmber : full > 0.5f ? kGreen : kRed);
}

void GuildTowerManagePanelUI::BuildTiles(const GuildTowerSlotSnapshot& slot) {
  constexpr float kWidest = 104, kGap = 8;
  if (!std::ranges::equal(slot.availableTiers, tiles_, {}, {}, &Tile::tier)) {
    KitWindow::Clear(*tileRow_);
    tiles_.clear();
    const auto count = static_cast<float>(slot.availableTiers.size());
    const float room = tileRow_->Size().x, width = std::min(kWidest, (room - kGap * (count - 1)) / count);
    float x = (room - width * count - kGap * (count - 1)) / 2;
    for (const int32_t tier : slot.availableTiers) {
      const auto* tower = IslandManager::GetTowerDataDefinition(tier);
      UiButton& button = UiKit::Tab(Format("Tile_{0}", tier), *tileRow_, tower ? tower->towerName : "?",
                                    {*this,
                                     [this, tier] {
                                       chosen_ = tier;
                                       Refresh();
                                     }},
                                    13);
      KitWindow::Box(button.rect(), x, 0, width, 96);
      button.object().GetBelow<UiLabel>(Object::Which::All)->rect().Stretch(4, 2, 4, 74);
      UiImage& icon = UiKit::Img("Icon", button.rect());
      if (tower) icon.sprite = IconOf(*tower);
      icon.object().SetActive(tower);
      icon.keepsAspect = true;
      icon.rect().Stretch(8, 24, 8, 6);
      tiles_.push_back({tier, button});
      x += width + kGap;
    }
  }
}

void GuildTowerManagePanelUI::ShowTarget(const GuildTowerSlotSnapshot& slot) {
  const auto* tower = chosen_ < 0 ? nullptr : IslandManager::GetTowerDataDefinition(chosen_);
  const bool changes = slot.hasTower && !slot.isBuilding;
  const auto* now = changes ? IslandManager::GetTowerDataDefinition(slot.towerTier) : nullptr;
  for (const Tile& tile : tiles_) {
    UiKit::Choose(tile.button.Get(), tile.tier == chosen_);
    tile.button->object().GetOrAdd<UiFade>().alpha = now && tile.tier == slot.towerTier ? 0.55f : 1;
  }
  caption_->text = HudUi::Capitals(changes ? HudUi::L("Kuleyi değiştir", "Change tower")
                                           : HudUi::L("Kule inşa et", "Build a tower"));
  targetName_->text = tower ? tower->towerName : HudUi::L("Kule seç", "Select a tower");
  const std::string none = "-";
  targetHealth_->text = tower ? Compared(*tower, now, &IslandTowerDefinition::maxHp, Grouped, true) : none;
  targetDamage_->text = tower ? Compared(*tower, now, &IslandTowerDefinition::damage, Grouped, true) : none;
  targetReload_->text =
      tower ? Compared(*tower, now, &IslandTowerDefinition::reloadTime, Seconds, false) : none;

  const auto* books = OfOwnShip<PlayerGuildBooksOnline>();
  const int64_t gold = books ? books->guildBankGold.Get() : 0,
                pearl = books ? books->guildBankPearl.Get() : 0;
  const bool hasGold = tower && gold >= tower->goldCost, hasPearl = tower && pearl >= tower->pearlCost;
  gold_->text = tower ? Grouped(tower->goldCost) : none;
  gold_->color = tower && !hasGold ? kRed : UiKit::Text;
  pearl_->text = tower ? Grouped(tower->pearlCost) : none;
  pearl_->color = tower && !hasPearl ? kRed : UiKit::Text;
  minutes_->text = tower ? std::to_string(tower->buildMinutes) + " " + HudUi::L("dk", "min") : none;

  build_->isInteractable = false;
  hint_->color = kAmber;
  if (!tower) {
    hint_->text.clear();
  } else if (slot.isBuilding) {
    hint_->text = HudUi::L("Bu yuvada inşa sürüyor.", "Construction is in progress on this slot.");
  } else if (tower == now) {
    hint_->text = HudUi::L("Bu kule zaten bu yuvada.", "This tower is already on this slot.");
  } else if (changes && !slot.allIslandSlotsBuilt) {
    hint_->text =
        HudUi::L("Önce adadaki boş yuvaları doldur — tüm yuvalar dolmadan kuleler değiştirilemez.",
                 "Fill the empty slots on the island first — towers can't be changed until all slots "
                 "are built.");
  } else if (OwnGuildRank() == GuildRank::Member) {
    hint_->text =
        HudUi::L("Yalnız subay ve lider kule kurabilir.", "Only officers and the leader can build towers.");
  } else if (!hasGold || !hasPearl) {
    hint_->text = Format(HudUi::L("Filo kasası yetersiz (kasada {0} altın, {1} inci).",
                                  "Not enough in the guild treasury ({0} gold, {1} pearls)."),
                         Grouped(gold), Grouped(pearl));
  } else {
    build_->isInteractable = true;
    hint_->color = UiKit::Sub;
    hint_->text = HudUi::L("Bedel filo kasasından ödenir.", "Paid from the guild treasury.");
  }
  build_->object().GetBelow<UiLabel>(Object::Which::All)->text = !now ? HudUi::L("İnşa Et", "Build")
                                                                 : now->towerTier < chosen_
                                                                     ? HudUi::L("Geliştir", "Upgrade")
                                                                     : HudUi::L("Değiştir", "Change");
}
