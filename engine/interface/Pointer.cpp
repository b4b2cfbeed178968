#include "engine/interface/Pointer.h"

#include "engine/draw/Camera.h"
#include "engine/interface/Finger.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

struct Press {
  Ref<SceneObject> below;                    // the object that was pressed
  Ref<Component> hovered, pressed, dragged;  // the components that handle the events
  vec2 start{0}, last{0};                    // positions in pixels
  bool dragging = false;
  bool outsideUI = false;
};
Press presses[Input::maxPointers];

constexpr float dragThreshold = 10;  // units

bool Touches(const SceneObject& object, vec2 point) {
  const Rect* rect = Rect::Of(&object);
  if (!rect || !rect->Contains(point)) return false;
  for (const auto& component : object.Components())
    if (const Widget* widget = As<Widget>(component.get()); widget && widget->Enabled())
      if (!widget->SolidAt(vec2(rect->FromWorld(vec3(point, 0))))) return false;
  return true;
}

// Visits the parts in the order in which DrawTree() in Canvas.cpp draws them, so the last match is the topmost. `point`
// is in units of the canvas.
void Search(SceneObject& object, vec2 point, SceneObject*& found) {
  if (!object.Active()) return;
  bool target = false;
  for (const auto& component : object.Components()) {
    if (!component->Alive() || component.get() == object.transform) continue;
    if (!component->Enabled()) {
      if (As<Canvas>(component.get())) return;
      continue;
    }
    if (const Group* group = As<Group>(component.get()); group && !group->blocksPointer) return;
    if (const Mask* mask = As<Mask>(component.get()); mask && !mask->Shows(point)) return;
    if (const Widget* widget = As<Widget>(component.get()))
      target |= widget->blocksPointer;
    else
      target |= As<PointerTarget>(component.get()) != nullptr;
  }
  if (target && Touches(object, point)) found = &object;
  for (SceneObject* child : object.Children())
    if (const Canvas* canvas = child->Get<Canvas>(); !canvas || !canvas->HasOwnOrder()) Search(*child, point, found);
}

// Whether a parent of an inner canvas lets the pointer through, or hides this position.
bool OutOfReach(const Canvas& canvas, vec2 point) {
  const SceneObject* around = canvas.object->Parent();
  for (const SceneObject* o = around; o; o = o->Parent())
    if (const Group* group = o->Get<Group>(); group && group->Enabled() && !group->blocksPointer) return true;
  return around && Mask::Hide(*around, point);
}

// The part of the UI at a pixel, or the collider in the scene behind it.
SceneObject* ObjectBelow(vec2 pixel) {
  if (SceneObject* found = BelowPointer(pixel)) return found;
  const Camera* camera = Camera::Main();
  if (!camera) return nullptr;
  const Hit hit = Physics::Ray(camera->transform->WorldPosition(), camera->Ray(pixel), camera->farthest);
  return hit ? hit.collider->object : nullptr;
}

template <class Takes>  // the component that handles an event on this object, see PointerTarget
Component* Handler(SceneObject* from, Takes&& takes) {
  for (SceneObject* o = from; o; o = o->Parent())
    for (const auto& component : o->Components())
      if (component->Alive() && component->Enabled())
        if (const PointerTarget* target = As<PointerTarget>(component.get()); target && takes(*target))
          return component.get();
  return nullptr;
}
Component* PressHandler(SceneObject* from) {
  return Handler(from, [](const PointerTarget& t) { return t.TakesPress(); });
}

constexpr float missStep = 0.3f;  // millimetres between two positions that are tried
constexpr vec2 directions[] = {{0, 1},       {0, -1},       {1, 0},        {-1, 0},
                               {0.7f, 0.7f}, {-0.7f, 0.7f}, {0.7f, -0.7f}, {-0.7f, -0.7f}};

