#include "game/cards/guides/HighlightOverlay.h"

#include "engine/interface/Pointer.h"
#include "engine/interface/Pressable.h"
#include "game/cards/guides/MenuTutorialMessage.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/shared/ui/QvModal.h"

namespace StandardUI {
REGISTER(HighlightOverlay)
}
REGISTER(GuideFinger)
REGISTER(GuideLayer)

// The target

Box GuideTarget::Area() const {
  if (!element) return {point, point};
  return Box{element->Low(), element->Low() + element->Extent()}.Through(element->World());
}

Box GuideTarget::Screen(const Canvas& canvas) {
  const vec2 half = static_cast<Rect&>(*canvas.Root().transform).Extent() * 0.5f;
  return {-half, half};
}

bool GuideTarget::Visible(const Canvas& canvas) const {
  if (!isSet || (isElement && (!element || !element->object->Active()))) return false;
  const QvModal* window = element ? element->object->GetInParents<QvModal>() : nullptr;
  const bool covered = window ? !window->IsTopModal() : QvModal::ModalOpen();
  if (covered) return false;
  const Box area = Area(), screen = Screen(canvas);
  const vec2 middle = (area.low + area.high) * 0.5f;
  return glm::all(glm::greaterThan(middle, screen.low)) && glm::all(glm::lessThan(middle, screen.high));
}

// The spotlight

namespace StandardUI {

void HighlightOverlay::OnCreate() {
  if (!canvas) canvas = object->GetInParents<Canvas>(Inactive::Include);
  if (highlightUnmask) highlightUnmaskDefaultSize = highlightUnmask->Size();
  ShowPart(screenOverlayGO, false);
}

void HighlightOverlay::HighlightUIElement(bool active, vec3 targetPosition, vec2 overlaySize,
                                          bool overrideCanvasSorting) {
  currentOffset = vec2(0);
  if (active)
    target.StayAt(vec2(targetPosition));
  else
    target.Clear();
  Show(overlaySize, overrideCanvasSorting);
}

void HighlightOverlay::HighlightUIElement(bool active, Rect* targetRect, vec2 overlayOffset, vec2 overlaySize,
                                          bool overrideCanvasSorting) {
  currentOffset = active ? overlayOffset : vec2(0);
  if (active && targetRect)
    target.Follow(targetRect);
  else
    target.Clear();
  Show(overlaySize, overrideCanvasSorting);
}

void HighlightOverlay::Show(vec2 overlaySize, bool overrideCanvasSorting) {
  if (canvas && overrideCanvasSorting) canvas->ownOrder = true;
  if (!highlightUnmask) return;
  if (!target.IsSet())
    highlightUnmask->SetSize(highlightUnmaskDefaultSize);
  else if (glm::length(overlaySize) >= 1e-5f)
    highlightUnmask->SetSize(overlaySize);
  OnLateUpdate();
}

Box HighlightOverlay::Hole() const {
  const Box area = target.Area();
  const vec2 middle = (area.low + area.high) * 0.5f + currentOffset, half = highlightUnmask->Size() * 0.5f;
  return {middle - half, middle + half};
}

void HighlightOverlay::OnLateUpdate() {
  constexpr float darkSeconds = 1.4f, fadeSeconds = 0.6f;
  constexpr float shade = 0.25f;  // alpha that remains
  if (!canvas || !highlightUnmask) return;
  lit = target.Visible(*canvas);
  ShowPart(screenOverlayGO, lit);
  if (!lit) {
    litFor = 0;
    return;
  }
  litFor += Time::unscaledDelta;
  const bool canPlay = !GameController::IsFirstChestGuided() && !QvModal::ModalOpen();
  if (Group* dark = screenOverlayGO ? screenOverlayGO->Get<Group>() : nullptr)
    dark->alpha = canPlay ? shade : Lerp(1, shade, Clamp01((litFor - darkSeconds) / fadeSeconds));
  const Box hole = Hole();
  highlightUnmask->SetWorldPosition(vec3((hole.low + hole.high) * 0.5f, 0));
}

}  // namespace StandardUI

// The finger

