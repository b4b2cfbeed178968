#include "game/device/display/QvTween.h"

REGISTER(QvTween)