// How far a finger has missed a target, in millimetres. Low targets count as if they were as high as a fingertip, so
// that they win against a large neighbour.
float MissDistance(float away, const Component& target, float millimetre) {
  constexpr float fingerSize = 2 * fingerTolerance;
  const Rect* rect = Rect::Of(target.object);
  const Canvas* canvas = target.object->GetInParents<Canvas>();
  if (!rect || !canvas) return away;
  const vec2 low = canvas->ToPixels(vec2(rect->ToWorld(vec3(rect->Low(), 0))));
  const vec2 high = canvas->ToPixels(vec2(rect->ToWorld(vec3(rect->Low() + rect->Extent(), 0))));
  return away - std::max(fingerSize - std::abs(high.y - low.y) / millimetre, 0.f) / 2;
}

// What a finger has pressed: the object below it or, if that doesn't take presses, the nearest one that does.
SceneObject* NearFinger(vec2 pixel) {
  SceneObject* below = ObjectBelow(pixel);
  const float millimetre = Screen::DotsPerInch() / 25.4f;  // in pixels
  if (millimetre <= 0 || PressHandler(below)) return below;
  float best = std::numeric_limits<float>::max();
  for (float away = missStep; away <= fingerTolerance; away += missStep)
    for (const vec2 direction : directions) {
      SceneObject* near = BelowPointer(pixel + direction * away * millimetre);
      const Component* target = PressHandler(near);
      if (!target) continue;
      const float missed = MissDistance(away, *target, millimetre);
      if (missed >= best) continue;
      best = missed;
      below = near;
    }
  return below;
}

template <class Call>
void Notify(const Ref<Component>& component, Call&& call) {
  if (component && component->object->Active())
    Guard("pointer on " + component->object->Path(), [&] { call(dynamic_cast<PointerTarget&>(*component)); });
}

void Hover(Press& press, Component* now, const PointerEvent& event) {
  if (press.hovered == now) return;
  const Ref<Component> previous = std::exchange(press.hovered, Ref<Component>(now));
  Notify(previous, [&](PointerTarget& t) { t.OnPointerExit(event); });
  Notify(press.hovered, [&](PointerTarget& t) { t.OnPointerEnter(event); });
}

void Down(Press& press, SceneObject* below, PointerEvent& event) {
  press.below = event.target = below;
  press.outsideUI = !below || !below->GetInParents<Canvas>();
  press.start = press.last = event.position;
  press.dragging = false;
  press.pressed = PressHandler(below);
  press.dragged = Handler(below, [](const PointerTarget& t) { return t.TakesDrag(); });
  Notify(press.pressed, [&](PointerTarget& t) { t.OnPointerDown(event); });
  Notify(press.dragged, [&](PointerTarget& t) { t.OnHold(event); });
}

void Drag(Press& press, float scale, const PointerEvent& event) {
  if (!press.dragging && glm::distance(event.position, press.start) > dragThreshold * scale) {
    press.dragging = true;
    Notify(press.dragged, [&](PointerTarget& t) { t.OnBeginDrag(event); });
  }
  if (press.dragging && event.moved != vec2(0)) Notify(press.dragged, [&](PointerTarget& t) { t.OnDrag(event); });
}

// Whether a finger still holds it: a player can change fingers on a pedal without releasing it.
bool IsHeld(const Ref<Component>& target) {
  for (int i = 0; i < Input::maxPointers; ++i)
    if (target && Input::PointerHeld(i) && presses[i].pressed == target) return true;
  return false;
}

Ref<Component> lastClicked;

// Returns true for a click that should be ignored: the second half of a double click that hits another component than
// the first half, because the screen has changed. It was meant for what was there before.
bool RejectClick(const Ref<Component>& on, const PointerEvent& event) {
  constexpr float minDistance = 10;  // pixels, for screens that don't report their DPI
  static vec2 lastPosition{0};
  static double lastTime = -doublePress;
  const double now = Time::RealNow();
  const float maxDistance = std::max(minDistance, 2 * fingerTolerance * Screen::DotsPerInch() / 25.4f);  // pixels
  if (now < lastTime + doublePress && lastClicked != on && glm::distance(lastPosition, event.position) < maxDistance)
    return true;
  lastClicked = on;
  lastPosition = event.position;
  lastTime = now;
  return false;
}

