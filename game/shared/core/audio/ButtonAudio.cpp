#include "game/shared/core/audio/ButtonAudio.h"

REGISTER(ButtonAudio)
REGISTER(CallCustomAudio)
