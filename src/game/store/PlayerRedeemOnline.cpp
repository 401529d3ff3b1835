#include "game/store/PlayerRedeemOnline.h"

#include <algorithm>
#include <map>

#include "base/Format.h"
#include "base/Log.h"
#include "base/Text.h"
#include "base/Time.h"
#include "common/Captain.h"
#include "common/PlayerText.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/PurchaseDefinitions.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ServerTextTranslator.h"
#include "common/operators/LiveConfig.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/TrailData.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/ProgramLocal.h"
#include "game/economy/Delivery.h"
#include "game/social/InviteCodes.h"
#include "game/social/PlayerInviteOnline.h"

namespace {

const auto L = &LocalizationManager::L;

// Nobody guesses codes: five tries in ten seconds, and after ten wrong ones a pause.
struct Tries {
  double since = -1e9, wrongSince = -1e9, lockedUntil = 0;
  int count = 0, wrong = 0;
};
const ProgramLocal<std::map<int32_t, Tries>> tries;
constexpr double kPause = 600;
// Begins the answer to a friend's code; the key of a text follows.
constexpr char kOfInvites = '@';

const RedeemCodeDefinition* FindCode(const std::string& code) {
  if (const RedeemCodeDefinition* live = LiveConfig::GetCode(code)) return live;
  const auto& builtIn = ContentOf<Catalogue<RedeemCodeDefinition>>();
  const auto found = std::ranges::find_if(
      builtIn, [&code](const RedeemCodeDefinition& each) { return ToUpper(Trim(each.code)) == code; });
  return found == builtIn.end() ? nullptr : &*found;
}

bool IsExpired(const RedeemCodeDefinition& definition) {
  const std::string_view date = Trim(definition.expiryDate);
  if (date.empty()) return false;
  for (const char* form : {"yyyy-MM-dd", "yyyy-MM-dd HH:mm", "yyyy-MM-ddTHH:mm:ss", "yyyy-MM-dd HH:mm:ss",
                           "yyyy-MM-ddTHH:mm:ssZ", "dd.MM.yyyy", "dd.MM.yyyy HH:mm"}) {
    if (const auto end = ParseTime(date, form)) return Clock::Current().UtcNow() > *end;
  }
  LogWarning("[Redeem] Son kullanma tarihi okunamadı, kod süresiz sayılıyor: {}", date);
  return false;
}

std::string KeyOf(const std::string& code) {
  return "Redeem_" + PlayerSaveUtility::CleanKey(code);
}

// What the code gives, and the lines that tell it.
struct Gifts {
  std::vector<Goods> goods;
  std::string summary;

  void Add(Goods each, std::string_view key, std::string_view turkish, const std::string& name = {}) {
    if (each.amount < 1) return;
    summary += "\n" + FormatOrRaw(L(key, turkish), Grouped(each.amount), name);
    goods.push_back(std::move(each));
  }
};

Gifts GiftsOf(const RedeemCodeDefinition& definition) {
  Gifts gifts;
  gifts.Add({Goods::Gold, definition.goldReward}, "CHEST_GOLD_REWARD", "+{0} Altın");
  gifts.Add({Goods::Pearl, definition.pearlReward}, "CHEST_PEARL_REWARD", "+{0} İnci");
  gifts.Add({Goods::Mojo, definition.mojoReward}, "REDEEM_MOJO_REWARD", "+{0} Mojo");
  gifts.Add({Goods::Coin, definition.coinReward}, "REDEEM_COIN_REWARD", "+{0} Coin");
  if (const std::string_view id = Trim(definition.premiumRewardId); !id.empty()) {
    if (const PremiumDefinition* premium = PremiumDatabase::Get(id))
      gifts.Add({Goods::PremiumDays, premium->days}, "REDEEM_PREMIUM_REWARD", "+{0} Gün Premium");
    else
      LogWarning("[Redeem] Premium tanımı bulunamadı: '{}'", id);
  }
  for (const RedeemItemReward& reward : definition.itemRewards) {
    const auto goods = Goods::Named(Trim(reward.itemId), reward.amount);
    if (goods)
      gifts.Add(*goods, "REDEEM_ITEM_REWARD", "+{0}x {1}", goods->Name());
    else
      LogWarning("[Redeem] '{}' hiçbir katalogda bulunamadı!", reward.itemId);
  }
  return gifts;
}

}  // namespace

std::vector<std::string> PlayerRedeemOnline::ActiveCodes() {
  std::vector<std::string> active;
  for (const RedeemCodeDefinition& each : ContentOf<Catalogue<RedeemCodeDefinition>>()) {
    const std::string code = ToUpper(Trim(each.code));
    if (!code.empty() && !IsExpired(each) && std::ranges::count(active, code) == 0) active.push_back(code);
  }
  return active;
}