void Up(Press& press, SceneObject* below, PointerEvent& event) {
  const Press ended = std::exchange(press, {});
  press.hovered = ended.hovered;
  press.last = ended.last;
  if (!IsHeld(ended.pressed)) Notify(ended.pressed, [&](PointerTarget& t) { t.OnPointerUp(event); });
  const Component* now = PressHandler(below);
  const bool draggedOther = ended.dragging && ended.dragged != ended.pressed;
  if (now && ended.pressed == now && !draggedOther && !RejectClick(ended.pressed, event))
    Notify(ended.pressed, [&](PointerTarget& t) { t.OnClick(event); });
  if (!ended.dragging) return;
  event.dragged = ended.dragged ? ended.dragged->object : nullptr;
  Notify(Handler(below, [](const PointerTarget& t) { return t.TakesDrop(); }),
         [&](PointerTarget& t) { t.OnDrop(event); });
  Notify(ended.dragged, [&](PointerTarget& t) { t.OnEndDrag(event); });
}

void Follow(int pointer) {  // sends the events of the mouse or of one finger
  Press& press = presses[pointer];
  if (press.hovered && !press.hovered->Active()) press.hovered = nullptr;  // if it returns, the pointer enters it anew
  const vec2 point = Input::PointerPosition(pointer);
  const bool released = Input::PointerReleased(pointer), down = Input::PointerPressed(pointer);
  const bool mouseMoved = pointer == 0 && point != press.last;
  if (!Input::PointerHeld(pointer) && !released && !mouseMoved) return;

  const Canvas* canvas = press.dragged ? press.dragged->object->GetInParents<Canvas>() : nullptr;
  const float scale = canvas ? canvas->Scale() : 1;
  PointerEvent event{.pointer = pointer,
                     .position = point,
                     .moved = down ? vec2(0) : (point - press.last) / scale,
                     .start = down ? point : press.start,
                     .target = press.below};
  // While a list is dragged, the button below the finger isn't pressed any more, and it doesn't matter what is there
  // until the finger lifts.
  const bool draggingOther = press.dragging && press.dragged != press.pressed;
  const bool pressChanged = down || released;
  SceneObject* below = nullptr;
  if (pressChanged || !draggingOther) below = pressChanged && pointer > 0 ? NearFinger(point) : ObjectBelow(point);
  Hover(press, draggingOther ? nullptr : PressHandler(below), event);
  if (down) Down(press, below, event);
  if (Input::PointerHeld(pointer) && press.dragged) Drag(press, scale, event);
  press.last = point;
  if (!released) return;
  Up(press, below, event);
  // The click may have hidden the button and shown it again, so the mouse enters it anew. A lifted finger only exits.
  Hover(press, nullptr, event);
  if (pointer == 0) Hover(press, PressHandler(below), event);
}

const AtFrame events(FramePhase::Input, [] {
  for (int i = 0; i < Input::maxPointers; ++i) Follow(i);
  if (const float notches = Input::Scroll(); notches != 0)
    Notify(Handler(BelowPointer(Input::PointerPosition()), [](const PointerTarget& t) { return t.TakesWheel(); }),
           [&](PointerTarget& t) { t.OnWheel(notches); });
});

}  // namespace

Component* TargetBelowFinger(vec2 pixel) { return PressHandler(NearFinger(pixel)); }

int PointerOutsideUI() {
  for (int i = 0; i < Input::maxPointers; ++i)
    if (Input::PointerHeld(i) && presses[i].outsideUI) return i;
  return -1;
}

void IgnoreSecondClick() { lastClicked = nullptr; }

SceneObject* BelowPointer(vec2 pixel) {
  const std::vector<Canvas*> canvases = Canvas::InOrder();
  for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
    const vec2 point = (*canvas)->FromPixels(pixel);
    if ((*canvas)->Root().place == Canvas::Place::World || OutOfReach(**canvas, point)) continue;
    SceneObject* found = nullptr;
    Search(*(*canvas)->object, point, found);
    if (found) return found;
  }
  return nullptr;
}

}  // namespace engine
