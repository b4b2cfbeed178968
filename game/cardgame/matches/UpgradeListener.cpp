#include "game/cardgame/matches/UpgradeListener.h"
