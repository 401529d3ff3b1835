#include "Art.h"

std::vector<Subject> WorldSubjects() { return {}; }
