#include "engine/platform/WebView.h"

#include "engine/platform/OpenAddress.h"

namespace engine {

void WebView::Load(const std::string& address) {
  const bool opened = OpenAddress(address);
  const auto& answer = opened ? callbacks.started : callbacks.error;
  if (answer) answer(address);
}

}  // namespace engine
