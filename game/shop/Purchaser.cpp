#include "game/shop/Purchaser.h"

REGISTER(Purchaser)
