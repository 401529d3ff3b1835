#include "game/social/view/GuildBankPageUI.h"

#include <algorithm>

#include "base/Numbers.h"
#include "common/localization/HudUi.h"
#include "common/windows/HudElements.h"
#include "common/windows/PaysOnEnter.h"
#include "common/windows/RestsUntilAnswered.h"
#include "common/windows/RewardMessageUI.h"
#include "game/social/view/OwnGuild.h"

namespace {

constexpr float kTop = 40, kLine = 46, kHeight = 281, kGap = 10;

int64_t NumberIn(const Ref<UiTextField>& field) {
  return ParseInt64(field->text()).value_or(0);
}

UiRect& AddCard(UiRect& page, std::string_view turkish, std::string_view english, float x, float y,
                float width) {
  UiRect& card = KitWindow::Box(UiKit::Img(std::string(english), page, "card").rect(), x, y, width, kHeight);
  KitWindow::Section(card, turkish, english, 14, 8, -14);
  return card;
}

// A whole number, with a sign of what it counts.
UiTextField& AddNumber(UiRect& card, const char* name, float line, std::string hint, std::string_view icon,
                       OwnedCall onEnter) {
  constexpr int kMostDigits = 15;
  const float y = kTop + kLine * line, left = icon.empty() ? 14 : 52;
  if (!icon.empty()) {
    UiImage& picture = UiKit::Img("Icon", card);
    picture.sprite = Sprites::Load(icon);
    picture.keepsAspect = true;
    KitWindow::Box(picture.rect(), 14, y + 4, 30, 30);
  }
  UiTextField& field = UiKit::Input(name, card, std::move(hint), std::move(onEnter));
  field.isWholeNumber = true;
  field.limit = kMostDigits;
  field.object().Add<PaysOnEnter>();
  KitWindow::Box(field.rect(), left, y, -14, 38);
  return field;
}

UiButton& AddAction(UiRect& card, const char* name, std::string text, OwnedCall onClick) {
  UiButton& button = UiKit::Btn(name, card, std::move(text), UiKit::Variant::Primary, std::move(onClick), 16);
  button.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 14}, {card.Size().x - 28, 40});
  return button;
}

}  // namespace

void GuildBankPageUI::Build(UiRect& page) {
  constexpr float kLeft = 390, kRight = kLeft + kGap, kLower = kHeight + kGap;
  BuildDonation(AddCard(page, "Kasaya bağış", "Donate to treasury", 0, 0, kLeft));
  BuildPayment(AddCard(page, "Üyeye ödeme", "Pay a member", 0, kLower, kLeft));
  BuildTax(AddCard(page, "Vergi oranı", "Tax rate", kRight, 0, 350));
  UiLabel& help = UiKit::Txt(
      "TaxHelp", AddCard(page, "Bilgi", "Info", kRight, kLower, 350),
      HudUi::L("Vergi her gün üyelerin sahip olduğu tüm altından otomatik kesilir ve filo kasasına eklenir. "
               "Kasadan üyelere ödeme yalnızca yetkililer yapabilir.",
               "Tax is taken automatically every day from all the gold members own and added to the guild "
               "treasury. Only officers can pay members from the treasury."),
      15, UiKit::Text, {TextSide::Left, TextHeight::Top});
  help.style.wraps = true;
  help.style.minSize = 11;
  KitWindow::Box(help.rect(), 14, kTop, -14, -14);
}

// ---- In

void GuildBankPageUI::BuildDonation(UiRect& card) {
  UiButton& button = RestsUntilAnswered::On(
      AddAction(card, "DonateButton", HudUi::L("Bağış Yap", "Donate"), {*this, [this] { Donate(); }}));
  const OwnedCall donate = {*this, [&button] { RestsUntilAnswered::PressIfAwake(button); }};
  gold_ = AddNumber(card, "DonateGoldInput", 0, HudUi::L("Altın", "Gold"), "Icons/gold", donate);
  pearl_ = AddNumber(card, "DonatePearlInput", 1, HudUi::L("İnci", "Pearl"), "Icons/pearl", donate);
}

void GuildBankPageUI::Donate() {
  const int64_t gold = NumberIn(gold_), pearl = NumberIn(pearl_);
  if (gold < 1 && pearl < 1) return RewardMessageUI::Notify(HudUi::L("Miktar gir.", "Enter an amount."));
  AskGuild<&PlayerGuildOnline::CmdDonate>(gold, pearl);
}

void GuildBankPageUI::BuildTax(UiRect& card) {
  const OwnedCall set = {*this, [this] { SetTax(); }};
  tax_ = AddNumber(card, "TaxPercentInput", 0, "", "", set);
  AddAction(card, "TaxSetButton", HudUi::L("Vergiyi Belirle", "Set Tax"), set);
}

void GuildBankPageUI::SetTax() {
  // The hint there is the present rate, and nothing typed is no new one.
  if (tax_->text().empty()) return RewardMessageUI::Notify(HudUi::L("Miktar gir.", "Enter an amount."));
  AskGuild<&PlayerGuildOnline::CmdSetTax>(static_cast<int32_t>(std::clamp<int64_t>(NumberIn(tax_), 0, 100)));
  tax_->SetSilently("");
}

// ---- Out

void GuildBankPageUI::BuildPayment(UiRect& card) {
  UiButton& button = RestsUntilAnswered::On(
      AddAction(card, "PayButton", HudUi::L("Ödeme Yap", "Pay"), {*this, [this] { PayMember(); }}));
  const OwnedCall pay = {*this, [&button] { RestsUntilAnswered::PressIfAwake(button); }};
  member_ = AddNumber(card, "PayMemberIdInput", 0, HudUi::L("Üyenin ID'si", "Member's ID"), "", pay);
  payment_ = AddNumber(card, "PayGoldInput", 1, HudUi::L("Altın", "Gold"), "Icons/gold", pay);
  UiLabel& payee = UiKit::Txt("Payee", card, "", 15, UiKit::Title, {TextSide::Center, TextHeight::Middle});
  payee.style.readsTags = false;
  KitWindow::Box(payee.rect(), 14, kTop + 2 * kLine, -14, 28);
  payee_ = payee;
}

void GuildBankPageUI::PayMember() {
  const int64_t gold = NumberIn(payment_);
  const auto member = ParseInt(member_->text());
  if (!member || *member < 1 || gold < 1)
    return RewardMessageUI::Notify(HudUi::L("ID ve miktar gir.", "Enter an ID and an amount."));
  AskGuild<&PlayerGuildOnline::CmdPayMember>(*member, gold);
}

void GuildBankPageUI::Refresh() {
  const auto* own = OfOwnShip<PlayerGuildOnline>();
  const auto* books = OfOwnShip<PlayerGuildBooksOnline>();
  if (!own || !books) return;
  tax_->placeholder->text = HudUi::Percent(std::to_string(books->taxPercent));
  // A payment cannot be taken back, so its payee is named before it is made.
  const auto payee = std::ranges::find(own->members, NumberIn(member_), &GuildMemberSnapshot::accountId);
  payee_->text = payee != own->members.end() ? payee->playerName
                 : member_->text().empty()
                     ? ""
                     : LocalizationManager::L("GUILD_ERROR_TARGET_NOT_MEMBER", "Hedef filo üyesi değil.");
}
