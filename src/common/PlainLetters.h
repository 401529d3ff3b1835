// For whoever searches, or puts names in order: small letters without their accents. "São Tomé" is "sao
// tome", and "Işık" is "isik".
#pragma once

#include <string>
#include <string_view>

std::string PlainLetters(std::string_view text);