void PlayerRedeemOnline::CmdRedeemCode(std::string code) {
  constexpr size_t kLongest = 64;
  const int32_t account = Captain::AccountToSave(object());
  code = ToUpper(PlayerText(code, kLongest));
  if (code.empty() || account < 1 || !MayTry(account)) return;
  const RedeemCodeDefinition* definition = FindCode(code);
  auto* invites = Sibling<PlayerInviteOnline>();
  if (!definition && invites && InviteCodes::TryDecode(code)) {
    invites->ServerEnterCode(code, [this](std::string_view key) {
      Answer(PlayerInviteOnline::IsGoodNews(key), kOfInvites + std::string(key));
    });
    return;
  }
  if (!definition) {
    NoteInvalid(account, code);
    return Answer(false, L("REDEEM_INVALID_CODE", "Geçersiz kod!"));
  }
  if (IsExpired(*definition)) return Answer(false, L("REDEEM_CODE_EXPIRED", "Bu kodun süresi dolmuş!"));
  if (PlayerSaveUtility::LoadInt(account, KeyOf(code)) > 0)
    return Answer(false, L("REDEEM_ALREADY_USED", "Bu kodu zaten kullandınız!"));
  Redeem(account, *definition, code);
}

void PlayerRedeemOnline::Redeem(int32_t accountId, const RedeemCodeDefinition& definition,
                                const std::string& code) {
  const Gifts gifts = GiftsOf(definition);
  // Its author has mistyped all of it, and may still mend that.
  if (gifts.goods.empty()) return Answer(false, L("MARKET_ERROR_GENERIC", "Hata!"));
  const auto context = ActivityLog::Context("redeem_code", code);
  DeliveryResult result = DeliveryResult::NotNow;
  PlayerSaveUtility::SaveTogether([&] {
    result = Delivery::Give(object(), gifts.goods);
    if (result == DeliveryResult::Given) PlayerSaveUtility::SaveInt(accountId, KeyOf(code), 1);
  });
  if (result == DeliveryResult::NoRoom) {
    return Answer(false, HudUi::Pack("Kodun ödülleri deponuza sığmıyor. Yer açıp tekrar deneyin; kod "
                                     "kullanılmadı.",
                                     "This code's rewards do not fit your storage. Free some space and "
                                     "retry; the code was not used."));
  }
  if (result != DeliveryResult::Given) return Answer(false, L("MARKET_ERROR_GENERIC", "Hata!"));
  ActivityLog::Event(this, "player.redeem", "Kod kullandı: " + code, AuditSeverity::Notice,
                     TrailData({{"code", code}}));
  Answer(true, L("REDEEM_SUCCESS_TITLE", "Kod başarıyla kullanıldı!") + gifts.summary);
}

// ---- Guessing

bool PlayerRedeemOnline::MayTry(int32_t accountId) {
  constexpr double kBurst = 10;
  constexpr int kMostInBurst = 5;
  const double now = Clock::Current().UnscaledTime();
  Tries& own = (*tries)[accountId];
  if (now < own.lockedUntil) {
    Answer(false, HudUi::Pack("Çok fazla geçersiz kod denedin. Lütfen birkaç dakika sonra tekrar dene.",
                              "Too many invalid codes. Please try again in a few minutes."));
    return false;
  }
  if (now - own.since > kBurst) {
    own.since = now;
    own.count = 0;
  }
  return ++own.count <= kMostInBurst;
}

void PlayerRedeemOnline::NoteInvalid(int32_t accountId, const std::string& code) {
  constexpr int kMostWrong = 10;
  const double now = Clock::Current().UnscaledTime();
  Tries& own = (*tries)[accountId];
  if (now - own.wrongSince > kPause) {
    own.wrongSince = now;
    own.wrong = 0;
  }
  if (++own.wrong < kMostWrong) return;
  own.wrong = 0;
  own.lockedUntil = now + kPause;
  ActivityLog::Event(this, "redeem.locked", "Çok fazla geçersiz kod denemesi; son: " + code,
                     AuditSeverity::Warn);
}

// ---- The answer

void PlayerRedeemOnline::Answer(bool isGiven, std::string message) {
  if (connection()) ToOwner<&PlayerRedeemOnline::TargetRedeemResult>(isGiven, std::move(message));
}

void PlayerRedeemOnline::TargetRedeemResult(bool isGiven, std::string message) {
  answered.Raise(isGiven, message.starts_with(kOfInvites) ? PlayerInviteOnline::Message(message.substr(1))
                                                          : ServerTextTranslator::Translate(message));
}
