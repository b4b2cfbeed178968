#pragma once
#include "engine/interface/Canvas.h"

namespace engine {

struct PointerEvent {
  int pointer = 0;           // the mouse is 0, touches are 1 and up
  vec2 position{0};          // pixels from the lower left
  vec2 moved{0};             // since the last frame, in units of the canvas
  vec2 start{0};             // where it went down, in pixels
  Ref<SceneObject> target;   // what lay below it when it went down
  Ref<SceneObject> dragged;  // what is being dropped
};

// Something that answers to the pointer. Each event goes to what lies below the pointer, or to the nearest object above
// that in the hierarchy which handles the kind. It may be part of the interface, or a solid thing in the scene that no
// interface covers. The order is down, hold, begin drag, drag, up, click, drop, end drag.
class PointerTarget {
 public:
  virtual ~PointerTarget() = default;
  virtual bool TakesPress() const { return false; }  // enter, exit, down, up and click
  virtual bool TakesDrag() const { return false; }
  virtual bool TakesDrop() const { return false; }
  virtual bool TakesWheel() const { return false; }
  virtual void OnPointerEnter(const PointerEvent&) {}
  virtual void OnPointerExit(const PointerEvent&) {}
  virtual void OnPointerDown(const PointerEvent&) {}
  virtual void OnPointerUp(const PointerEvent&) {}  // wherever the pointer is by then
  virtual void OnClick(const PointerEvent&) {}      // up over the same thing, unless another one was dragged
  virtual void OnHold(const PointerEvent&) {}       // it went down here, and may begin a drag
  virtual void OnBeginDrag(const PointerEvent&) {}
  virtual void OnDrag(const PointerEvent&) {}
  virtual void OnDrop(const PointerEvent&) {}  // something dragged was let go here
  virtual void OnEndDrag(const PointerEvent&) {}
  virtual void OnWheel(float) {}
};

// Finds what lies below a pixel: the topmost widget whose groups let it through.
SceneObject* BelowPointer(vec2 pixel);

// What was clicked last is about to become something else, such as the next question.
void ForgetClick();

}  // namespace engine
