#pragma once

#include "common/saving/PlayerSaveUtility.h"
#include "game/accounts/ClientLoginData.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "support/CaptainWorld.h"
