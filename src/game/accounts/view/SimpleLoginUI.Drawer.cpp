#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/SleepsAtFirst.h"
#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "game/accounts/view/SimpleLoginUI.h"

namespace {

using Account = SavedAccountStore::Account;

constexpr float kPanelWidth = 300, kContentWidth = 252, kRowHeight = 58, kRowStep = 66;
// How much shorter than the login panel the drawer is at each end, and what it needs besides its rows.
constexpr float kDrawerInset = 18, kHeaderHeight = 114, kFooterHeight = 140;
constexpr Vec2 kTabSize = {40, 168};
constexpr float kTabCorner = 19;
constexpr float kSeconds = 0.32f;
constexpr Color kNeedsPassword = {1, 0.55f, 0.3f, 1};

UiRect& AtTop(UiRect& rect, float y, Vec2 size) {
  return rect.Put({0.5f, 1}, {0.5f, 1}, {0, -y}, size);
}
UiRect& AtBottom(UiRect& rect, float y, Vec2 size) {
  return rect.Put({0.5f, 0}, {0.5f, 0}, {0, y}, size);
}

UiLabel& AddText(std::string name, UiRect& parent, float size, float minSize, Color color,
                 TextAlign align = kCentred) {
  UiLabel& label = UiKit::Txt(std::move(name), parent, "", size, color, align);
  label.style.minSize = minSize;
  return label;
}

UiRect& AddLine(std::string name, UiRect& parent, Color color) {
  UiImage& line = UiKit::Img(std::move(name), parent);
  line.color = color;
  return line.rect();
}

}  // namespace

// ---- Building

void SimpleLoginUI::BuildSavedAccountsPanel(UiRect& form, const UiRect& loginPanel) {
  Drawer& drawer = drawer_;
  UiRect& panel = UiRect::Add(form, "SavedAccountsPanel");
  panel.object().SetSiblingIndex(loginPanel.object().SiblingIndex());
  drawer.panel = panel;
  // It stands on its lower edge and grows upwards, so that its button stays under the player's hand.
  const Vec2 size = loginPanel.Size();
  const Vec2 foot =
      loginPanel.anchoredPosition + (Vec2{0.5f, 0} - loginPanel.pivot) * size + Vec2{0, kDrawerInset};
  const float height = size.y - 2 * kDrawerInset;
  panel.Put(loginPanel.anchorMin, {0.5f, 0}, {}, {kPanelWidth, height});
  drawer.openAt = foot + Vec2{size.x / 2 + 14 + kPanelWidth / 2, 0};
  drawer.closedAt = foot + Vec2{size.x / 2 - 6 - kPanelWidth / 2, 0};

  UiImage& body = UiKit::Img("Body", panel, "win_bg", true);
  body.rect().Stretch();
  body.object().Add<UiFade>();
  drawer.body = body.rect();

  // Not part of the body: it stays when the body is hidden.
  UiImage& tab = UiKit::Img("DrawerTab", panel, "win_bg", true);
  tab.rect().Put({1, 0}, {0, 0.5f}, {-6, height / 2}, kTabSize);
  UiButton& tabButton = tab.object().Add<UiButton>();
  tabButton.target = tab;
  tabButton.colors.hovered = {1.15f, 1.1f, 0.95f, 1};
  tabButton.colors.pressed = {0.8f, 0.8f, 0.8f, 1};
  tabButton.onClick.Subscribe(*this, [this] { ToggleDrawer(); });
  UiLabel& tabLabel = AddText("Label", tab.rect(), 13, 0, Gold);
  tabLabel.rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, {6, 0}, {130, 28});
  tabLabel.object().SetLocalRotation(-90);
  tabLabel.style.bold = true;
  tabLabel.style.characterSpacing = 4;
  drawer.tab = tabLabel;

  UiRect& inside = body.rect();
  UiLabel& title = AddText("Title", inside, 24, 14, Gold);
  AtTop(title.rect(), 22, {kContentWidth, 32});
  title.style.bold = true;
  drawer.title = title;
  AtTop(AddLine("TitleRule", inside, Gold.WithAlpha(0.55f)), 60, {kContentWidth * 0.55f, 1.5f});
  drawer.subtitle = AddText("Subtitle", inside, 14, 10, {1, 1, 1, 0.62f});
  AtTop(drawer.subtitle->rect(), 68, {kContentWidth, 20});
  drawer.count = AddText("Count", inside, 12, 0, Gold.WithAlpha(0.8f), {TextSide::Right, TextHeight::Middle});
  AtTop(drawer.count->rect(), 94, {kContentWidth, 16});
  drawer.rows = UiRect::Add(inside, "Rows").Stretch(24, kFooterHeight, 24, kHeaderHeight);
  UiLabel& empty = AddText("Empty", inside, 15, 0, {1, 1, 1, 0.55f});
  empty.rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, {0, 10}, {240, 140});
  empty.style.wraps = true;
  drawer.empty = empty;

  AtBottom(AddLine("FooterRule", inside, {1, 1, 1, 0.1f}), 116, {kContentWidth, 1});
  UiButton& save = UiKit::Btn("SaveAccountButton", inside, " ", UiKit::Variant::Success, {}, 21);
  save.rect().Put({0.5f, 0}, {0.5f, 0.5f}, {0, 70}, {kContentWidth, 52});
  save.onClick.Subscribe(*this, [this] { SaveCurrentAccount(); });
  drawer.save = save;
  drawer.note = AddText("Note", inside, 11, 8, {1, 1, 1, 0.45f});
  AtBottom(drawer.note->rect(), 16, {kContentWidth, 16});

  drawer.isOpen = Program::Current().preferences.GetInt(DrawerPrefKey) == 1;
  drawer.share = drawer.isOpen ? 1 : 0;
  RefreshSavedAccountsPanel();
}

