// The guild window of a captain who is in none: he finds one and applies, or founds his own.
#pragma once

#include "common/windows/PageTabs.h"
#include "common/windows/RecordList.h"
#include "game/social/GuildRecords.h"

class GuildSearchPageUI : public WindowPage {
 public:
  void Build(UiRect& page);
  void Refresh() override;
  void OnDisable() override { hasSearched_ = false; }

 private:
  void BuildSearch(UiRect& card);
  void BuildFounding(UiRect& card);
  void Search();
  void Found();
  void Say(std::string text);
  static void AddRow(UiRect& list, const GuildSearchResult& guild, int32_t appliedTo);

  RecordList<GuildSearchResult> guilds_;
  Ref<UiTextField> word_, name_, tag_;
  Ref<UiLabel> status_;
  double statusUntil_ = 0;
  bool hasSearched_ = false;
};
