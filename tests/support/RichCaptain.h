// A captain at sea who owns a lot, for whoever looks at his windows or presses what is in them.
#pragma once

#include "support/AtSea.h"

// The host's own captain, who is at sea.
void GrowRich();

void ComeRich();
