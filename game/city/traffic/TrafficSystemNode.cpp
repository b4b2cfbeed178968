#include "game/city/traffic/TrafficSystemNode.h"

REGISTER(TrafficSystemNode)
