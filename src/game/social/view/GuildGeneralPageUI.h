// The guild window's first page: what the guild is called, how it stands, and what its members have done.
#pragma once

#include "common/windows/PageTabs.h"
#include "common/windows/RecordList.h"
#include "game/social/GuildRecords.h"

class GuildGeneralPageUI : public WindowPage {
 public:
  void Build(UiRect& page);
  void Refresh() override;

 private:
  void BuildNames(UiRect& card);
  void BuildState(UiRect& card);
  void AskToLeave();

  RecordList<GuildLogSnapshot> log_;
  Ref<UiLabel> online_, tax_, islands_, friends_, enemies_;
};
