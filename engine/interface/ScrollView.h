#pragma once
#include "engine/interface/Pointer.h"

namespace engine {

// A window onto something larger, which the player drags or rolls, and code may move at any time. `content` is the
// child that moves; where it is smaller than the window it rests as its pivot says. A subclass may replace each
// handler; other components join its events.
class ScrollView : public Widget, public PointerTarget {
 public:
  Ref<SceneObject> content;
  bool horizontal = false, vertical = true;
  bool interactable = true;  // else only code moves it, and the list around it gets the player's drags
  bool endless = false;      // goes on past its ends, for rows that repeat themselves
  float notch = 90;          // units that a notch of the wheel moves it

  Event<const PointerEvent&> onBeginDrag, onDrag, onEndDrag;
  Event<float> onWheel;          // notches; up is positive
  Event<> onMoved;               // by player or code, or its sizes changed; once a frame
  Action<const Rect&> onReveal;  // shows an item in its own way, by pages for example

  vec2 Offset() const;  // units from its start: to the right, and down
  void SetOffset(vec2 offset);
  vec2 Share() const;  // the same from 0 at the left and bottom ends to 1 at the right and top ones
  void SetShare(vec2 share);
  vec2 Velocity() const { return velocity; }  // of the content, units a second; up is positive
  void SetVelocity(vec2 value) { velocity = value; }
  void Reveal(const Rect& item);  // and most of its neighbours, so that one sees that there are more

  bool TakesDrag() const override { return interactable; }
  bool TakesWheel() const override { return interactable; }
  void OnHold(const PointerEvent&) override { velocity = vec2(0); }
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  void OnWheel(float notches) override;
  void OnUpdate() override;
  void OnLateUpdate() override;
  void OnDisable() override { held = false; }
  MEMBERS(ScrollView, Widget, content, horizontal, vertical, interactable, endless, notch)

  static void Settle();  // after the layout: what has become shorter does not stay beyond its end

 private:
  Rect& Inner() const { return static_cast<Rect&>(*content->transform); }
  Box Lying() const;  // the content, from the lower left of the window
  vec2 Room() const;  // how far it can move
  vec2 Axes() const { return {horizontal, vertical}; }

  vec2 velocity{0}, dragged{0};  // `dragged`: since the last frame
  bool held = false;
  vec4 told{NAN};
};

}  // namespace engine
