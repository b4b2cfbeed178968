#include "game/ui/QvWeb.h"

#include "engine/platform/OpenAddress.h"

void QvWeb::NavigateTo(std::string url) {
  constexpr std::string_view plain = "http://", secure = "https://";
  if (App::Paused()) return LogError("Refusing to navigate webview; application paused.");
  for (size_t at; (at = url.find(plain)) != std::string::npos;) url.replace(at, plain.size(), secure);
  OpenAddress(url);
}
