#include "common/localization/LocalizationEntry.h"

#include <algorithm>

const std::string& LocalizationEntry::In(GameLanguage language) const {
  switch (language) {
    case GameLanguage::English:
      return english;
    case GameLanguage::Portuguese:
      return portuguese;
    case GameLanguage::German:
      return german;
    case GameLanguage::Italian:
      return italian;
    case GameLanguage::French:
      return french;
    case GameLanguage::Spanish:
      return spanish;
    case GameLanguage::Romanian:
      return romanian;
    case GameLanguage::Turkish:
      break;
  }
  return turkish;
}

bool LocalizationEntry::HoldsName(size_t place) const {
  return std::ranges::find(names, place) != names.end();
}
