// Keeps the accounts of a game at home, beside what its server keeps.
#include <csignal>
#include <cstdlib>
#include <iostream>

#include "app/Folders.h"
#include "base/Numbers.h"
#include "engine/Switches.h"
#include "home/Website.h"

namespace {

constexpr Switch kSwitches[] = {
    {"-data", "<folder>", "where the accounts are kept: \"website\" in the server's data folder"},
    {"-port", "<number>", "8090 if you say nothing"},
    {"-listen", "<address>", "0.0.0.0 also serves other machines"},
    {"-delay", "<seconds>", "makes every answer late, to try out how the game bears it"},
    {"-fail", "<status>", "makes every answer an error page"},
};

int Number(const CommandLine& commandLine, std::string_view name, int otherwise, int most) {
  const auto text = commandLine.Value(name);
  if (!text) return otherwise;
  const auto value = ParseInt(*text);
  if (!value || *value < 0 || *value > most) {
    throw std::runtime_error(std::string(name) + ": a whole number up to " + std::to_string(most) +
                             " is needed");
  }
  return *value;
}

}  // namespace

int main(int count, char** words) try {
  const CommandLine commandLine({words + 1, words + count});
  if (AsksForHelp(commandLine)) {
    std::cout << "website [switches]\n" << Describe(kSwitches);
    return 0;
  }
  AllowOnly(kSwitches, commandLine);
  const auto folder = commandLine.Value("-data");
  // Before the website's threads begin, so that the signals reach this one.
  sigset_t endings;
  sigemptyset(&endings);
  sigaddset(&endings, SIGINT);
  sigaddset(&endings, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &endings, nullptr);

  Website website({.folder = folder ? Path(*folder) : DefaultDataFolder("server") / "website",
                   .address = commandLine.Value("-listen").value_or("127.0.0.1"),
                   .port = Number(commandLine, "-port", 8090, 65535)});
  website.SetTrouble({.delay = std::chrono::seconds(Number(commandLine, "-delay", 0, 3600)),
                      .status = Number(commandLine, "-fail", 0, 599)});
  std::cout << "Make an account at " << website.Address() << std::endl;
  int signal = 0;
  sigwait(&endings, &signal);
  return 0;
} catch (const std::exception& error) {
  std::cerr << "website: " << error.what() << '\n';
  return 1;
}
