// The guild window's page of other guilds: friends, enemies, and how one becomes either.
#pragma once

#include "common/windows/PageTabs.h"
#include "common/windows/RecordList.h"

class GuildAlliancePageUI : public WindowPage {
 public:
  void Build(UiRect& page);
  void Refresh() override;

 private:
  void BuildRelations(UiRect& card);

  RecordList<std::string> enemies_, friends_;
  Ref<UiTextField> tag_;
  std::vector<Ref<UiControl>> forOfficers_;
};
