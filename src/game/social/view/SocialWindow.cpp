#include "game/social/view/SocialWindow.h"

#include "base/Format.h"
#include "base/Text.h"
#include "common/localization/LocalizationManager.h"
#include "engine/Clock.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/social/SocialNet.h"

namespace {

constexpr Color kGood = Color::Hex(0x8FE07A), kBad = Color::Hex(0xFF8A78);

}  // namespace

void SocialWindow::OnCreate() {
  constexpr double kSeconds = 6;
  SocialNet::Now().Notice.Subscribe(*this, [this](const GroupNoticeMsg& notice) {
    if (!status_ || !Concerns(notice.key)) return;
    status_->text = SocialNet::NoticeText(notice);
    status_->color = notice.ok ? kGood : kBad;
    statusUntil_ = Clock::Current().UnscaledTime() + kSeconds;
  });
}

void SocialWindow::Tick() {
  constexpr double kInterval = 5;
  const double now = Clock::Current().UnscaledTime();
  if (now > statusUntil_) status_->text.clear();
  if (now < nextQuestion_) return;
  nextQuestion_ = now + kInterval;
  AskForNews();
}

// ---- For the content

UiTextField& SocialWindow::AddField(UiRect& body, const std::string& hint, float right,
                                    std::function<void()> onEnter) {
  constexpr int kLongestName = 24;
  UiTextField& field = UiTextField::Add(body, "Name");
  UiKit::StyleInput(&field);
  Box(field.rect(), 0, 0, -right, 38);
  field.limit = kLongestName;
  field.placeholder->text = hint;
  field.label->style.size = field.placeholder->style.size = 16;
  if (onEnter) field.onSubmit.Subscribe(*this, [onEnter](const std::string&) { onEnter(); });
  return field;
}

std::string SocialWindow::Take(UiTextField& field) {
  std::string text(Trim(field.text()));
  field.SetSilently("");
  return text;
}

void SocialWindow::AddStatus(UiRect& body, float y) {
  UiLabel& status = Label("Status", body, "", 13, kGood, {TextSide::Center, TextHeight::Middle});
  status.style.readsTags = false;  // it may name a captain
  status.style.minSize = 9;
  Box(status.rect(), 4, y, -4, 20);
  status_ = status;
}

SocialWindow::Person SocialWindow::AddPerson(UiRect& row, float right) {
  constexpr float kPlaceWidth = 120;
  UiLabel& name = Label("Name", row, "", 16, UiKit::Text);
  name.style.minSize = 11;
  name.rect().Stretch(12, 0, right + kPlaceWidth + 6, 0);
  UiLabel& place = Label("Place", row, "", 13, UiKit::Sub, {TextSide::Right, TextHeight::Middle});
  place.style.minSize = 9;
  place.rect().Put({1, 0.5f}, {1, 0.5f}, {-right, 0}, {kPlaceWidth, 30});
  return {row, name, place};
}

std::string SocialWindow::NameText(std::string_view name, int32_t account, std::string_view color,
                                   std::string_view more) {
  const std::string known = WithoutTags(name.empty() ? "?" : name);
  return Format("{0}  <size=75%><color=#8FA3BF>#{1}{2}</color></size>",
                color.empty() ? known : Format("<color={0}>{1}</color>", color, known), account, more);
}

std::string SocialWindow::MapText(std::string_view mapCode) {
  const std::string title = PlayerBonusMapOnline::MapTitle(mapCode);
  return title == mapCode ? FormatOrRaw(LocalizationManager::L("GROUP_MAP", "Harita {0}"), title) : title;
}

UiButton& SocialWindow::AddRemove(UiRect& row, OwnedCall onClick) {
  UiButton& remove = UiKit::Btn("Remove", row, "", UiKit::Variant::Normal, std::move(onClick));
  UiKit::Set(remove.object().Get<UiImage>(), "close", false);
  remove.rect().Put({1, 0.5f}, {1, 0.5f}, {-10, 0}, {22, 22});
  remove.target->pointerMargins = {-6, -8, -6, -8};
  return remove;
}
