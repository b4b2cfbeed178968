#include "game/shared/device/display/DisplayDiagnostics.h"

namespace {

using StandardModules::UI::Orientation::DisplayDiagnostics;

// Only displays that can be folded have something to tell.
void EnableForDevelopmentBuilds() { DisplayDiagnostics::SetEnabled(true); }
const AtStartup tellOfDisplays(Wave::AfterFirstScene, EnableForDevelopmentBuilds);

}  // namespace
