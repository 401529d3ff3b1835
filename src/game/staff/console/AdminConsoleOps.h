// What the console can see and do, on the game's thread. Views are plain records, so that whoever asked turns
// them into text on his own thread; actions act through the captain's own components, leave an "admin." line
// in the audit log, and answer in Turkish and English.
//
// .Views.cpp has what it sees, .Goods.cpp money and goods, .Captains.cpp all else that is done to a captain,
// and to the server.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Json.h"

class Object;

class AdminConsoleOps {
 public:
  // ---- What it sees
  struct OnlinePlayer {
    int32_t acc = 0;
    std::string name;
    int64_t gold = 0, pearl = 0, coin = 0;
    int32_t level = 0, elite = 0, hp = 0;
    bool dead = false;
    std::string guild;
    int32_t role = 0, conn = 0;
  };
  static std::vector<OnlinePlayer> OnlinePlayers();

  struct Buff {
    std::string id;
    int64_t left = 0;  // seconds; −1 for good
  };
  struct LivePlayer {
    int32_t acc = 0;
    std::string name, guild;
    double x = 0, y = 0;
    int32_t map = 0, layer = 0, hp = 0, maxHp = 0;
    bool dead = false;
    int32_t level = 0, eliteLevel = 0, elitePoint = 0;
    double speed = 0;
    std::string ammo;
    bool invisible = false;
    int32_t role = 0;
    double ping = 0;  // milliseconds
    double bot = 0;   // the score of the bot detection, −1 for none
    std::string activity;
    bool pvp = false;
    std::vector<Buff> buffs;
  };
  struct LiveMap {
    std::string key;  // "3/1"
    double minX = 0, maxX = 0, minY = 0, maxY = 0;
  };
  struct World {
    int64_t t = 0;  // Unix milliseconds
    std::vector<LivePlayer> players;
    std::vector<LiveMap> maps;  // with a captain on them
  };
  static World LiveWorld();
  static std::string LiveWorldJson();
  // Nothing for one who is ashore.
  static std::optional<LivePlayer> FindLivePlayer(int32_t accountId);

  static std::string PlayerDetailJson(int32_t accountId);
  // Of a captain ashore. Only who has changed his name has it in his save.
  static std::string SavedName(int32_t accountId);
  static std::string ServerStatusJson();

  struct Account {
    int32_t acc = 0;
    std::string name;
    bool online = false;
  };
  // The accounts with their names, which may be older than the captains' own.
  static std::vector<Account> WhoIsOnline(const std::map<int32_t, std::string>& names);

  struct CatalogItem {
    std::string id, name;
  };
  static std::vector<CatalogItem> ItemCatalog();
  struct CatalogBuff {
    std::string id, tr, en;
    bool timed = true;
  };
  static std::vector<CatalogBuff> BuffCatalog();

  // ---- What it does
  struct Result {
    bool ok = false;
    std::string message, messageEn;

    static Result Ok(std::string text, std::string textEn) {
      return {true, std::move(text), std::move(textEn)};
    }
    static Result Fail(std::string text, std::string textEn) {
      return {false, std::move(text), std::move(textEn)};
    }
    static Result InvalidAccount() { return Fail("Geçersiz hesap id.", "Invalid account id."); }
    static Result NoAccount() { return Fail("Hesap bulunamadı.", "Account not found."); }
    static Result Unreadable() {
      return Fail("Hesabın kayıt dosyası okunamıyor, önce onarılmalı.",
                  "The account's file cannot be read and has to be repaired first.");
    }
    static Result NotOnline() {
      return Fail("Oyuncu çevrimiçi değil. Bu işlem sadece çevrimiçi oyuncuya uygulanır.",
                  "Player is not online. This action only applies to online players.");
    }
    static Result NotLoaded() {
      return Fail("Oyuncunun verileri henüz yükleniyor, birkaç saniye sonra tekrar dene.",
                  "The player's data is still loading, try again in a few seconds.");
    }
  };
  using Actor = std::string_view;  // who acts: "console"

  // Gold, pearls, coins and experience of whoever is online; battle points ("bp") also of others.
  static Result GiveCurrency(int32_t accountId, std::string_view currency, int64_t amount, Actor actor);
  static Result TakeCurrency(int32_t accountId, std::string_view currency, int64_t amount, Actor actor);
  // By anything that InventoryIdResolver understands. Ammunition can also be taken from a captain ashore.
  static Result GiveItem(int32_t accountId, std::string_view itemId, int32_t amount, Actor actor);
  static Result TakeItem(int32_t accountId, std::string_view itemId, int32_t amount, Actor actor);

  static Result Kick(int32_t accountId, std::string_view reason, Actor actor);
  static Result Ban(int32_t accountId, int32_t minutes, std::string_view reason, Actor actor);
  static Result Unban(int32_t accountId, Actor actor);
  static Result Mute(int32_t accountId, int32_t minutes, std::string_view reason, Actor actor);
  static Result Unmute(int32_t accountId, Actor actor);

  static Result HealFull(int32_t accountId, Actor actor);
  static Result Respawn(int32_t accountId, Actor actor);
  static Result MaxLevel(int32_t accountId, Actor actor);
  static Result SetInvisible(int32_t accountId, bool state, Actor actor);
  // Map 0 is the one where the captain is.
  static Result Teleport(int32_t accountId, float x, float y, int32_t mapNumber, int32_t mapLayer,
                         Actor actor);
  static Result ApplyBuff(int32_t accountId, std::string_view buffId, int32_t days, Actor actor);
  static Result ClearBuffs(int32_t accountId, Actor actor);
  static Result SetStaffRole(int32_t accountId, int32_t role, Actor actor);

  static Result RestartServer(int32_t seconds, Actor actor);
  static Result CancelRestart(Actor actor);

 private:
  // The ship of a captain who is online, or null.
  static Object* FindOnline(int32_t accountId);
  // Also one that waits at sea for its captain.
  static Object* FindShip(int32_t accountId);

  static Result MoveCurrency(int32_t accountId, std::string_view currency, int64_t amount, Actor actor,
                             bool give);
  static Result MoveBattlePoint(int32_t accountId, int64_t amount, Actor actor, bool give);
  static Result MoveItem(int32_t accountId, std::string_view itemId, int32_t amount, Actor actor, bool give);
};
JSON_RECORD(AdminConsoleOps::OnlinePlayer, acc, name, gold, pearl, coin, level, elite, hp, dead, guild, role,
            conn)
JSON_RECORD(AdminConsoleOps::Buff, id, left)
JSON_RECORD(AdminConsoleOps::LivePlayer, acc, name, guild, x, y, map, layer, hp, maxHp, dead, level,
            eliteLevel, elitePoint, speed, ammo, invisible, role, ping, bot, activity, pvp, buffs)
JSON_RECORD(AdminConsoleOps::LiveMap, key, minX, maxX, minY, maxY)
JSON_RECORD(AdminConsoleOps::World, t, players, maps)
JSON_RECORD(AdminConsoleOps::Account, acc, name, online)
JSON_RECORD(AdminConsoleOps::CatalogItem, id, name)
JSON_RECORD(AdminConsoleOps::CatalogBuff, id, tr, en, timed)
JSON_RECORD(AdminConsoleOps::Result, ok, message, messageEn)
