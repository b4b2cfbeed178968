#pragma once
#include "engine/interface/Pointer.h"

namespace engine {

// A list or a larger area that the player scrolls by dragging or with the wheel, and code at any time. `content` is the
// child that moves. If it is smaller than the view, its pivot decides where it is. Subclasses can override the
// handlers, and other components can subscribe to the events.
class ScrollView : public Widget, public PointerTarget {
 public:
  Ref<SceneObject> content;
  bool horizontal = false, vertical = true;
  // If false, drags and the wheel go to the list around it. Code and the focus still scroll it.
  bool interactable = true;
  bool endless = false;  // scrolls past its ends, for rows that repeat
  float notch = 90;      // units per notch of the wheel

  Event<const PointerEvent&> onBeginDrag, onDrag, onEndDrag;
  Event<float> onWheel;  // notches; up is positive
  // Raised at most once per frame, when it was scrolled by the player or by code, or its sizes have changed.
  Event<> onMoved;
  Action<const Rect&> onReveal;  // replaces Reveal(), for example to scroll by pages

  vec2 Offset() const;  // units from the start, to the right and down
  void SetOffset(vec2 offset);
  vec2 ScrollFraction() const;  // the same as fractions: 0 at the left and bottom ends, 1 at the right and top
  void SetScrollFraction(vec2 fraction);
  vec2 Velocity() const { return velocity; }  // of the content in units per second; right and up are positive
  void SetVelocity(vec2 value) { velocity = value; }
  // Scrolls to an item and leaves parts of its neighbours in view, so that the player sees that there are more.
  void Reveal(const Rect& item);

  bool TakesDrag() const override { return interactable; }
  bool TakesWheel() const override { return interactable; }
  void OnHold(const PointerEvent&) override { velocity = vec2(0); }
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  void OnWheel(float notches) override;
  void OnUpdate() override;
  void OnLateUpdate() override;
  void OnDisable() override {
    held = false;
    velocity = vec2(0);
  }
  MEMBERS(ScrollView, Widget, content, horizontal, vertical, interactable, endless, notch)

  static void Settle();  // runs after the layout; scrolls back if the content is shorter now

 private:
  Rect& Inner() const { return static_cast<Rect&>(*content->transform); }
  Box ContentBox() const;  // relative to the lower left of the view
  vec2 MaxOffset() const;  // how far it can scroll, in units
  vec2 Axes() const { return {horizontal, vertical}; }

  vec2 velocity{0}, dragged{0};  // `dragged`: distance since the last frame
  bool held = false;
  vec4 lastRaised{NAN};  // Offset() and MaxOffset() when onMoved was last raised
};

}  // namespace engine
