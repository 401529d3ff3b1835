// Writes each page of the gallery as PNG at three sizes: gallery <folder> [page [language]]
#include <cstdio>

#include "app/Window.h"
#include "common/localization/LocalizationManager.h"
#include "engine/TestProgram.h"
#include "gallery/Pages.h"
#include "render/Picture.h"

namespace {

struct Page {
  const char* name;
  void (*build)(Scene&);
  int frames = 5;  // until the picture is taken
};
constexpr Page kPages[] = {{"sea", ShowSea},
                           {"harbour", ShowHarbour},
                           {"captains", ShowCaptains},
                           {"fleet", ShowFleet},
                           {"sprites", ShowSprites},
                           {"controls", ShowControls},
                           {"texts", ShowTexts},
                           {"notices", ShowNotices},
                           {"warnings", ShowWarnings},
                           {"cover", ShowCover},
                           {"play", ShowPlayScreen},
                           {"quests", ShowQuests},
                           {"calendar", ShowLoginCalendar},
                           {"contracts", ShowContracts},
                           {"trophies", ShowTrophies},
                           {"missions", ShowMissions},
                           {"ranking", ShowRanking},
                           {"league", ShowSeasonLeague},
                           {"battle", ShowBattle, 20},
                           {"market", ShowMarket},
                           {"purchase", ShowPurchase},
                           {"vip", ShowVipMarket},
                           {"design", ShowDesign},
                           {"workshop", ShowWorkshop},
                           {"setups", ShowSetups},
                           {"cauldron", ShowCauldron},
                           {"auction", ShowAuction},
                           {"captain", ShowCaptainPage},
                           {"depot", ShowDepot},
                           {"supports", ShowSupports},
                           {"designs", ShowDesigns},
                           {"portraits", ShowPortraits},
                           {"flags", ShowFlags}};
constexpr std::pair<int, int> kSizes[] = {{1280, 720}, {1920, 1080}, {3440, 1440}};

void Write(const Page& page, int width, int height, const Path& folder, std::string_view language) {
  const Path source = CORVANE_SOURCE_DIR;
  Program program({.resourceFolders = {source / "build/art", source / "content"}});
  program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  Window window(program, {.width = width, .height = height, .isHidden = true});
  Object& localization = program.scene.Add("Localization");
  localization.Add<LocalizationManager>().SetLanguage(LocalizationManager::FromSystemLanguage(language));
  program.scene.KeepAcrossScenes(localization);
  page.build(program.scene);
  for (int frame = 0; frame < page.frames; ++frame) {
    program.clock.Advance(0.1);
    program.RunFrame();
  }
  const Path file = folder / fmt::format("{}-{}x{}.png", page.name, width, height);
  WriteFile(file, EncodePng(*Picture::Current().Capture()));
  std::printf("%s: %zu things in %d calls\n", file.c_str(), Picture::Current().list().items().size(),
              window.DrawCalls());
}

}  // namespace

int main(int count, char** words) {
  if (count < 2) {
    std::puts("gallery <folder> [page [language]]");
    return 2;
  }
  std::filesystem::create_directories(words[1]);
  for (const Page& page : kPages) {
    if (count > 2 && std::string_view(words[2]) != page.name) continue;
    for (const auto& [width, height] : kSizes)
      Write(page, width, height, words[1], count > 3 ? words[3] : "tr");
  }
}
