#include "engine/platform/WebView.h"

#include "engine/platform/OpenAddress.h"

namespace engine {

void WebView::Load(const std::string& address) {
  const bool opened = OpenAddress(address);
  const auto& callback = opened ? callbacks.started : callbacks.error;
  if (callback) callback(address);
}

}  // namespace engine
