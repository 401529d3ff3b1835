#pragma once

#include "common/localization/LocalizationManager.h"
#include "engine/Program.h"
#include "engine/Scene.h"

// A client with the game's own texts, in one language.
struct Translated {
  explicit Translated(GameLanguage language, std::vector<LocalizationEntry> texts = {}) {
    program.scene.Build("Localization", [&](Object& object) {
      auto& manager = object.Add<LocalizationManager>();
      if (!texts.empty()) {
        manager.database = std::make_shared<LocalizationDatabase>(LocalizationDatabase{std::move(texts)});
      }
    });
    LocalizationManager::Instance()->SetLanguage(language);
  }

  Program program{{.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "content"}}};
  Program::Use use{program};
};
