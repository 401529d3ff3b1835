#include "Art.h"

std::vector<Subject> InterfaceSubjects() { return {}; }
