// Plays one scenario of the load-test server with the bots that it needs, and prints its rows:
//   scenario <name> [folder for the pictures that the bots take]
// It fails when one of them is an error. Without a name it says which there are. Server and bots run in this
// program, on a clock of their own and in a folder that goes with them.
#include <cstdio>

#include "support/ScenarioCast.h"

int main(int count, char** words) {
  if (count < 2) {
    std::puts("scenario <name> [folder for pictures], which is one of:");
    for (const ScenarioCast& cast : ScenarioCast::All())
      std::printf("  %s\n", std::string(cast.name).c_str());
    return 2;
  }
  try {
    const Path pictures = count > 2 ? words[2] : "";
    if (!pictures.empty()) std::filesystem::create_directories(pictures);
    const std::string rows = ScenarioCast::Find(words[1]).Play(pictures);
    std::fputs(rows.c_str(), stdout);
    if (("\n" + rows).find("\nerror,") != std::string::npos) return 1;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
