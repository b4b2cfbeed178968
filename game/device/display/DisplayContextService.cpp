#include "game/device/display/DisplayContextService.h"

#include "engine/platform/Screen.h"

namespace StandardModules::UI::Orientation {
namespace {

void ReportDisplay() { DisplayContextService::Changed.Raise(); }

const AtStartup watchDisplay(Wave::Earliest, [] { Screen::changed.Add(&ReportDisplay); });

}  // namespace
}  // namespace StandardModules::UI::Orientation
