/*
 * Opens and parses content files and turns each failure into a line in faults_ instead of
 * throwing, so that one run reports everything and Finish throws it all at once.
 */
#include "common/content/ContentLoader.h"

std::optional<JsonValue> ContentLoader::Open(std::string_view file) {
  // Set before reading, so that a fault here names the file alone.
  In(file, {});
  const auto text = resources_.Read(std::string(file) + ".json");
  if (!text) {
    Fault("the file is missing");
    return std::nullopt;
  }
  try {
    return JsonValue::Parse(*text);
  } catch (const JsonError& error) {
    Fault(error.what());
    return std::nullopt;
  }
}

void ContentLoader::Fault(std::string_view reason) {
  const std::string entry = entry_.empty() ? "" : entry_ + ": ";
  faults_.push_back(file_ + ".json: " + entry + OneLine(reason));
}

void ContentLoader::Finish() const {
  if (faults_.empty()) return;
  std::string text;
  for (const std::string& fault : faults_) text += (text.empty() ? "" : "\n") + fault;
  throw ContentError(text);
}
