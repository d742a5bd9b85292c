#pragma once

// The second example of ARCHITECTURE.md, with what it is made of.

#include "engine/core/Fields.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "game/economy/PlayerWallet.h"
#include "game/main/GameParts.h"
#include "game/network/HostRequests.h"
#include "game/player/Player.h"
#include "game/ui/GameScreen.h"

#include "WishingWell.h"
