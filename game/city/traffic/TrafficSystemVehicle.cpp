#include "game/city/traffic/TrafficSystemVehicle.h"

REGISTER(TrafficSystemVehicle)
void TrafficSystemVehicle::SetNextNode(TrafficSystemNode*) { NotBuilt("TrafficSystemVehicle::SetNextNode"); }
void TrafficSystemVehicle::Stop() { NotBuilt("TrafficSystemVehicle::Stop"); }
void TrafficSystemVehicle::Kill() { NotBuilt("TrafficSystemVehicle::Kill"); }
