// What a server of HTTPS shows, as texts of PEM files.
#pragma once

#include <string>

struct Certificate {
  std::string certificate, key;

  // For a server on this machine that only this machine visits: signed by itself, for a year. Whoever shall
  // trust it names a file with the certificate in the setting "trustCertificate".
  static Certificate ForThisMachine();
};
