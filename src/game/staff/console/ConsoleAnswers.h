// The forms in which the console answers.
#pragma once

#include <string_view>

#include "engine/HttpClient.h"

HttpAnswer ConsoleAnswer(int status, std::string_view type, std::string body);
// One or two words for programs.
HttpAnswer PlainAnswer(int status, std::string_view words);
HttpAnswer JsonAnswer(std::string json, int status = 200);
// {"ok":false,"error":…,"errorEn":…}
HttpAnswer ErrorAnswer(int status, std::string_view turkish, std::string_view english);
