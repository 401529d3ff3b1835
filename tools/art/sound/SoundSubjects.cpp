#include "Art.h"

std::vector<Subject> SoundSubjects() { return {}; }
