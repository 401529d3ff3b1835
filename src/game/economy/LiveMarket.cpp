/*
 * Lays the operators' market file over the designers' offers and packs, on the server and on each
 * client that gets the text. Apply checks the whole text, puts the designers' copy back into the
 * catalogues and then writes the records over it, so that nothing from an earlier text remains. On
 * the server, Take wraps Apply: it keeps the text, sends it compressed to the clients and reports
 * what cannot be given. CatalogJson shows the website the result beside the designers' values.
 */
#include "game/economy/LiveMarket.h"

#include <algorithm>
#include <set>
#include <stdexcept>

#include "base/AtomicFileUtility.h"
#include "base/Format.h"
#include "base/Log.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/OnlineAccounts.h"
#include "common/content/Catalogues.h"
#include "common/operators/LiveConfig.h"
#include "common/operators/LiveFile.h"
#include "common/saving/ServerAuditLog.h"
#include "common/saving/TrailData.h"
#include "engine/InBackground.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "game/economy/MarketItemTexts.h"
#include "game/economy/PlayerStarterPackOnline.h"
#include "net/Network.h"

// A member that is missing has these values: only price, currency and amount keep those of the designers.
struct LiveMarketItem {
  std::string market, id;
  // Below 0 keeps the designers' price, while 0 is a price of its own.
  int64_t price = -1;
  std::string currency;
  // Counts only above 0, so 0 keeps the designers' amount just as -1 does.
  int32_t amount = -1;
  bool outOfStock = false, isNew = false;
  int32_t rotation = -1;
  bool deal = false;
  std::string badge;
  std::string desc;  // in any language
  std::vector<MarketItemText> descs;
};
// The member names are the keys in market.json: renaming one here changes what operators have to
// write.
JSON_RECORD(LiveMarketItem, market, id, price, currency, amount, outOfStock, isNew, rotation, deal, badge,
            desc, descs)

struct LiveMarketExtra {
  std::string kind, id;
  int32_t amount = 1;
};
JSON_RECORD(LiveMarketExtra, kind, id, amount)

struct LiveMarketPack {
  std::string id;
  bool oneTimeOnly = true;
  int64_t gold = 0, pearl = 0;
  int32_t mojo = 0, premiumDays = 0, skinId = 0;
  std::vector<LiveMarketExtra> extras;
};
JSON_RECORD(LiveMarketPack, id, oneTimeOnly, gold, pearl, mojo, premiumDays, skinId, extras)

struct LiveMarketFile {
  int32_t version = 0;
  std::vector<LiveMarketItem> items;
  std::vector<LiveMarketPack> packs;
};
JSON_RECORD(LiveMarketFile, version, items, packs)

// Compressed: the text of a full file is longer than a text on the wire may be.
struct LiveMarketNews {
  Bytes catalogue;
};

