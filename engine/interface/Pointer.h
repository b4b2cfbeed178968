#pragma once
#include "engine/interface/Canvas.h"

namespace engine {

struct PointerEvent {
  int pointer = 0;           // the mouse is 0, touches are 1 and up
  vec2 position{0};          // pixels from the lower left
  vec2 moved{0};             // since the last frame, in units of the canvas
  vec2 start{0};             // where it was pressed, in pixels
  Ref<SceneObject> target;   // what was below it when it was pressed
  Ref<SceneObject> dragged;  // the object that is being dropped
};

// Implemented by components that react to the pointer. Each event goes to the object below the pointer, or to its
// nearest parent that handles this kind of event. This can be a part of the UI, or a collider in the scene that isn't
// covered by the UI. The order is down, hold, begin drag, drag, up, click, drop, end drag.
class PointerTarget {
 public:
  virtual ~PointerTarget() = default;
  virtual bool TakesPress() const { return false; }  // handles enter, exit, down, up and click
  virtual bool TakesDrag() const { return false; }   // handles hold, begin drag, drag and end drag
  virtual bool TakesDrop() const { return false; }
  virtual bool TakesWheel() const { return false; }
  virtual void OnPointerEnter(const PointerEvent&) {}
  virtual void OnPointerExit(const PointerEvent&) {}
  virtual void OnPointerDown(const PointerEvent&) {}
  // Called wherever the pointer is released. If several fingers hold this component, only for the last one.
  virtual void OnPointerUp(const PointerEvent&) {}
  virtual void OnClick(const PointerEvent&) {}  // released over the same component, unless a different one was dragged
  virtual void OnHold(const PointerEvent&) {}   // pressed; a drag may follow
  virtual void OnBeginDrag(const PointerEvent&) {}
  virtual void OnDrag(const PointerEvent&) {}
  virtual void OnDrop(const PointerEvent&) {}  // a dragged object was dropped here
  virtual void OnEndDrag(const PointerEvent&) {}
  virtual void OnWheel(float) {}  // notches; up is positive
};

// The topmost part of the UI at a pixel. Ignores groups that let the pointer through.
SceneObject* BelowPointer(vec2 pixel);

// The part of Control::IgnoreSecondPress() for mouse clicks and touches. Call that one instead.
void IgnoreSecondClick();

}  // namespace engine
