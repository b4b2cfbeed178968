#include "game/cardgame/store/season/BattlePassController.h"

REGISTER(BattlePassController)