namespace {

// In bytes, before compression. Apply refuses longer texts, and the client expands no more than
// this.
constexpr size_t kLongestText = 4'000'000;

using Offers = Catalogue<MarketItemDefinition>;
// Points to a member instead of a catalogue, so one row serves to read, copy and restore that
// market.
struct Market {
  std::string_view name;
  Offers Catalogues::*offers;
};
// The names are those in the file. The order ties each row to its copy in Designers::markets,
// which is found by index.
constexpr Market kMarkets[] = {{"normal", &Catalogues::market},
                               {"black", &Catalogues::blackMarket},
                               {"vip", &Catalogues::vipMarket},
                               {"parked", &Catalogues::parkedOffers}};

struct Designers {
  std::vector<Offers> markets;  // in the order of kMarkets
  Catalogue<StarterPackDefinition> packs;
};
// Empty until DesignersValues first fills it.
const ProgramLocal<std::optional<Designers>> designers;
const ProgramLocal<LiveMarketFile> live;  // what differs from them
const ProgramLocal<Event<>> changed;

// Throws the line that the operator reads, with the id in front if there is one: "powder: fiyat
// çok büyük."
void Require(bool isRight, std::string_view id, std::string_view fault) {
  if (!isRight) throw std::runtime_error(id.empty() ? std::string(fault) : Format("{0}: {1}", id, fault));
}

// Operators and the website write the names of currencies and rewards small: "gold".
template <NamedEnum Enum>
std::string NameOf(Enum value) {
  return ToLower(EnumName(value));
}
// Ignores case and surrounding blanks, so " gold" finds Gold. Throws when no name fits, which
// includes an empty one: callers that allow an empty name must test for it first.
template <NamedEnum Enum>
Enum Named(std::string_view name, std::string_view id, std::string_view fault) {
  constexpr auto kNames = EnumEntries(Enum{});
  const auto found =
      std::ranges::find_if(kNames, [&](const auto& each) { return EqualIgnoreCase(each.first, Trim(name)); });
  Require(found != kNames.end(), id, fault);
  return found->second;
}

MarketCurrencyType CurrencyOf(const LiveMarketItem& item) {
  return Named<MarketCurrencyType>(item.currency, item.id, "bilinmeyen para birimi.");
}

StarterPackRewardKind KindOf(const LiveMarketPack& pack, const LiveMarketExtra& extra) {
  return Named<StarterPackRewardKind>(extra.kind, pack.id, "bilinmeyen ekstra ödül türü.");
}

// Unlike currencies, the market must be written exactly: "Normal" is refused. The result refers to
// the catalogue in use, so whoever changes an offer through it changes what is for sale.
Offers& MarketOf(const LiveMarketItem& item) {
  const Market* market = std::ranges::find(kMarkets, item.market, &Market::name);
  Require(market != std::end(kMarkets), item.id, Format("bilinmeyen market '{0}'.", item.market));
  return Content().*market->offers;
}

// Has to find here whatever Named or MarketOf would throw for later, because Apply starts to
// overwrite the catalogues right afterwards. Only upper limits are tested: a price of
// 1,000,000,000,000 passes and one more does not, while negative numbers pass and are dealt with
// when the record is applied. An unknown id is no fault either.
void Check(const LiveMarketFile& file) {
  constexpr int64_t kMostMoney = 1'000'000'000'000;
  Require(file.items.size() <= 2000, {}, "Çok fazla ürün kaydı.");
  for (const LiveMarketItem& item : file.items) {
    Require(!item.id.empty(), {}, "Kimliksiz ürün kaydı.");
    MarketOf(item);
    Require(item.price <= kMostMoney, item.id, "fiyat çok büyük.");
    if (!item.currency.empty()) CurrencyOf(item);
    Require(item.amount <= 1'000'000, item.id, "adet çok büyük.");
  }
  Require(file.packs.size() <= 500, {}, "Çok fazla paket kaydı.");
  for (const LiveMarketPack& pack : file.packs) {
    Require(!pack.id.empty(), {}, "Kimliksiz paket kaydı.");
    Require(std::max(pack.gold, pack.pearl) <= kMostMoney, pack.id, "ödül çok büyük.");
    Require(pack.extras.size() <= 50, pack.id, "çok fazla ekstra ödül.");
    // Called only for its exception. Extras that are later passed over, for want of an id or an
    // amount, need a known kind too.
    for (const LiveMarketExtra& extra : pack.extras) KindOf(pack, extra);
  }
}

// These say whether there is such an offer or pack.
bool Apply(const LiveMarketItem& item) {
  MarketItemDefinition* offer = MarketOf(item).Find(item.id);
  if (!offer) return false;
  // When two records name the same offer, the later one wins, except where it leaves out price,
  // currency or amount: after 90 and then no price, the price is still 90.
  if (item.price >= 0) offer->price = item.price;
  if (!item.currency.empty()) offer->currencyType = CurrencyOf(item);
  if (item.amount > 0) offer->amountPerPurchase = item.amount;
  offer->outOfStock = item.outOfStock;
  offer->isNew = item.isNew;
  // Anything below -1 becomes -1, the value of a record without a rotation.
  offer->rotationGroup = std::max(item.rotation, -1);
  offer->isDeal = item.deal;
  offer->badge = Trim(item.badge);
  // Replaces the list, so texts of an earlier record for this offer do not pile up. The plain text
  // follows the others with an empty language, even if it is empty itself.
  offer->liveDescriptions = item.descs;
  offer->liveDescriptions.push_back({"", item.desc});
  return true;
}

bool Apply(const LiveMarketPack& changes) {
  StarterPackDefinition* pack = Content().starterPacks.Find(changes.id);
  if (!pack) return false;
  // A pack record replaces all rewards, unlike a price in an offer record. {"id":
  // "starter_pack_1", "gold": 200000} leaves 200,000 gold and no pearls, mojo, premium days, skin
  // or extras, and makes the pack one-time only.
  pack->oneTimeOnly = changes.oneTimeOnly;
  pack->goldReward = std::max<int64_t>(changes.gold, 0);
  pack->pearlReward = std::max<int64_t>(changes.pearl, 0);
  pack->mojoReward = std::max(changes.mojo, 0);
  pack->premiumDays = std::max(changes.premiumDays, 0);
  pack->specialSkinId = std::max(changes.skinId, 0);
  pack->extraRewards.clear();
  for (const LiveMarketExtra& extra : changes.extras) {
    if (!extra.id.empty() && extra.amount > 0)
      pack->extraRewards.push_back({KindOf(changes, extra), extra.id, extra.amount});
  }
  return true;
}

// A pack that cannot be given is not for sale. The rest of the file counts all the same: clients with older
// content read it as well.
void TakeOffSale(std::string_view packId) {
  // A pack is sold through an offer with the same id, which may stand in any of the markets, so
  // all of them are searched.
  for (const Market& market : kMarkets)
    if (MarketItemDefinition* offer = (Content().*market.offers).Find(packId)) offer->outOfStock = true;
}

// Clients with older content read the file as well, and pass over them in silence.
void NameUnknownIds(const LiveMarketFile& file) {
  const auto name = [](const std::string& id, std::string_view what) {
    LogWarning("[LiveMarket] '{}' diye bir {} yok: bu kayıt sayılmıyor.", id, what);
  };
  for (const LiveMarketItem& item : file.items)
    if (!MarketOf(item).Find(item.id)) name(item.id, "ürün");
  for (const LiveMarketPack& pack : file.packs)
    if (!Content().starterPacks.Find(pack.id)) name(pack.id, "paket");
}

// Whoever copies "goldReward" from the designers means "gold". A website may send more than counts here.
void NameUnknownMember(const std::string& json) {
  try {
    // The result is dropped; this stricter reading serves only to get the message about a member
    // that LiveMarketFile does not have.
    FromJson<LiveMarketFile>(json, JsonMembersAllowed::KnownOnly);
  } catch (const JsonError& error) {
    LogWarning("[LiveMarket] market.json: Yanlış yazılmış bir ad olabilir: {}.", error.what());
  }
}

// Empty when the pack can be given, and also when no pack has this id: NameUnknownIds reports
// those.
std::string FaultOf(const LiveMarketPack& changes) {
  const StarterPackDefinition* pack = Content().starterPacks.Find(changes.id);
  return pack ? PlayerStarterPackOnline::FaultOf(*pack) : "";
}

// Copies the catalogues on the first call and returns that copy ever after. The first call
// therefore has to come before anything is written over them, or changed values would pass for the
// designers'.
const Designers& DesignersValues() {
  if (!*designers) {
    const Catalogues& content = Content();
    std::vector<Offers> markets;
    for (const Market& market : kMarkets) markets.push_back(content.*market.offers);
    designers->emplace(std::move(markets), content.starterPacks);
  }
  return **designers;
}

LiveMarketNews NewsOf(const std::string& packed) {
  return {Bytes(packed.begin(), packed.end())};
}

}  // namespace

