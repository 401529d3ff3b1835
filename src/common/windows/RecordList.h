// A scrolling list that is built anew only when what it shows has changed, and not while a row is pressed. So
// a press never meets a row that has just taken the place of another, and no click is lost.
#pragma once

#include <string>
#include <vector>

#include "common/windows/KitWindow.h"
#include "common/windows/RestsUntilAnswered.h"
#include "ui/Interface.h"

template <class Record>
class RecordList {
 public:
  // Fills `area`. While there are no records, `nothing` stands there.
  void Build(UiRect& area, std::string nothing) {
    UiScroll& scroll = UiKit::Scroll("List", area);
    scroll.rect().Stretch(4, 4, 4, 4);
    KitWindow::Vertical(*scroll.content, 4, 0);
    content_ = scroll.content;
    UiLabel& text = UiKit::Txt("Nothing", area, std::move(nothing), 14, UiKit::Sub,
                               {TextSide::Center, TextHeight::Middle});
    text.style.wraps = true;
    text.rect().Stretch(12, 12, 12, 12);
    nothing_ = text;
  }

  // For rows that order something: after a click all of them rest, or the second one of a double click would
  // meet the row that has taken the place of the first.
  void RestAfterClicks() { rest_ = RestsUntilAnswered::AddTo(*content_); }

  // Before it shows other records, not the same ones as they are by now.
  void StartAtTop() { KitWindow::StartAtTop(*content_); }
  // `look` is whatever else changes the rows. `addRow(content, record)` makes one. To be called again and
  // again, because a pressed list stays as it is.
  template <class AddRow>
  void Show(const std::vector<Record>& records, int look, AddRow addRow) {
    if (Interface::Current().IsPressing(content_->object())) return;
    nothing_->object().SetActive(records.empty());
    if (records == shown_ && look == look_) return;
    shown_ = records;
    look_ = look;
    KitWindow::Clear(*content_);
    for (const Record& record : records) addRow(*content_, record);
    if (!rest_) return;
    for (auto* button : content_->object().template GetAllBelow<UiButton>())
      button->onClick.Subscribe(*rest_, [this] { rest_->Begin(); });
  }

 private:
  Ref<UiRect> content_;
  Ref<UiLabel> nothing_;
  Ref<RestsUntilAnswered> rest_;
  std::vector<Record> shown_;
  int look_ = 0;
};
