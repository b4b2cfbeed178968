#include "game/shared/core/utilities/DebugExtension.h"

#include "services/Settings.h"

bool standardmodules::Utils::EditorUtils::IsDevMode() { return services::Settings::Get<bool>("development"); }

void DebugExtension::LogLevel(const std::string& message, LogType logType) {
  const bool wanted = standardmodules::Utils::EditorUtils::IsDevMode() ? logType & logLevel : showLogInDevice;
  if (wanted) Log("[{}] {}", logType == All ? "All" : NameOf(logType), message);
}
