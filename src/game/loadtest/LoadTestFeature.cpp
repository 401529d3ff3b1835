#include "game/Feature.h"
#include "game/loadtest/LoadTestMode.h"

extern const Feature LoadTestFeature = {.addToProgram = LoadTestMode::Boot};