Event<>& LiveMarket::Changed() {
  return *changed;
}

void LiveMarket::Apply(std::string_view json) {
  Require(json.size() <= kLongestText, {}, "Dosya çok büyük.");
  // A blank text becomes a file without records and with version 0, which leaves just the
  // designers' values.
  const LiveMarketFile file = IsBlank(json) ? LiveMarketFile{} : FromJson<LiveMarketFile>(json);
  Check(file);
  Catalogues& content = Content();
  // Must stay ahead of the loop below: on the first Apply this is what takes the copy.
  const Designers& before = DesignersValues();
  // Starting afresh is what brings back the old price of an offer whose record has gone from the
  // file.
  for (size_t i = 0; i < std::size(kMarkets); ++i) content.*kMarkets[i].offers = before.markets[i];
  content.starterPacks = before.packs;
  int found = 0;
  // The :: is needed, since a plain Apply would mean this method. Each call adds 1 if the id
  // exists, so the log counts the records that took effect.
  for (const LiveMarketItem& item : file.items) found += ::Apply(item);
  for (const LiveMarketPack& pack : file.packs) found += ::Apply(pack);
  // Comes after all records, because an offer record sets outOfStock itself and could otherwise
  // put the pack back on sale. Only packs named in the file are examined.
  for (const LiveMarketPack& pack : file.packs)
    if (!FaultOf(pack).empty()) TakeOffSale(pack.id);
  LogInfo("[LiveMarket] Katalog sürüm {} uygulandı ({} kayıt).", file.version, found);
  *live = file;
  // Raised last, so that listeners already find the new catalogues and the new Version.
  Changed().Raise();
}

