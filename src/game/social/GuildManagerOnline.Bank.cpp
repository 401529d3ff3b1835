// What lies in a guild's bank: donations and taxes come in, payments and towers go out. Every coin is with
// exactly one owner, wherever the server dies.
#include <algorithm>

#include "base/Format.h"
#include "common/Captain.h"
#include "common/GameCalendar.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "engine/Object.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "game/economy/Coffer.h"
#include "game/economy/Shelf.h"
#include "game/progression/PlayerLoginBonusOnline.h"
#include "game/social/GuildManagerOnline.h"
#include "net/NetworkIdentity.h"

namespace {

// The last day on which all have been asked, and, in an account, on which it has paid.
constexpr std::string_view TaxLastDayKey = "Season_1_Guild_TaxLastDay", kTaxedOn = "GuildTaxLastDay";

}  // namespace

Coffer GuildManagerOnline::BankOf(int32_t guildId) {
  return {[this, guildId](Goods::Kind money) -> std::optional<int64_t> {
            const GuildData* guild = ServerGetGuildById(guildId);
            if (!guild || money > Goods::Pearl) return std::nullopt;
            return money == Goods::Gold ? guild->bankGold : guild->bankPearl;
          },
          [this, guildId](Goods::Kind money, int64_t by, Caller) {
            Change(*ServerGetGuildById(guildId), [money, by](GuildData& guild) {
              (money == Goods::Gold ? guild.bankGold : guild.bankPearl) += by;
            });
          }};
}

// ---- By its members

GuildManagerOnline::Refusal GuildManagerOnline::ServerDonate(int32_t accountId, int64_t gold, int64_t pearl) {
  const GuildData* guild = ServerGetPlayerGuild(accountId);
  if (!guild) return L("GUILD_NOT_IN_GUILD", "Bir filoya üye değilsin.");
  const Coffer captain = Coffer::OfCaptain(accountId), bank = BankOf(guild->guildId);
  if (gold < 0 || pearl < 0 || gold > Shelf::RoomBelow(INT64_MAX, guild->bankGold) ||
      pearl > Shelf::RoomBelow(INT64_MAX, guild->bankPearl))
    return L("GUILD_DONATION_FAILED", "Bağış yapılamadı, paran iade edildi.");
  if (captain.held(Goods::Gold) < gold) return L("GUILD_NOT_ENOUGH_GOLD", "Yeterli altın yok.");
  if (captain.held(Goods::Pearl) < pearl) return L("GUILD_NOT_ENOUGH_PEARLS", "Yeterli inci yok.");
  bool isGiven = false;
  PlayerSaveUtility::SaveTogether([&] {
    const auto context = ActivityLog::Context("guild_donate", guild->guildName);
    const auto give = [&](Goods::Kind money, int64_t amount, const std::string& line) {
      if (Coffer::Move(money, amount, captain, bank) != Coffer::Result::Moved) return;
      isGiven = true;
      Change(*guild, [&](GuildData& kept) {
        AddLog(kept, *kept.GetMember(accountId), FormatOrRaw(line, Grouped(amount)));
      });
    };
    give(Goods::Gold, gold, L("GUILD_LOG_GOLD", "+{0} Altın"));
    give(Goods::Pearl, pearl, L("GUILD_LOG_PEARL", "+{0} İnci"));
  });
  if (!isGiven) return L("GUILD_DONATION_FAILED", "Bağış yapılamadı, paran iade edildi.");
  return {};
}

GuildManagerOnline::Refusal GuildManagerOnline::ServerPayMember(int32_t officer, int32_t member,
                                                                int64_t gold) {
  if (!Captain::AtSea(member))
    return L("GUILD_TARGET_OFFLINE", "Hedef oyuncu çevrimiçi değil, ödeme yapılamadı.");
  const GuildData* guild = ServerGetPlayerGuild(officer);
  if (!guild) return L("GUILD_ERROR_NO_GUILD", "Filo yok.");
  if (ServerGetRank(*guild, officer) < GuildRank::Officer)
    return L("GUILD_ERROR_NO_PERMISSION", "Yetki yok.");
  if (!guild->HasMember(member)) return L("GUILD_ERROR_TARGET_NOT_MEMBER", "Hedef filo üyesi değil.");
  if (guild->bankGold < gold) return L("GUILD_ERROR_INSUFFICIENT_BANK", "Banka yetersiz.");
  bool isPaid = false;
  PlayerSaveUtility::SaveTogether([&] {
    const auto context = ActivityLog::Context("guild_pay", guild->guildName);
    isPaid = Coffer::Move(Goods::Gold, gold, BankOf(guild->guildId), Coffer::OfCaptain(member)) ==
             Coffer::Result::Moved;
    if (!isPaid) return;
    Change(*guild, [&](GuildData& kept) {
      AddLog(kept, *kept.GetMember(officer),
             FormatOrRaw(L("GUILD_LOG_MEMBER_PAYMENT", "Üyeye ödeme: {0} Altın (ID:{1})"), Grouped(gold),
                         member));
    });
  });
  return isPaid ? Refusal() : HudUi::Pack("Ödeme yapılamadı.", "The payment could not be made.");
}

// ---- For towers

