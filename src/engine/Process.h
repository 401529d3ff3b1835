// Other programs of the machine.
#pragma once

#include <functional>
#include <string>

#include "base/Files.h"

// Shows a web address in the player's browser. Only http and https, and never through a shell.
void OpenInBrowser(const std::string& address);
// What takes this program's addresses in place of a browser; probes read them.
std::function<void(const std::string& address)>& BrowserInstead();
// In the player's file browser.
void OpenFolder(const Path& folder);