int32_t LiveMarket::Version() {
  return live->version;
}

// ---- The server looks at the file

void LiveMarket::OnStart() {
  if (!Network::Current().IsServer()) return;
  // Set before the file is followed, so that a captain gets a readable message even if no file was
  // ever taken. It expands to an empty text, which puts the client back to the designers' values.
  packed_ = GzipCompress("");
  const auto take = [this](const std::optional<std::string>& text) { TakeFile(text); };
  const auto refuse = [this](const std::string& fault, bool isOldKept) { RefuseFile(fault, isOldKept); };
  LiveFile::Follow(*this, {File(), take, refuse});
  // Only now, so that a refusal during Follow counts as one at the start and RefuseFile raises its
  // signal too.
  hasStarted_ = true;
  // Also when there is none: the client may still have that of its last voyage.
  OnlineAccounts::Events().loggedIn.Subscribe(*this, [this](const Object& ship) {
    // A ship without a connection has nobody to send to.
    if (Connection* captain = Captain::Of(ship).ship->owner())
      Network::Current().SendTo(*captain, NewsOf(packed_));
  });
}

Path LiveMarket::File() {
  return LiveConfig::Dir() / "market.json";
}

void LiveMarket::TakeFile(const std::optional<std::string>& text) {
  const std::string json = text.value_or("");
  // A missing file counts as an empty text. Without a file at the start both sides are empty, and
  // nothing is applied or logged. After ServerWriteAndApply the text is already in applied_, so
  // finding it in the file does not apply and send it a second time.
  if (json != applied_) {
    Take(json);
    if (!text) LogInfo("[LiveMarket] market.json kaldırıldı — fabrika fiyatlarına dönüldü.");
  }
  // Also for a text that was applied already, so that one from the website is examined once it is
  // found in the file.
  if (!IsBlank(json)) InBackground([json] { NameUnknownMember(json); });
}

void LiveMarket::RefuseFile(const std::string& fault, bool isOldKept) {
  const std::string_view counts = isOldKept ? "önceki katalog" : "oyunun kendi fiyatları";
  LogError("[LiveMarket] market.json uygulanmadı, {} geçerli: {}", counts, fault);
  ServerAuditLog::Log("market.live_error", AuditSeverity::Warn, 0, "",
                      Format("market.json uygulanmadı: {0}", fault), "system");
  // While the server runs, the log and the trail are enough. A start with a faulty file raises an
  // alert as well.
  if (hasStarted_) return;
  ServerAuditLog::Signal(
      "market.live_error", 0, "",
      Format("Sunucu bozuk bir market.json ile açıldı ({0}). Düzeltilene kadar {1} geçerli.", fault, counts),
      AuditSeverity::Alert);
}

void LiveMarket::Take(std::string json) {
  // First, because it throws on a faulty text: packed_, applied_ and the clients then all stay
  // with the previous one.
  Apply(json);
  packed_ = GzipCompress(json);
  // Moves the text away, so whatever still needs json has to stand above this line.
  applied_ = std::move(json);
  // Reaches those who are connected now; whoever logs in later gets packed_ through the
  // subscription in OnStart.
  Network::Current().SendToAll(NewsOf(packed_));
  NameUnknownIds(*live);
  // Runs for each text that is taken, so a pack that still cannot be given is signalled again
  // after every change to the file.
  for (const LiveMarketPack& pack : live->packs) {
    const std::string fault = FaultOf(pack);
    if (fault.empty()) continue;
    LogError("[LiveMarket] {}: {}. Satışta değil, ödenmiş olanlar bekliyor.", pack.id, fault);
    ServerAuditLog::Signal("market.pack_rests", 0, "",
                           Format("market.json'daki '{0}' paketi verilemez: {1}. Düzeltilene kadar satışta "
                                  "değil, ödenmiş olanlar bekliyor.",
                                  pack.id, fault),
                           AuditSeverity::Alert, TrailData({{"pack", pack.id}}));
  }
}

void LiveMarket::ServerWriteAndApply(const std::string& json) {
  // Applied before it is written: a faulty text throws here and the file stays as it was.
  Take(json);
  Program::Current().files.WriteAtomicAsync(File(), json);
}

// ---- The website shows it

