#include "common/localization/LabelTexts.h"

#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"

void LocalizedText::ShowLanguage() {
  const LocalizationManager* manager = LocalizationManager::Instance();
  auto* label = Sibling<UiLabel>();
  if (!manager || !label || IsBlank(key)) return;
  std::string text = manager->Get(key, turkishFallback);
  if (text != key || !IsBlank(turkishFallback)) label->text = std::move(text);
}

void LocalizedText::Track(UiLabel& label, std::string key, std::string turkish) {
  label.text = LocalizationManager::L(key, turkish);
  auto& text = label.object().Add<LocalizedText>();
  text.key = std::move(key);
  text.turkishFallback = std::move(turkish);
}

void LiveText::Track(UiLabel& label) {
  label.object().GetOrAdd<LiveText>().shown_ = HudUi::Lang();
}

void LiveText::OnCreate() {
  if (!shown_) shown_ = HudUi::Lang();
}

void LiveText::ShowLanguage() {
  const GameLanguage before = *shown_, now = HudUi::Lang();
  auto* label = Sibling<UiLabel>();
  if (before == now || !label) return;
  shown_ = now;
  if (!label->style.readsTags) return;
  if (auto text = HudUi::Retranslate(label->text, before, now)) label->text = std::move(*text);
}
