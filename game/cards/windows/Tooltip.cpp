#include "game/cards/windows/Tooltip.h"

#include "engine/interface/Layout.h"
#include "engine/platform/Input.h"
#include "engine/platform/Window.h"
#include "game/cards/windows/ToasterManager.h"

REGISTER(TooltipPrefab)
REGISTER(Bubble)
REGISTER(TooltipButton)
REGISTER(ToastOnClick)

void TooltipPrefab::SetTooltip(const std::string& tooltipText, const std::string& localizationTag,
                               const Rect& tooltipButtonRect, const Canvas& parentCanvas,
                               const std::vector<std::string>& formatValues) {
  if (tooltipTextMesh) tooltipTextMesh->ShowTag(localizationTag, tooltipText, formatValues);
  transform->SetWorldPosition(tooltipButtonRect.WorldPosition());
  if (!tooltipWindow) return;
  const vec2 offset = FitTooltipInScreen(tooltipButtonRect, parentCanvas);
  static_cast<Rect&>(*tooltipWindow).SetAt(offset);
  if (tooltipArrow) tooltipArrow->SetScale({offset.x < 0 ? -1 : 1, offset.y > 0 ? 1 : -1, 1});
}

vec2 TooltipPrefab::FitTooltipInScreen(const Rect& tooltipButtonRect, const Canvas& parentCanvas) const {
  constexpr float topMargin = 300;  // pixels
  const vec2 size = static_cast<const Rect&>(*tooltipWindow).Extent();
  const vec2 buttonInPixels = parentCanvas.ToPixels(vec2(tooltipButtonRect.WorldPosition()));
  const vec2 upperRight = buttonInPixels + size * parentCanvas.Scale(), screen = Window::Size();
  const bool fitsRight = upperRight.x < screen.x, fitsAbove = upperRight.y < screen.y - topMargin;
  return {fitsRight ? 0 : -size.x, fitsAbove ? size.y : 0};
}

bool TooltipPrefab::PressedSince(int64_t creationFrame) {
  const bool turnedPage = Input::Pressed("Pad LB") || Input::Pressed("Pad RB");
  return Time::frame != creationFrame && (turnedPage || Input::PointerReleased() || Input::Scroll() != 0 ||
                                          Input::BackPressed() || Control::ConfirmPressed() || Control::MovePressed());
}

void TooltipPrefab::OnUpdate() {
  if (PressedSince(creationFrame)) CloseTooltip();
}

void Bubble::OnStart() {
  const Canvas* canvas = object->GetInParents<Canvas>();
  Rect* rect = Rect::Of(object);
  opener = object->Parent();
  if (!canvas || !rect) return;
  object->SetParent(canvas->object);
  StackLayout::ArrangeAll();
  const vec2 half = Rect::Of(canvas->object)->Extent() * 0.5f;
  rect->SetAt(glm::clamp(rect->At(), -half - rect->Low(), half - rect->Low() - rect->Extent()));
}

void Bubble::OnUpdate() {
  if (!opener || !opener->Active() || TooltipPrefab::PressedSince(creationFrame)) Close();
}

void TooltipButton::OnStart() { parentCanvas = object->GetInParents<Canvas>(); }

void TooltipButton::InstantiateTooltip() {
  if (tooltip || !parentCanvas || tooltipText.empty() || !TooltipPrefab::OfMenu) return;
  tooltip = CopyObject(TooltipPrefab::OfMenu.Get(), parentCanvas->object);
  if (TooltipPrefab* prefab = tooltip->Get<TooltipPrefab>())
    prefab->SetTooltip(tooltipText, localizationTag, static_cast<Rect&>(*transform), *parentCanvas, formatValues);
}

void ToastOnClick::Toast() {
  if (ToasterManager::OfMenu) ToasterManager::OfMenu->Toast(message);
}
