#include "game/shared/device/display/QvTween.h"

REGISTER(QvTween)