void SimpleLoginUI::RefreshSavedAccountsPanel() {
  Drawer& drawer = drawer_;
  const std::string title = L("LOGIN_SAVED_TITLE", "Kayıtlı Hesaplar");
  drawer.title->text = title;
  drawer.tab->text = HudUi::Capitals(title);
  // Long words get a longer tab, not smaller letters.
  const float length = std::max(drawer.tab->PreferredSize().x + 2, kTabSize.y - 2 * kTabCorner);
  drawer.tab->rect().sizeDelta.x = length;
  drawer.tab->rect().Parent()->sizeDelta.y = length + 2 * kTabCorner;
  drawer.subtitle->text = L("LOGIN_SAVED_SUBTITLE", "Tek tıkla hızlı giriş");
  drawer.note->text = L("LOGIN_SAVED_NOTE", "Şifren bu cihazda saklanmaz");
  drawer.empty->text =
      L("LOGIN_SAVED_EMPTY", "Henüz kayıtlı hesap yok.\nSoldan adını ve şifreni yaz, aşağıdan kaydet.");
  drawer.save->object().GetBelow<UiLabel>()->text = L("LOGIN_SAVED_SAVE", "+ Hesabı Kaydet");

  const std::vector<Account> accounts = SavedAccountStore::Listed();
  drawer.count->text = Format("{0} / {1}", accounts.size(), SavedAccountStore::MaxAccounts);
  drawer.empty->object().SetActive(accounts.empty());
  drawer.rows->object().DestroyChildren();
  for (size_t i = 0; i < accounts.size(); ++i) BuildRow(accounts[i], static_cast<int>(i));
  // It grows with its rows when they need more than the height of the form.
  const float needed = kHeaderHeight + kFooterHeight + kRowStep * static_cast<float>(accounts.size());
  drawer.panel->sizeDelta.y = std::max(clientButton_->rect().Parent()->Size().y - 2 * kDrawerInset, needed);
  ApplyDrawer();
}

