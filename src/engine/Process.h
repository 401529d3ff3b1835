// Other programs of the machine.
#pragma once

#include <string>

// Shows a web address in the player's browser. Only http and https, and never through a shell.
void OpenInBrowser(const std::string& address);
