// Other programs of the machine.
#pragma once

#include <string>

#include "base/Files.h"

// Shows a web address in the player's browser. Only http and https, and never through a shell.
void OpenInBrowser(const std::string& address);
// In the player's file browser.
void OpenFolder(const Path& folder);
