// Keeps pictures of what the game can show:
//   gallery <folder> [pages [languages [sizes]]]
//   gallery /tmp/look windows,empty tr,en,de 1280x720,2560x1440
// "windows" is each window of the play screen, of a captain who owns a lot; "empty" is the same of a new one.
// It names the texts that had no room.
#include <cstdio>

#include "app/Window.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/KitWindow.h"
#include "common/windows/MobileControls.h"
#include "engine/TestProgram.h"
#include "gallery/Pages.h"
#include "render/Picture.h"
#include "support/RichCaptain.h"
#include "ui/UiLabel.h"

namespace {

struct Page {
  const char* name;
  void (*build)(Scene&);
  int frames = 5;  // until the picture is taken
};
constexpr Page kPages[] = {{"sea", ShowSea},
                           {"harbour", ShowHarbour, 200},
                           {"sailing", ShowSailing, 20},
                           {"border", ShowBorder, 20},
                           {"water-styles", ShowWaterStyles},
                           {"sea-floor", ShowSeaFloor, 200},
                           {"plain-sea-floor", ShowPlainSeaFloor, 200},
                           {"old-waves", ShowOldWaves},
                           {"sea-of-its-own", ShowSeaOfItsOwn, 60},
                           {"captains", ShowCaptains},
                           {"fleet", ShowFleet},
                           {"sprites", ShowSprites},
                           {"controls", ShowControls},
                           {"texts", ShowTexts},
                           {"notices", ShowNotices},
                           {"warnings", ShowWarnings},
                           {"cover", ShowCover},
                           {"play", ShowPlayScreen},
                           {"boosts", ShowBoostList},
                           {"arrange", ShowArrangedScreen},
                           {"chat", ShowChat},
                           {"quests", ShowQuests},
                           {"calendar", ShowLoginCalendar},
                           {"contracts", ShowContracts},
                           {"trophies", ShowTrophies},
                           {"missions", ShowMissions},
                           {"ranking", ShowRanking},
                           {"league", ShowSeasonLeague},
                           {"battle", ShowBattle, 20},
                           {"settings-graphics", ShowGraphicsSettings},
                           {"settings-sound", ShowSoundSettings},
                           {"settings-keys", ShowKeySettings},
                           {"settings-layout", ShowLayoutSettings},
                           {"touch", ShowTouch},
                           {"touch-keyboard", ShowTouchKeyboard},
                           {"large-login", ShowLargeLogin},
                           {"small", ShowSmall},
                           {"large", ShowLarge},
                           {"large-window", ShowLargeWindow},
                           {"thrown", ShowThrown, 20},
                           {"moments", ShowMoments, 20},
                           {"beasts", ShowBeasts, 20},
                           {"sea-life", ShowSeaLife, 320},
                           {"fight", ShowFight, 50},
                           {"effects", ShowEffects, 30},
                           {"scout", ShowScout, 10},
                           {"market", ShowMarket},
                           {"purchase", ShowPurchase},
                           {"vip", ShowVipMarket},
                           {"coins", ShowCoins},
                           {"items", ShowItems},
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
                           {"flags", ShowFlags},
                           {"logbook", ShowLogbook},
                           {"profile", ShowProfile},
                           {"guide", ShowGuide},
                           {"guide-combat", ShowGuideCombat},
                           {"guide-cannons", ShowGuideCannons},
                           {"guide-setup", ShowGuideSetup},
                           {"guild-search", ShowGuildSearch},
                           {"guild", ShowGuild},
                           {"guild-members", ShowGuildMembers},
                           {"guild-islands", ShowGuildIslands},
                           {"guild-tower", ShowGuildTower},
                           {"fallen-tower", ShowFallenTower},
                           {"guild-bank", ShowGuildBank},
                           {"guild-alliances", ShowGuildAlliances}};

struct Screen {
  int width, height;
};

Screen ParseScreen(std::string_view text) {
  const auto parts = Split(text, 'x');
  const auto width = ParseInt(parts.front()), height = ParseInt(parts.back());
  if (parts.size() != 2 || !width || !height)
    throw std::invalid_argument(fmt::format("not a size: {}", text));
  return {*width, *height};
}

// A game without a sea, seen at one size and in one language.
class Studio {
 public:
  Studio(const Path& folder, std::string_view language, Screen screen)
      : program_({.commandLine = {"-mobiletest"},
                  .resourceFolders = {Path(CORVANE_SOURCE_DIR) / "build/art",
                                      Path(CORVANE_SOURCE_DIR) / "content"}}),
        window_(program_,
                {.width = screen.width, .height = screen.height, .isHidden = true, .paintsOnlyPhotos = true}),
        folder_(folder),
        ending_(fmt::format("{}-{}x{}.png", language, screen.width, screen.height)) {
    MobileControls::SetMode(MobileControls::ControlMode::Pointer);
    program_.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
    Object& localization = scene().Add("Localization");
    localization.Add<LocalizationManager>().SetLanguage(LocalizationManager::FromSystemLanguage(language));
    scene().KeepAcrossScenes(localization);
  }

  void Take(const Page& page) {
    page.build(scene());
    Sail(0.1 * page.frames);
    Keep(page.name);
  }

  void TakeWindows(std::string_view prefix) {
    for (KitWindow* window : scene().All<KitWindow>()) window->Close();
    for (KitWindow* window : scene().All<KitWindow>()) {
      window->Open();
      Sail(1);
      Keep(fmt::format("{}-{}", prefix, window->TypeName()));
      window->Close();
    }
  }

 private:
  Scene& scene() { return program_.scene; }

  void Keep(std::string_view name) {
    const Path file = folder_ / fmt::format("{}-{}", name, ending_);
    WriteFile(file, EncodePng(*Picture::Current().Capture()));
    std::printf("%s: %zu things in %d calls\n", file.c_str(), Picture::Current().list().items().size(),
                window_.DrawCalls());
    for (const UiLabel* label : scene().All<UiLabel>()) {
      if (label->Layout().isShortened) std::printf("  cut: %s\n", label->text.c_str());
    }
  }

  Program program_;
  Window window_;
  const Path folder_;
  const std::string ending_;
};

}  // namespace

int main(int count, char** words) {
  if (count < 2) {
    std::puts("gallery <folder> [pages [languages [sizes]]]");
    return 2;
  }
  const auto list = [&](int index, const char* usual) {
    return Split(count > index ? words[index] : usual, ',');
  };
  const Path folder = words[1];
  std::filesystem::create_directories(folder);
  const auto pages = list(2, "");
  const auto isWanted = [&pages](std::string_view name) {
    return pages.front().empty() || std::ranges::find(pages, name) != pages.end();
  };
  for (const std::string_view language : list(3, "tr")) {
    for (const std::string_view size : list(4, "1280x720,1920x1080,3440x1440")) {
      const Screen screen = ParseScreen(size);
      for (const Page& page : kPages) {
        if (isWanted(page.name)) Studio(folder, language, screen).Take(page);
      }
      if (isWanted("windows")) {
        Studio studio(folder, language, screen);
        ComeRich();
        studio.TakeWindows("windows");
      }
      if (isWanted("empty")) {
        Studio studio(folder, language, screen);
        ComeToSea("Ali");
        studio.TakeWindows("empty");
      }
    }
  }
}
