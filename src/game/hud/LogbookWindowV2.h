// What the captain was told, day by day: all of it, one kind, or what contains a word.
#pragma once

#include <map>

#include "common/windows/KitWindow.h"
#include "common/windows/LogbookPanelUI.h"

class LogbookWindowV2 : public KitWindow {
 public:
  enum class Kind { All, Combat, Trade, Reward, Other };

  // With the logbook itself, and its entry in the menus.
  static LogbookWindowV2& AddTo(Scene& scene);

  // By the words of the notice, in whichever language it was read.
  static Kind Classify(std::string_view message);

 protected:
  TitlePair Title() const override { return {"Seyir Defteri", "Logbook"}; }
  Vec2 Size() const override { return {860, 560}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override { ShowOthers(); }
  void Tick() override;

 private:
  struct Filter {
    Ref<UiButton> tab;
    Ref<UiLabel> count;
    Color color;  // of its entries
  };

  void BuildFilters(UiRect& column);
  // Other entries than before, from the newest on.
  void ShowOthers();
  void Rebuild();
  void AddDay(UtcTime day);
  void AddEntry(const LogbookPanelUI::LogEntry& entry, Kind kind);

  Kind filter_ = Kind::All;
  bool isDirty_ = false;
  std::map<Kind, Filter> filters_;
  Ref<UiTextField> search_;
  Ref<UiRect> list_;
  Ref<UiLabel> footer_;
};
