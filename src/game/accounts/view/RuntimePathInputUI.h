// Asks the player for the path of a picture on this machine, for the captain's photo. Whoever asks reads and
// checks the file.
#pragma once

#include "common/windows/KitWindow.h"

class RuntimePathInputUI : public KitWindow {
 public:
  bool IsMenu() const override { return false; }
  using Done = std::function<void(const std::string& path)>;

  // Answers once, with an empty path when the player gives up. A new question takes the place of the last
  // one, which then gets no answer.
  void Show(Done done);
  void OnConfirm();
  void OnCancel() { Answer({}); }

  void OnFrame() override;

 protected:
  TitlePair Title() const override { return {"Fotoğraf", "Photo"}; }
  Vec2 Size() const override { return {560, 290}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;

 private:
  void Answer(const std::string& path);

  Ref<UiLabel> infoText_;
  Ref<UiTextField> pathInput_;
  Done done_;
};
