#include "game/loadtest/probes/Probes.h"

#include <algorithm>

#include "base/Numbers.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/progression/view/LoginBonusPanelUI.h"
#include "game/social/view/InvitePanelUI.h"
#include "game/travel/view/HarborWindow.h"

namespace {

constexpr std::pair<std::string_view, Probe> kProbes[] = {
    {"-guildtest", ProbeGuildSearch},   {"-buyalltest", ProbeAllPurchases},
    {"-towerpanelui", ProbeTowerPanel}, {"-coinbuytest", ProbeCoinPurchases},
    {"-i18ntest", ProbeLanguages},      {"-uiscaletest", ProbeScale},
    {"-v35client", ProbeV35},           {"-topbardump", ProbeTopBar},
    {"-inviteui", ProbeInvitations},    {"-ultrawidetest", ProbeLayout},
    {"-castleui", ProbeCastles},        {"-mojoui", ProbeMojo},
    {"-bonusmapui", ProbeBonusMap},     {"-dailyui", ProbeDailyMissions},
    {"-loginbonusui", ProbeLoginBonus}, {"-helpcall", ProbeHelpCall},
    {"-freedomui", ProbeFreedom},       {"-halloweenui", ProbeHalloween},
    {"-inputmodetest", ProbeInputMode}, {"-guildnameui", ProbeGuildName},
    {"-rankprobe", ProbeRank},          {"-questtest", ProbeQuests},
    {"-trophydemo", ShowTrophies},      {"-idletest", ProbeIdle},
    {"-trophytest", ProbeTrophies},
};

}  // namespace

Probe ProbeOf(const CommandLine& words) {
  for (const auto& [word, probe] : kProbes) {
    if (words.Has(word)) return probe;
  }
  return nullptr;
}

bool NeedsShip(Probe probe) {
  const auto others = {ProbeIdle, ProbeRank, ProbeQuests, ShowTrophies};
  return std::ranges::find(others, probe) == others.end();
}

void CloseWelcome() {
  Scene::Current().First<LoginBonusPanelUI>()->Close();
  Scene::Current().First<InvitePanelUI>()->Close();
  Scene::Current().First<HarborWindow>()->Close();
}

Routine ProbeIdle(LoadTestMode::Bot&) {
  co_await RealSeconds{static_cast<double>(
      ParseInt(Program::Current().commandLine.Value("-idleseconds").value_or("")).value_or(20))};
  Program::Current().Quit();
}
