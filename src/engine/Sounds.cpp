#include "engine/Sounds.h"

#include "engine/ProgramLocal.h"

namespace {
const ProgramLocal<Sounds> sounds;
}

Sounds& Sounds::Current() {
  return *sounds;
}