void SimpleLoginUI::BuildRow(const Account& entry, int number) {
  UiImage& row = UiKit::Img("Account_" + std::to_string(number), *drawer_.rows, "input", true);
  row.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -kRowStep * static_cast<float>(number)},
                 {kContentWidth, kRowHeight});
  row.color = {0.55f, 0.62f, 0.78f, 0.55f};
  UiButton& button = row.object().Add<UiButton>();
  button.target = row;
  button.colors.hovered = {1.45f, 1.3f, 0.9f, 1.6f};
  button.colors.pressed = {0.75f, 0.75f, 0.75f, 1};
  button.onClick.Subscribe(*this, [this, entry] { OnSavedAccountClicked(entry); });

  const Color accent = entry->HasSession() ? Gold : kNeedsPassword;
  AddLine("Accent", row.rect(), accent).Put({0, 0.5f}, {0, 0.5f}, {5, 0}, {3, 36});
  UiImage& avatar = UiKit::Img("Avatar", row.rect(), "btn_coin");
  if (!entry->HasSession()) avatar.color = kNeedsPassword;
  avatar.rect().Put({0, 0.5f}, {0, 0.5f}, {16, 0}, {36, 36});
  UiLabel& initial = AddText("Initial", avatar.rect(), 18, 0, {0.08f, 0.1f, 0.18f, 1});
  initial.rect().Stretch();
  initial.style.bold = true;
  initial.style.readsTags = false;
  size_t first = 0;
  const std::string& label = entry->Label();
  if (!label.empty()) NextCharacter(label, first);
  initial.text = label.empty() ? "?" : ToUpper(label.substr(0, first));

  UiLabel& name = AddText("Name", row.rect(), 17, 12, {1, 1, 1, 1}, {TextSide::Left, TextHeight::Bottom});
  name.rect().Stretch(62, kRowHeight / 2, 74, 6);
  name.style.readsTags = false;
  name.text = label;
  const bool isReady = entry->HasSession();
  UiLabel& status =
      AddText("Status", row.rect(), 12, 0, isReady ? Color{0.55f, 0.9f, 0.6f, 0.95f} : kNeedsPassword,
              {TextSide::Left, TextHeight::Top});
  status.rect().Stretch(62, 4, 74, kRowHeight / 2 + 2);
  status.text = isReady ? L("LOGIN_SAVED_READY", "Hızlı giriş hazır")
                        : L("LOGIN_SAVED_NEEDS_PASSWORD", "Şifre gerekli");

  UiLabel& arrow = AddText("Arrow", row.rect(), 22, 0, Gold.WithAlpha(0.85f));
  arrow.rect().Put({1, 0.5f}, {1, 0.5f}, {-54, 1}, {18, 30});
  arrow.text = ">";
  // Who misses the cross neither signs in nor loses the account.
  UiImage& gap = UiKit::Img("Gap", row.rect(), "", true);
  gap.color = {1, 1, 1, 0};
  gap.rect().Put({1, 0.5f}, {1, 0.5f}, {}, {54, kRowHeight});
  gap.object().Add<UiButton>();
  UiImage& cross = UiKit::Img("Remove", row.rect(), "close", true);
  cross.pointerMargins = {-13, -13, -13, -13};  // for fingers
  cross.color = {1, 1, 1, 0.55f};
  cross.keepsAspect = true;
  cross.rect().Put({1, 0.5f}, {1, 0.5f}, {-5, 0}, {20, 20});
  UiButton& remove = cross.object().Add<UiButton>();
  remove.target = cross;
  remove.colors.hovered = {1.6f, 0.7f, 0.6f, 1.8f};
  remove.onClick.Subscribe(*this, [this, entry] { RemoveSavedAccount(entry); });
}

// ---- Opening

void SimpleLoginUI::ToggleDrawer() {
  drawer_.isOpen = !drawer_.isOpen;
  Program::Current().preferences.SetInt(DrawerPrefKey, drawer_.isOpen);
}

