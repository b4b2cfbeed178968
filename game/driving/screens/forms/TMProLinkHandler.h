#pragma once
#include "engine/interface/Canvas.h"
#include "engine/interface/Pointer.h"
#include "game/Game.h"

namespace standardmodules::Scripts {

// Opens the links in the text on this object: web pages and e-mail addresses. Not used so far.
class TMProLinkHandler : public Component, public PointerTarget {
 public:
  Ref<Canvas> canvasForThisText;  // links only open if this is set
  bool TakesPress() const override { return true; }
  void OnClick(const PointerEvent& event) override;
  MEMBERS(TMProLinkHandler, Component, canvasForThisText)
};

}  // namespace standardmodules::Scripts
