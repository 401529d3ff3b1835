#include "game/social/GuildManagerOnline.h"

#include <algorithm>

#include "engine/Scene.h"

namespace {

const GuildMemberData* Find(const std::vector<GuildMemberData>& list, int32_t accountId) {
  const auto found = std::ranges::find(list, accountId, &GuildMemberData::accountId);
  return found == list.end() ? nullptr : &*found;
}

}  // namespace

const GuildMemberData* GuildData::GetMember(int32_t accountId) const {
  return Find(members, accountId);
}

const GuildMemberData* GuildData::GetApplication(int32_t accountId) const {
  return Find(applications, accountId);
}

GuildManagerOnline* GuildManagerOnline::Instance() {
  return Scene::Current().First<GuildManagerOnline>();
}

const GuildData* GuildManagerOnline::ServerGetGuildById(int32_t) const {
  return nullptr;
}

const GuildData* GuildManagerOnline::ServerGetPlayerGuild(int32_t) const {
  return nullptr;
}

bool GuildManagerOnline::ServerAreAllied(int32_t, int32_t) const {
  return false;
}
