// The picture of the autumn event's puzzle: a harbour town on an October evening.
#pragma once

#include "Art.h"

Subject AutumnHarbourSubject();
