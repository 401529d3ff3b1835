// For a field and the button that sends what stands in it, or for one that searches while the player writes.
// What he types next is the next name or the right code, and no order to his ship; Enter in the empty field
// gives the keyboard back. With fingers its keys would hide the answer.
#pragma once

#include "common/windows/MobileControls.h"
#include "ui/KeepsSelection.h"
#include "ui/UiTextField.h"

inline void KeepWriting(UiTextField& field) {
  field.onSubmit.Subscribe(field, [&field](const std::string& text) {
    if (!text.empty() && !MobileControls::Enabled()) field.Activate();
  });
}

inline void KeepWriting(UiTextField& field, UiButton& button) {
  KeepWriting(field);
  button.onClick.Subscribe(field, [&field] {
    if (MobileControls::Enabled())
      field.Deactivate();
    else if (!field.text().empty())
      field.Activate();  // the next code takes the place of this one
  });
  button.object().Add<KeepsSelection>();  // also while it rests
}
