#include "game/city/traffic/TrafficSystemPiece.h"

REGISTER(TrafficSystemPiece)
