#include "Art.h"

std::vector<Subject> GoodsSubjects() { return {}; }
