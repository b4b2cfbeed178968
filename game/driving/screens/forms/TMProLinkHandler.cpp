#include "game/driving/screens/forms/TMProLinkHandler.h"

#include "engine/interface/Text.h"
#include "engine/platform/OpenAddress.h"

namespace standardmodules::Scripts {

REGISTER(TMProLinkHandler)

void TMProLinkHandler::OnClick(const PointerEvent& event) {
  const Text* text = canvasForThisText ? Get<Text>() : nullptr;
  if (!text) return;
  if (const std::string address = text->LinkAt(event.position); !address.empty()) OpenAddress(address);
}

}  // namespace standardmodules::Scripts
