#include "engine/scene/App.h"

int main() { return 0; }
