#include "game/shared/core/text/LocalizationMarks.h"

REGISTER(IgnoreLocalization)
REGISTER(NotYetLocalized)