void GuideFinger::OnCreate() { canvas = object->GetInParents<Canvas>(Inactive::Include); }

void GuideFinger::OnLateUpdate() {
  constexpr float searchInterval = 0.25f;  // seconds
  if (!canvas || !sign) return;
  const bool wasShown = std::exchange(shown, target.Visible(*canvas));
  sign->SetActive(shown);
  if (!shown) return;
  if (!wasShown || Time::RealNow() >= nextSearch) {
    currentPosition = BestPosition();
    nextSearch = Time::RealNow() + searchInterval;
  }
  transform->SetWorldPosition(vec3(TipAt(currentPosition), 0));
  transform->SetAngles(vec3(0, 0, glm::degrees(std::atan2(-currentPosition.away.x, currentPosition.away.y))));
}

vec2 GuideFinger::TipAt(const Position& position) const {
  const Box element = target.Area();
  const vec2 edgeMiddle = vec2(0.5f) + position.away * 0.5f;  // as fractions of the element's width and height
  const vec2 alongEdge = glm::abs(vec2(position.away.y, position.away.x));
  return glm::mix(element.low, element.high, edgeMiddle + alongEdge * (position.along - 0.5f));
}

// Returns the first position where the finger covers no buttons or messages, or else the one where it covers least.
GuideFinger::Position GuideFinger::BestPosition() const {
  const Box screen = GuideTarget::Screen(*canvas);
  Position best;
  int least = std::numeric_limits<int>::max();
  for (const vec2 away : {vec2(0, 1), vec2(0, -1), vec2(-1, 0), vec2(1, 0)})
    for (const float along : {0.5f, 0.75f, 0.25f}) {
      const Position position{away, along};
      const vec2 end = TipAt(position) + away * length;
      if (glm::any(glm::lessThan(end, screen.low)) || glm::any(glm::greaterThan(end, screen.high))) continue;
      const int covered = CoveredPoints(position);
      if (covered < least) best = position;
      least = std::min(least, covered);
      if (least == 0) return best;
    }
  return best;
}

// How many of nine points under the finger belong to a button or to a speech bubble.
int GuideFinger::CoveredPoints(const Position& position) const {
  constexpr float halfWidth = 30;  // units
  const vec2 tip = TipAt(position), across(position.away.y, position.away.x);
  const std::vector<MenuTutorialMessage*> speeches = FindAll<MenuTutorialMessage>();
  int covered = 0;
  for (const float far : {0.2f, 0.6f, 1.f})
    for (const float aside : {-halfWidth, 0.f, halfWidth}) {
      const vec2 point = tip + position.away * far * length + across * aside;
      const SceneObject* below = BelowPointer(canvas->ToPixels(point));
      const bool onButton = below && below->GetInParents<Pressable>();
      const bool onSpeech = std::ranges::any_of(speeches, [&](const MenuTutorialMessage* speech) {
        return static_cast<const Rect&>(*speech->transform).Contains(point);
      });
      if (onButton || onSpeech) ++covered;
    }
  return covered;
}

// The canvas

void GuideLayer::OnCreate() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  menu->highlightOverlay = light;
  menu->tutorialMessage = speech;
  menu->chestFtueAcceptReward = firstChest;
  menu->upgradeFtueAccept = firstUpgrade;
  menu->equippedFtueAccept = firstHome;
  // All of them share one finger.
  auto& [upgrade, home, play, coop, coopChest, trophy, roster, events, chest, quest, shop] =
      static_cast<MenuFingers&>(*menu);
  upgrade = home = play = coop = coopChest = trophy = roster = events = chest = quest = shop = finger;
}

Rect* GuideLayer::ShownTarget() const {
  const GuideFinger* pointer = finger ? finger->Get<GuideFinger>() : nullptr;
  if (pointer && pointer->Shown()) return pointer->Target().Part();
  const auto* overlay = light ? light->Get<StandardUI::HighlightOverlay>() : nullptr;
  return overlay && overlay->Lit() ? overlay->Target().Part() : nullptr;
}

void GuideLayer::OnLateUpdate() {
  const Rect* element = ShownTarget();
  Control::SetGuideTarget(element ? element->object : nullptr);
}