namespace {

// The part of an offer that is shown twice, as it is today and as the designers had it. ValuesOf
// fills it by position, so both must keep the same order.
struct OfferValues {
  int64_t price = 0;
  std::string currency;
  int32_t amount = 0;
  bool outOfStock = false, isNew = false;
  int32_t rotation = 0;
};
JSON_RECORD(OfferValues, price, currency, amount, outOfStock, isNew, rotation)

OfferValues ValuesOf(const MarketItemDefinition& offer) {
  return {offer.price, NameOf(offer.currencyType), offer.amountPerPurchase, offer.outOfStock,
          offer.isNew, offer.rotationGroup};
}

struct ShownOffer {
  std::string market, id, name, desc;
  int64_t price = 0;
  std::string currency;
  int32_t amount = 0;
  bool outOfStock = false, isNew = false;
  int32_t rotation = 0;
  bool deal = false;
  std::string badge;
  bool overridden = false;
  OfferValues base;
};
JSON_RECORD(ShownOffer, market, id, name, desc, price, currency, amount, outOfStock, isNew, rotation, deal,
            badge, overridden, base)

struct PackValues {
  bool oneTimeOnly = true;
  int64_t gold = 0, pearl = 0;
  int32_t mojo = 0, premiumDays = 0, skinId = 0;
  std::vector<LiveMarketExtra> extras;
};
JSON_RECORD(PackValues, oneTimeOnly, gold, pearl, mojo, premiumDays, skinId, extras)

PackValues ValuesOf(const StarterPackDefinition& pack) {
  PackValues values{pack.oneTimeOnly, pack.goldReward,  pack.pearlReward,
                    pack.mojoReward,  pack.premiumDays, pack.specialSkinId};
  for (const StarterPackExtraReward& each : pack.extraRewards)
    values.extras.push_back({NameOf(each.kind), each.itemId, each.amount});
  return values;
}

// Both sets of values are complete, so the website can compare them member by member.
struct ShownPack {
  std::string id, name;
  PackValues now, base;
};
JSON_RECORD(ShownPack, id, name, now, base)

struct ShownCatalogue {
  int32_t version = 0;
  std::vector<ShownOffer> items;
  std::vector<ShownPack> packs;
};
JSON_RECORD(ShownCatalogue, version, items, packs)

}  // namespace

std::string LiveMarket::CatalogJson() {
  const Designers& before = DesignersValues();
  const Catalogues& content = Content();
  // Market and id together, because one id may be on offer in several markets. An offer counts as
  // overridden as soon as a record names it, even if the values are the same.
  std::set<std::pair<std::string, std::string>> changedOffers;
  for (const LiveMarketItem& each : live->items) changedOffers.emplace(each.market, each.id);
  ShownCatalogue all{live->version, {}, {}};
  for (size_t i = 0; i < std::size(kMarkets); ++i) {
    const std::string market(kMarkets[i].name);
    // Goes through the catalogue and not through the records, so a record with an unknown id shows
    // up nowhere.
    for (const MarketItemDefinition& offer : content.*kMarkets[i].offers) {
      const OfferValues values = ValuesOf(offer);
      // An offer that the designers' copy lacks is shown with its present values as the base;
      // packs below are treated the same way.
      const MarketItemDefinition* was = before.markets[i].Find(offer.itemId);
      all.items.push_back({market, offer.itemId, MarketItemTexts::Name(offer),
                           MarketItemTexts::WithWeeklyLimit(offer.description, offer.itemId), values.price,
                           values.currency, values.amount, values.outOfStock, values.isNew, values.rotation,
                           offer.isDeal, offer.badge, changedOffers.contains({market, offer.itemId}),
                           was ? ValuesOf(*was) : values});
    }
  }
  for (const StarterPackDefinition& pack : content.starterPacks) {
    const StarterPackDefinition* was = before.packs.Find(pack.packId);
    all.packs.push_back({pack.packId, pack.displayName, ValuesOf(pack), ValuesOf(was ? *was : pack)});
  }
  return ToJson(all);
}

// ---- The client applies what it says

void LiveMarket::OnCreate() {
  Network::Current().OnMessageFromServer<LiveMarketNews>([](const LiveMarketNews& news) {
    // Only a view of the message's bytes, so it must not be kept beyond this handler.
    const std::string_view packed(reinterpret_cast<const char*>(news.catalogue.data()),
                                  news.catalogue.size());
    // The same limit as in Apply, so every text that the server accepted can be expanded here.
    Apply(GzipExpand(packed, kLongestText));
  });
}
