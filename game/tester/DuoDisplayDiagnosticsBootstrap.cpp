#include "game/shared/device/display/DisplayDiagnostics.h"

namespace {

using StandardModules::UI::Orientation::DisplayDiagnostics;

// Only foldable displays log anything.
void EnableForDevelopmentBuilds() { DisplayDiagnostics::SetEnabled(true); }
const AtStartup enableDisplayDiagnostics(StartupPhase::AfterFirstScene, EnableForDevelopmentBuilds);

}  // namespace
