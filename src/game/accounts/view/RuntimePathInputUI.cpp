#include "game/accounts/view/RuntimePathInputUI.h"

#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"

void RuntimePathInputUI::BuildContent(UiRect& body) {
  infoText_ = Label("InfoText", body, "", 20, UiKit::Text, {TextSide::Left, TextHeight::Top});
  infoText_->style.wraps = true;
  infoText_->style.overflow = TextOverflow::Shown;
  Box(infoText_->rect(), 14, 10, -14, 110);
  UiTextField& input = UiTextField::Add(body, "PathInput");
  UiKit::StyleInput(&input);
  Box(input.rect(), 14, 128, -14, 40);
  input.onSubmit.Subscribe(*this, [this](const std::string&) { OnConfirm(); });
  pathInput_ = input;
  UiButton& cancel = UiKit::Btn("CancelButton", body, HudUi::L("Vazgeç", "Cancel"), UiKit::Variant::Normal,
                                {*this, [this] { OnCancel(); }});
  cancel.rect().Put({1, 0}, {1, 0}, {-170, 12}, {146, 42});
  UiButton& confirm = UiKit::Btn("ConfirmButton", body, HudUi::L("Tamam", "OK"), UiKit::Variant::Success,
                                 {*this, [this] { OnConfirm(); }});
  confirm.rect().Put({1, 0}, {1, 0}, {-14, 12}, {146, 42});
}

void RuntimePathInputUI::Show(Done done) {
  done_ = std::move(done);
  Open();
}

void RuntimePathInputUI::OnOpened() {
  infoText_->text =
      LocalizationManager::L("RUNTIME_PATH_INPUT_INFO_TEXT",
                             "Fotoğraf dosyasının yolunu gir:\n<size=70%>Örnek: C:\\Resimler\\fotograf.png\n"
                             "• En fazla 500 KB\n• En fazla 512×512 piksel\n• JPG veya PNG</size>");
  pathInput_->SetSilently("");
  pathInput_->Activate();
}

void RuntimePathInputUI::Answer(const std::string& path) {
  const Done done = std::exchange(done_, nullptr);
  Close();
  if (done) done(path);
}

void RuntimePathInputUI::OnConfirm() {
  Answer(std::string(Trim(pathInput_->text())));
}

void RuntimePathInputUI::OnFrame() {
  KitWindow::OnFrame();
  // Escape and the window's own cross close it, too.
  if (done_ && !IsOpen()) OnCancel();
}
