// What invites tell the player.
#include <algorithm>

#include "base/Format.h"
#include "common/content/Catalogue.h"
#include "common/content/Goods.h"
#include "common/content/ShipSkinDefinition.h"
#include "common/localization/ItemNameLocalizer.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ShipSkinNames.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/UIAudioManager.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/social/PlayerInviteOnline.h"

namespace {

constexpr std::pair<std::string_view, std::string_view> kMessages[] = {
    {"INVITE_OK_ENTERED", "Davet kodu kabul edildi! Hoş geldin hediyen:"},
    {"INVITE_OK_CLAIMED", "Ödül alındı:"},
    {"INVITE_NEW_FRIEND", "Bir arkadaşın davet kodunu girdi! Seviye 5'e ulaşınca davetin sayılacak."},
    {"INVITE_FRIEND_QUALIFIED", "Davet ettiğin bir arkadaşın seviye 5'e ulaştı — davetin sayıldı!"},
    {"INVITE_ERR_NOT_READY", "Bilgilerin yükleniyor, birazdan tekrar dene."},
    {"INVITE_ERR_ALREADY", "Zaten bir davet kodu kullandın."},
    {"INVITE_ERR_NOT_NEW", "Davet kodu sadece yeni açılan hesaplarda girilebilir."},
    {"INVITE_ERR_TOO_LATE", "Davet kodu girme süren doldu (sadece hesabın yeniyken ve seviye 5'ten önce)."},
    {"INVITE_ERR_BAD_CODE", "Geçersiz davet kodu."},
    {"INVITE_ERR_OWN_CODE", "Kendi davet kodunu giremezsin."},
    {"INVITE_ERR_CIRCULAR", "Bu oyuncuyu sen davet ettin — onun kodunu giremezsin."},
    {"INVITE_ERR_NO_SPACE", "Ödül deponuza sığmıyor. Yer açıp tekrar deneyin; hakkın korunuyor."},
    {"INVITE_ERR_CLAIMED", "Bu ödülü zaten aldın."},
    {"INVITE_ERR_LOCKED", "Bu ödül için yeterli sayılan arkadaşın yok."},
};

}  // namespace

std::string PlayerInviteOnline::Message(std::string_view key, int32_t tier) {
  const auto* message =
      std::ranges::find(kMessages, key, &std::pair<std::string_view, std::string_view>::first);
  if (message == std::end(kMessages)) return std::string(key);
  const std::string text = L(key, message->second);
  const auto& rules = ContentOf<InviteDatabase>();
  const auto* claimed = rules.GetTier(tier);
  if (key == "INVITE_OK_ENTERED") return text + ' ' + RewardText(rules.welcomeReward);
  return key == "INVITE_OK_CLAIMED" && claimed ? text + ' ' + RewardText(claimed->reward) : text;
}

bool PlayerInviteOnline::IsGoodNews(std::string_view key) {
  return !key.starts_with("INVITE_ERR");
}

std::string PlayerInviteOnline::RewardText(const InviteDatabase::Reward& reward) {
  std::string text;
  const auto add = [&text](const std::string& part) { text += (text.empty() ? "" : " + ") + part; };
  if (const auto* skin = PlayerShipSkinOnline::GetSkin(reward.specialSkinId))
    add(FormatOrRaw(L("INVITE_R_SKIN", "Özel Tasarım: {0}"), ShipSkinNames::Localized(skin->skinName)));
  if (reward.pearl > 0) add(FormatOrRaw(L("INVITE_R_PEARL", "{0} İnci"), Grouped(reward.pearl)));
  if (reward.gold > 0) add(FormatOrRaw(L("INVITE_R_GOLD", "{0} Altın"), Grouped(reward.gold)));
  for (const auto& item : reward.items) {
    if (const auto goods = Goods::Named(item.itemId, item.amount); goods && item.amount > 0)
      add(Format("{0}x {1}", Grouped(item.amount), ItemNameLocalizer::LocalizeName(goods->Name())));
  }
  return text;
}

void PlayerInviteOnline::TargetResult(std::string key, int32_t tier) {
  const std::string message = Message(key, tier);
  answered.Raise(IsGoodNews(key), message);
  if (IsGoodNews(key)) UIAudioManager::Play("SFX/quest_done");
  RewardMessageUI::Notify(message);
}
