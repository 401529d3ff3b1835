// The guild window's page of all members, and of those who want to become one.
#pragma once

#include "common/windows/PageTabs.h"
#include "common/windows/RecordList.h"
#include "game/social/GuildRecords.h"

class GuildMembersPageUI : public WindowPage {
 public:
  void Build(UiRect& page);
  void Refresh() override;

 private:
  void AddMember(UiRect& list, const GuildMemberSnapshot& member);
  void AskToKick(const GuildMemberSnapshot& member);

  RecordList<GuildMemberSnapshot> members_, applications_;
};
