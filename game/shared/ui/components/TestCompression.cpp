#include "game/shared/ui/components/TestCompression.h"

REGISTER(TestCompression)
