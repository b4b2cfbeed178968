#include "engine/interface/Pointer.h"

#include "engine/platform/Input.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

struct Press {
  Ref<SceneObject> below;           // what lay there
  Ref<Component> pressed, dragged;  // who handles it
  vec2 start{0}, last{0};
  bool dragging = false;
};
Press presses[Input::pointers];

constexpr float dragsFrom = 12;  // pixels

void Search(SceneObject& object, vec2 at, SceneObject*& found) {
  if (!object.Active()) return;
  const Group* group = object.Get<Group>();
  if (group && group->Enabled() && (!group->interactable || !group->blocksPointer)) return;
  const Rect* rect = dynamic_cast<Rect*>(object.transform);
  if (rect && object.Get<Mask>() && !rect->Contains(at)) return;
  if (rect && rect->Contains(at) && (object.Get<Widget>() || object.Get<PointerTarget>())) found = &object;
  for (SceneObject* child : object.Children()) Search(*child, at, found);
}

template <class Takes>
Component* Handler(SceneObject* from, Takes&& takes) {
  for (SceneObject* o = from; o; o = o->Parent())
    for (const auto& component : o->Components())
      if (component->Alive() && component->Enabled())
        if (const PointerTarget* target = dynamic_cast<PointerTarget*>(component.get()); target && takes(*target))
          return component.get();
  return nullptr;
}

template <class Call>
void Tell(const Ref<Component>& component, Call&& call) {
  if (component)
    Guard("pointer on " + component->object->Path(), [&] { call(dynamic_cast<PointerTarget&>(*component)); });
}

void Follow(int pointer) {
  Press& press = presses[pointer];
  const vec2 at = Input::PointerPosition(pointer);
  PointerEvent event{pointer, at, vec2(0), press.below};
  if (Input::PointerPressed(pointer)) {
    press = {};
    press.below = BelowPointer(at), press.start = press.last = at;
    event.target = press.below;
    press.pressed = Handler(press.below.Get(), [](const PointerTarget& t) { return t.TakesPress(); });
    press.dragged = Handler(press.below.Get(), [](const PointerTarget& t) { return t.TakesDrag(); });
    Tell(press.pressed, [&](PointerTarget& t) { t.OnPointerDown(event); });
  }
  const std::vector<Canvas*> canvases = Canvas::InOrder();
  event.moved = (at - press.last) / (canvases.empty() ? 1 : canvases[0]->Scale());
  if (Input::PointerHeld(pointer) && press.dragged) {
    if (!press.dragging && glm::distance(at, press.start) > dragsFrom) {
      press.dragging = true;
      Tell(press.dragged, [&](PointerTarget& t) { t.OnBeginDrag(event); });
    }
    if (press.dragging && at != press.last) Tell(press.dragged, [&](PointerTarget& t) { t.OnDrag(event); });
  }
  press.last = at;
  if (!Input::PointerReleased(pointer)) return;
  const Press ended = std::exchange(press, {});
  Tell(ended.pressed, [&](PointerTarget& t) { t.OnPointerUp(event); });
  const Component* now = Handler(BelowPointer(at), [](const PointerTarget& t) { return t.TakesPress(); });
  if (ended.pressed == now && now && !(ended.dragging && ended.dragged != ended.pressed))
    Tell(ended.pressed, [&](PointerTarget& t) { t.OnClick(event); });
  if (ended.dragging) Tell(ended.dragged, [&](PointerTarget& t) { t.OnEndDrag(event); });
}

const AtFrame events(
    FramePhase::Input,
    [] {
      for (int i = 0; i < Input::pointers; ++i)
        if (Input::PointerHeld(i) || Input::PointerReleased(i)) Follow(i);
      if (const float steps = Input::Scroll(); steps != 0)
        Tell(Handler(BelowPointer(Input::PointerPosition()), [](const PointerTarget& t) { return t.TakesDrag(); }),
             [&](PointerTarget& t) { t.OnScroll(steps); });
    },
    0);

}  // namespace

SceneObject* BelowPointer(vec2 pixel) {
  const std::vector<Canvas*> canvases = Canvas::InOrder();
  for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
    SceneObject* found = nullptr;
    for (SceneObject* child : (*canvas)->object->Children()) Search(*child, (*canvas)->FromPixels(pixel), found);
    if (found) return found;
  }
  return nullptr;
}

}  // namespace engine
