#include "engine/base/LogFilter.h"
#include "engine/play/PlayScript.h"
#include "game/Game.h"

namespace Qv::Utils::Performance {

// Players' terminals only show warnings and errors. Testers, scripts and error reports get the whole log.
struct LoggingDisabler {
  static void DisableLoggingInProduction() {
#ifndef RV_TESTER
    if (!App::deterministic && !PlayScript::playing) SetMinLogLevel(LogLevel::Warning);
#endif
  }
};

namespace {

const AtStartup quietLog(StartupPhase::Earliest, LoggingDisabler::DisableLoggingInProduction);

}  // namespace
}  // namespace Qv::Utils::Performance
