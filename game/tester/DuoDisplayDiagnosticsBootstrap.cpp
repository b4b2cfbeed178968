#include "game/shared/device/display/DisplayDiagnostics.h"

namespace {

using StandardModules::UI::Orientation::DisplayDiagnostics;

// Logs how foldable displays are held and rotated, in builds for testers. Other displays log nothing.
void EnableForDevelopmentBuilds() { DisplayDiagnostics::SetEnabled(true); }
const AtStartup enableDisplayDiagnostics(StartupPhase::AfterFirstScene, EnableForDevelopmentBuilds);

}  // namespace
