// The page of keys: a press on one waits for the key that takes its place.
#include <algorithm>

#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/windows/InputBlocker.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/platform/SettingsControlsUI.h"
#include "game/platform/SettingsMenuV2.h"

namespace {

// While it is there, no key does anything else.
class KeyCatcher : public Component {
 public:
  // With the key's name, empty when the player thought better of it.
  std::function<void(const std::string&)> onCaught;

  void OnEnable() override {
    InputBlocker::SetTyping(true);
    since_ = Clock::Current().FrameNumber();
  }
  void OnDisable() override { InputBlocker::SetTyping(false); }

  void OnAfterFrame() override {
    // A quick click began in the frame in which it ended, and brought this.
    if (since_ == Clock::Current().FrameNumber()) return;
    const Input& input = Input::Current();
    if (input.ButtonWentDown(0)) return End({});
    for (const KeyStroke& stroke : input.keyStrokes()) {
      if (!stroke.key.empty()) return End(stroke.key == "Escape" ? std::string() : stroke.key);
    }
  }

 private:
  void End(const std::string& key) {
    object().Destroy();
    onCaught(key);
  }

  int64_t since_ = 0;  // frame
};

}  // namespace

void SettingsMenuV2::BuildKeys(UiRect& list) {
  keyNote_ = Label("Info", Row(list, 40), "", 13, UiKit::Text);
  keyNote_->rect().Stretch(12, 0, 12, 0);
  keyNote_->style.minSize = 10;
  UiRect& grid = UiRect::Add(list, "Keys");
  Cells(grid, 2, {327, 42}, 6);
  keys_.clear();
  for (const SettingsControlsUI::Action& action : SettingsControlsUI::Actions()) {
    UiRect& cell = UiKit::Img(std::string(action.id), grid, "card").rect();
    UiLabel& name =
        Label("Name", cell,
              Format(HudUi::L(action.turkish, action.english), action.id.substr(action.id.size() - 1)), 14,
              UiKit::Text);
    name.rect().Stretch(10, 0, 122, 0);
    name.style.minSize = 10;
    UiButton& key = UiKit::Btn("Key", cell, " ");
    key.rect().Put({1, 0.5f}, {1, 0.5f}, {-4, 0}, {112, 34});
    UiLabel& shown = *key.object().GetBelow<UiLabel>(Object::Which::All);
    key.onClick.Subscribe(*this, [this, &key, &shown, id = action.id] {
      shown.text = HudUi::L("Tuşa bas…", "Press a key…");
      key.object().Build("KeyCatcher", [this, id](Object& object) {
        object.Add<KeyCatcher>().onCaught = [this, id](const std::string& caught) {
          if (!caught.empty()) SettingsControlsUI::Bind(id, caught);
          ShowKeys();
        };
      });
    });
    keys_.push_back({key, shown});
  }
  ShowKeys();
}

void SettingsMenuV2::ShowKeys() {
  const auto actions = SettingsControlsUI::Actions();
  bool areShared = false;
  for (size_t i = 0; i < keys_.size(); ++i) {
    const std::string& key = SettingsControlsUI::GetSavedKey(actions[i].id);
    const bool isShared = std::ranges::count_if(actions, [&key](const auto& other) {
                            return SettingsControlsUI::GetSavedKey(other.id) == key;
                          }) > 1;
    areShared |= isShared;
    UiKit::StyleButton(keys_[i].button.Get(), isShared ? UiKit::Variant::Danger : UiKit::Variant::Normal);
    keys_[i].name->text = SettingsControlsUI::KeyToDisplay(key);
  }
  keyNote_->text = areShared ? HudUi::L("Kırmızı tuşlar birden çok işte kullanılıyor.",
                                        "Red keys are used for more than one action.")
                             : HudUi::L("Değiştirmek için tuşa tıkla, sonra yeni tuşa bas. Esc iptal eder.",
                                        "Click a key, then press the new one. Esc cancels.");
}
