#include "game/store/PlayerRedeemOnline.h"

#include <algorithm>
#include <map>

#include "base/Text.h"
#include "common/Captain.h"
#include "common/PlayerText.h"
#include "common/content/Catalogue.h"
#include "common/content/PurchaseDefinitions.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ServerTextTranslator.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/TrailData.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/ProgramLocal.h"
#include "game/economy/Delivery.h"
#include "game/social/InviteCodes.h"
#include "game/social/PlayerInviteOnline.h"
#include "game/store/RedeemCodes.h"

namespace {

// Nobody guesses codes: five tries in ten seconds, and after ten wrong ones a pause.
struct Tries {
  double since = -1e9, wrongSince = -1e9, lockedUntil = 0;
  int count = 0, wrong = 0;
};
const ProgramLocal<std::map<int32_t, Tries>> tries;
constexpr double kPause = 600;
// Begins the answer to a friend's code; the key of a text follows.
constexpr char kOfInvites = '@';

std::string UsedKey(const std::string& code) {
  return "Redeem_" + PlayerSaveUtility::CleanKey(code);
}

}  // namespace

std::vector<std::string> PlayerRedeemOnline::ActiveCodes() {
  std::vector<std::string> active;
  for (const RedeemCodeDefinition& each : ContentOf<Catalogue<RedeemCodeDefinition>>()) {
    const std::string code = ToUpper(Trim(each.code));
    if (!code.empty() && !RedeemCodes::IsExpired(each) && std::ranges::count(active, code) == 0)
      active.push_back(code);
  }
  return active;
}

void PlayerRedeemOnline::CmdRedeemCode(std::string code) {
  constexpr size_t kLongest = 64;
  const int32_t account = Captain::AccountToSave(object());
  code = ToUpper(PlayerText(code, kLongest));
  if (code.empty() || account < 1 || !MayTry(account)) return;
  const RedeemCodeDefinition* definition = RedeemCodes::Find(code);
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
  if (RedeemCodes::IsExpired(*definition))
    return Answer(false, L("REDEEM_CODE_EXPIRED", "Bu kodun süresi dolmuş!"));
  if (PlayerSaveUtility::LoadInt(account, UsedKey(code)) > 0)
    return Answer(false, L("REDEEM_ALREADY_USED", "Bu kodu zaten kullandınız!"));
  Redeem(account, *definition, code);
}

void PlayerRedeemOnline::Redeem(int32_t accountId, const RedeemCodeDefinition& definition,
                                const std::string& code) {
  const RedeemCodes::Gifts gifts = RedeemCodes::GiftsOf(definition);
  // Its author has mistyped all of it, and may still mend that.
  if (gifts.goods.empty()) return Answer(false, L("MARKET_ERROR_GENERIC", "Hata!"));
  const auto context = ActivityLog::Context("redeem_code", code);
  DeliveryResult result = DeliveryResult::NotNow;
  PlayerSaveUtility::SaveTogether([&] {
    result = Delivery::Give(object(), gifts.goods);
    if (result == DeliveryResult::Given) PlayerSaveUtility::SaveInt(accountId, UsedKey(code), 1);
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
