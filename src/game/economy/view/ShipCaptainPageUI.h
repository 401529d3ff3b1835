// The ship panel's first page: the captain's picture and name, the ship as it looks, and how far both have
// come.
#pragma once

#include <string>
#include <vector>

#include "common/windows/PageTabs.h"
#include "ui/UiTextField.h"

class CaptainPicture;
class EliteBar;
class ShipPreview;

class ShipCaptainPageUI : public WindowPage {
 public:
  void Build(UiRect& page, UiRect& window);
  void Refresh() override;
  // A name that was written last time, and not taken, is gone.
  void OnEnable() override { shownName_.clear(); }

 private:
  void BuildCaptain(UiRect& card);
  void BuildShip(UiRect& card);
  void BuildDetails(UiRect& card);
  void SaveName();
  void ShowName();
  void ShowShip();
  void ShowDetails();
  void ShowWhatComesNext();

  Ref<CaptainPicture> portrait_;
  Ref<UiImage> flag_;
  Ref<UiTextField> name_;
  Ref<UiButton> save_;
  Ref<UiLabel> flagName_, design_;
  Ref<ShipPreview> ship_;
  std::vector<Ref<UiLabel>> details_, next_;
  Ref<EliteBar> elite_;
  std::string shownName_, shownLook_;
};