GuildManagerOnline::Refusal GuildManagerOnline::WhyNotSpend(int32_t guildId, int64_t gold,
                                                            int64_t pearl) const {
  const GuildData* guild = ServerGetGuildById(guildId);
  if (!guild) return L("GUILD_NOT_FOUND", "Filo bulunamadı.");
  if (guild->bankGold < gold) return L("GUILD_BANK_INSUFFICIENT_GOLD", "Filo bankasında yeterli altın yok.");
  if (guild->bankPearl < pearl)
    return L("GUILD_BANK_INSUFFICIENT_PEARL", "Filo bankasında yeterli inci yok.");
  return {};
}

void GuildManagerOnline::ServerSpendGuildBank(int32_t guildId, int64_t gold, int64_t pearl,
                                              std::string action) {
  if (!WhyNotSpend(guildId, gold, pearl).empty()) throw std::logic_error("a guild spends what it has not");
  Change(*ServerGetGuildById(guildId), [&](GuildData& guild) {
    guild.bankGold -= gold;
    guild.bankPearl -= pearl;
    AddLog(guild, {0, L("GUILD_BANK_NAME", "Filo Bankası")}, std::move(action));
  });
}

// ---- Taxes

GuildManagerOnline::Refusal GuildManagerOnline::ServerSetTax(int32_t officer, int32_t percent) {
  constexpr int32_t kLowest = 1, kHighest = 15;
  const GuildData* guild = ServerGetPlayerGuild(officer);
  if (!guild) return L("GUILD_ERROR_NO_GUILD", "Filo yok.");
  if (ServerGetRank(*guild, officer) < GuildRank::Officer)
    return L("GUILD_ERROR_NO_PERMISSION", "Yetki yok.");
  const int32_t before = guild->taxPercent;
  Change(*guild, [=](GuildData& kept) { kept.taxPercent = std::clamp(percent, kLowest, kHighest); });
  guild = ServerGetPlayerGuild(officer);
  if (guild->taxPercent <= before) return {};
  // Nobody is drawn in by a low tax and pays a high one unwarned.
  for (const GuildMemberData& member : guild->members) {
    if (member.accountId != officer) ServerNotice::ToCaptain(member.accountId, TaxNotice(*guild));
  }
  return {};
}

int64_t GuildManagerOnline::TaxOf(int64_t gold, int32_t percent) {
  if (gold < 1 || percent < 1) return 0;
  const int64_t share = std::min(percent, 100);
  return gold / 100 * share + gold % 100 * share / 100;
}

std::string GuildManagerOnline::TaxNotice(const GuildData& guild) {
  return HudUi::Pack("Filo vergisi: her gün tüm altınından %{0}, sen yokken de.",
                     "Guild tax: {0}% of all your gold every day, even while you are away.",
                     {std::to_string(guild.taxPercent)});
}

void GuildManagerOnline::TellOfTaxes(const Object& ship) const {
  const int32_t account = Captain::Of(ship).account;
  const GuildData* guild = ServerGetPlayerGuild(account);
  const auto* logins = ship.Get<PlayerLoginBonusOnline>();  // knows on which day he was here last
  if (guild && logins && PlayerSaveUtility::LoadString(account, kTaxedOn) > logins->lastDayKey.Get())
    ServerNotice::ToOwner(*ship.Get<NetworkIdentity>(), TaxNotice(*guild));
}

// Once in each of the game's days. One account after the other, most of them ashore: all at once would hold
// up a frame. An account knows when it has paid, so a server that dies meanwhile begins again, and asks
// nobody twice.
Routine GuildManagerOnline::CollectTaxes() {
  constexpr double kNextLook = 60;
  Preferences& preferences = Program::Current().preferences;
  while (true) {
    const std::string today = GameCalendar::TodayKey();
    if (GameCalendar::HasTurned(preferences.GetText(TaxLastDayKey), today)) {
      const std::map<int32_t, int32_t> members = guildOf_;
      for (const auto& [account, guild] : members) {
        co_await PlayerSaveUtility::ReadAhead(account);
        ServerCollectTax(account, today);
      }
      preferences.SetText(TaxLastDayKey, today);
    }
    co_await GameSeconds{kNextLook};
  }
}

void GuildManagerOnline::ServerCollectTax(int32_t accountId, const std::string& today) {
  const GuildData* guild = ServerGetPlayerGuild(accountId);
  if (!guild) return;
  const Coffer captain = Coffer::OfCaptain(accountId);
  const int64_t tax = TaxOf(captain.held(Goods::Gold).value_or(0), guild->taxPercent);
  if (tax > 0 && GameCalendar::HasTurned(PlayerSaveUtility::LoadString(accountId, kTaxedOn), today)) {
    PlayerSaveUtility::SaveTogether([&] {
      if (Coffer::Move(Goods::Gold, tax, captain, BankOf(guild->guildId)) != Coffer::Result::Moved) return;
      PlayerSaveUtility::SaveString(accountId, kTaxedOn, today);
      const std::string line = FormatOrRaw(L("GUILD_LOG_TAX", "Vergi: {0} Altın"), Grouped(tax));
      Change(*guild, [&](GuildData& kept) { AddLog(kept, *kept.GetMember(accountId), line); });
      ServerNotice::ToCaptain(accountId, line);
    });
  }
  if (!Captain::AtSea(accountId)) PlayerSaveUtility::ReleaseFromMemory(accountId);
}
