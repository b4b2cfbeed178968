#pragma once
#include "engine/interface/Pointer.h"

namespace engine {

// How a child wants to be treated by the layout above it.
class LayoutHint : public Component {
 public:
  bool ignore = false;  // it places itself
  float grow = 0;       // its share of the room that is left along the way
  MEMBERS(LayoutHint, Component, ignore, grow)
};

// Puts active children one after the other, or into a grid, and may size itself to them.
class StackLayout : public Component {
 public:
  static constexpr bool flat = true;
  enum class Way { Row, Column, Grid };
  Way way = Way::Column;
  vec4 padding{0};  // left, bottom, right, top
  vec2 gap{16};
  vec2 cell{0};          // of a grid
  vec2 align{0, 1};      // where the row lies when there is room: 0 left or bottom, 1 right or top
  bool stretch = false;  // children fill the other direction
  bool fit = false;      // takes the size of its children

  void Arrange();
  static void ArrangeAll();  // now, instead of at the end of the frame
  MEMBERS(StackLayout, Component, way, padding, gap, cell, align, stretch, fit)
};

// A window onto something larger, dragged or rolled. `content` is the child that moves.
class ScrollView : public Widget, public PointerTarget {
 public:
  Ref<SceneObject> content;
  bool horizontal = false, vertical = true;
  vec2 Offset() const;  // how far it has been moved from its start
  void SetOffset(vec2 offset);
  void Reveal(const Rect& item);  // and most of its neighbours, so that one sees that there are more

  bool TakesDrag() const override { return true; }
  void OnBeginDrag(const PointerEvent&) override { speed = vec2(0); }
  void OnDrag(const PointerEvent& event) override;
  void OnScroll(float steps) override;
  void OnUpdate() override;
  MEMBERS(ScrollView, Widget, content, horizontal, vertical)

 private:
  vec2 Room() const;
  vec2 speed{0};
  bool dragged = false;
};

}  // namespace engine
