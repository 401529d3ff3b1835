#pragma once

#include "support/CaptainWorld.h"