void SimpleLoginUI::AnimateDrawer() {
  const float target = drawer_.isOpen ? 1 : 0;
  if (drawer_.share == target) return;
  drawer_.share = MoveTowards(drawer_.share, target, Clock::Current().UnscaledStep() / kSeconds);
  ApplyDrawer();
}

void SimpleLoginUI::ApplyDrawer() {
  const float share = SmoothStep(0, 1, drawer_.share);
  drawer_.panel->anchoredPosition = drawer_.closedAt + (drawer_.openAt - drawer_.closedAt) * share;
  UiFade& fade = *drawer_.body->object().Get<UiFade>();
  fade.alpha = Clamp01(1.6f * share);
  fade.acceptsInput = fade.blocksPointer = drawer_.share > 0.98f;
  drawer_.save->isInteractable = !isLoggingIn_;
}

// ---- The accounts

void SimpleLoginUI::OnSavedAccountClicked(const Account& entry) {
  if (IsBusy()) return;
  if (!entry->HasSession()) {
    return RequirePassword(entry,
                           L("LOGIN_SAVED_ENTER_PASSWORD", "Bu hesap için şifreni gir ve Giriş Yap'a bas."));
  }
  ShowSavedSession(entry);
  QuickLogin(entry);
}

void SimpleLoginUI::RemoveSavedAccount(const Account& entry) {
  if (IsBusy()) return;
  // What "remember me" keeps stays in the form, and still signs in.
  if (entry == sessionEntry_ && !EqualIgnoreCase(entry->name, SavedAccountStore::LastName()))
    DropSavedSession();
  const auto session = SavedAccountStore::GetToken(entry);
  SavedAccountStore::Unlist(entry);
  if (session && !SavedAccountStore::Find(entry->name)) apiClient_->EndSession(*session);
  SetStatus(FormatOrRaw(L("LOGIN_SAVED_REMOVED", "{0} kayıtlı hesaplardan kaldırıldı."), entry->Label()));
  RefreshSavedAccountsPanel();
  SleepsAtFirst::Begin(drawer_.rows->object());  // the next one's cross has moved below the hand
}

void SimpleLoginUI::SaveCurrentAccount() {
  if (IsBusy()) return;
  const std::string identity(Trim(usernameInput_->text()));
  if (!HasIdentity(identity)) return;
  const Account known = SavedAccountStore::Find(identity);
  if (!(known && known->listed) && SavedAccountStore::ListedCount() >= SavedAccountStore::MaxAccounts) {
    return SetStatus(
        FormatOrRaw(L("LOGIN_SAVED_FULL", "En fazla {0} hesap kaydedebilirsin. Önce birini kaldır."),
                    SavedAccountStore::MaxAccounts),
        StatusColor::Error);
  }
  if (const auto token = UsesSavedSession() ? SavedAccountStore::GetToken(sessionEntry_) : std::nullopt) {
    const SavedAccountStore::Entry shown = *sessionEntry_;
    return ShowAsSaved(SavedAccountStore::Upsert(shown.name, shown.display, shown.id, *token, true));
  }
  if (!HasPassword()) return;
  CheckPassword(identity, L("LOGIN_SAVED_CHECKING", "Hesap doğrulanıyor..."),
                [this, identity](const AuthResponse& reply) {
                  ShowAsSaved(SavedAccountStore::Upsert(identity, reply.user->username, reply.user->id,
                                                        reply.token, true));
                });
}

void SimpleLoginUI::ShowAsSaved(const Account& entry) {
  ShowSavedSession(entry);
  ChooseField();
  SetStatus(
      FormatOrRaw(L("LOGIN_SAVED_DONE", "{0} kaydedildi. Artık tek tıkla girebilirsin."), entry->Label()),
      StatusColor::Success);
  RefreshSavedAccountsPanel();
}
