// Hashes, tokens and their texts. Keys that nobody may guess come from RandomBytes, never from Random.
#pragma once

#include <optional>
#include <string>
#include <string_view>

// Binary results, as bytes in a string.
std::string Sha1(std::string_view data);
std::string Sha256(std::string_view data);
std::string RandomBytes(size_t count);

// Takes equally long wherever two texts of the same length differ.
bool EqualSecrets(std::string_view a, std::string_view b);

std::string ToHex(std::string_view data);  // lower case
std::string ToBase64(std::string_view data);
std::string ToBase64Url(std::string_view data);  // "-" and "_", without "=" at the end
std::optional<std::string> FromHex(std::string_view text);
std::optional<std::string> FromBase64(std::string_view text);
