#include "game/play/shared/PlayEyes.h"

#include "engine/platform/Window.h"
#include "game/cards/guides/HighlightOverlay.h"

const Rect* PlayEyes::Pointed() {
  const GuideFinger* finger = Find<GuideFinger>();
  return finger && finger->Shown() ? finger->Target().Part() : nullptr;
}

const Rect* PlayEyes::Lit() {
  const auto* light = Find<StandardUI::HighlightOverlay>();
  return light && light->Lit() ? light->Target().Part() : nullptr;
}

std::optional<vec2> PlayEyes::MiddleOf(const Rect* part) {
  const Canvas* canvas = part ? part->object->GetInParents<Canvas>() : nullptr;
  if (!canvas) return {};
  return canvas->ToPixels(part->Middle());
}

bool PlayEyes::OnScreen(const Pressable* button) {
  const std::optional<vec2> position = button ? MiddleOf(&button->GetRect()) : std::nullopt;
  const bool onVisiblePage = position && position->x > 0 && position->x < float(Window::Size().x);
  return onVisiblePage && button->Reachable();
}

bool PlayEyes::CanHear(const SoundSource& source) {
  constexpr float faint = 0.02f;
  return source.Playing() && !source.Silent() && source.volume > faint;
}
