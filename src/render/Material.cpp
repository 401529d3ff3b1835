/*
 * Reads materials from JSON resources and keeps them by path for the running program.
 */
#include "render/Material.h"

#include <map>
#include <string>

#include "base/Log.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Resources.h"

namespace {
const ProgramLocal<std::map<std::string, MaterialPtr, std::less<>>> loaded;
}

MaterialPtr Materials::Load(std::string_view path) {
  if (const auto found = loaded->find(path); found != loaded->end()) return found->second;
  const auto text = Program::Current().resources.Read(fmt::format("{}.json", path));
  if (!text) return nullptr;
  MaterialPtr material;
  try {
    material = std::make_shared<const Material>(FromJson<Material>(*text));
  } catch (const JsonError& error) {
    LogWarning("[Materials] {}.json: {}", path, error.what());
  }
  // A file that cannot be parsed is kept as null, so it is read and warned about once. A missing
  // file has returned earlier and is not remembered.
  return loaded->emplace(path, std::move(material)).first->second;
}
